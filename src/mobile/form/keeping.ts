// A confirmed row that waits on the device. The form closes when it is stored there, and not before.
import type { Row } from '../../data/records';
import { doubtOf } from '../../data/unanswered';
import { kit } from '../control/kit';
import { call } from '../control/registry';
import { keepAndSend } from '../offline/cache';
import { mustWait } from '../offline/keeping';
import { textOf } from './children';
import { readAgain, showChanged } from './saved';
import { formOptions, gridsOf, keysOf, openingFor, type Shown, shownIn } from './state';

const recordOf = (form: HTMLElement, { status, row }: Shown): Row | undefined =>
  status === 'insert' ? undefined : (openingFor(form).record ?? row);

export const isKept = (form: HTMLElement, shown: Shown, row: Row): boolean =>
  mustWait(gridsOf(form)[0], { kind: shown.status === 'insert' ? 'inserted' : 'updated', record: recordOf(form, shown), row });

export async function keepRow(form: HTMLElement, shown: Shown, row: Row): Promise<void> {
  const [grids, keys, opening, { rowIndex }] = [gridsOf(form), keysOf(form), openingFor(form), formOptions(form)];
  const isNew = shown.status === 'insert';
  const uncover = kit().showLoading({ text: textOf('form', 'updatingMessage'), isBlocking: true });
  const close = (): void => {
    uncover();
    shown.status = 'view';
    if (shownIn(form) === shown) {
      call('form', form, 'status', 'view');
      call('form', form, 'close');
    }
    if (isNew) readAgain(grids, 'reload');
    else showChanged(grids, opening, keys, row, rowIndex);
  };
  const change = { status: isNew ? 'insert' : 'edit', record: recordOf(form, shown), changeRow: row } as const;
  const stored = await keepAndSend(grids[0], { ...change, doubt: shown.tried && doubtOf(shown.tried) }, close);
  if (stored) return;
  uncover();
  call('form', form, 'warning', textOf('datagrid', 'notKeptMessage'));
}
