// Opens the workflow item that a push message is about.
import $ from 'jquery';
import type { FlowRow } from '../../data/workflow/item';
import { send } from '../../platform/requests';
import { handlerAddress } from '../../platform/settings';
import { kit } from '../control/kit';
import { openingOf } from '../control/owners';
import { controlNamed } from '../control/registry';
import { pageAround } from '../control/surroundings';
import { shownIn } from '../form/state';
import { openItemPage } from '../pages/itemPage';
import { messageOf, plain, tell } from '../texts/messages';

/** Whether the user is in a dialog or has a form open, on this page or on one from which it was opened. */
function isFilling(page = kit().activePage(), passed: readonly HTMLElement[] = []): boolean {
  if (!page || passed.includes(page)) return false;
  const isOpen = (form: Element): boolean => (shownIn(form)?.status ?? 'view') !== 'view';
  const forms = $(page).find('.tarn-form').get();
  return (
    page.matches('.ui-dialog') || forms.some((form) => isOpen(form) || isFilling(pageAround(openingOf(form)?.grid), [...passed, page]))
  );
}

/** Nobody is taken away from a form: the item stays in its list. */
export function openItem(listID: string, flowpath?: string): void {
  if (isFilling()) return;
  send<FlowRow[]>(
    handlerAddress('SystemHandle_Flow2.ashx'),
    { Type: 'ToDoList', listID },
    {
      json: true,
      success(items) {
        const item = items.filter(({ FLOWPATH }) => FLOWPATH === flowpath).pop();
        if (item && !isFilling()) openItemPage(item);
      },
      failure: (request) => tell(plain(messageOf(request))),
      completion: kit().showLoading({ text: `${controlNamed('datagrid')?.defaults.loadingMessage ?? ''}` }),
    },
  );
}
