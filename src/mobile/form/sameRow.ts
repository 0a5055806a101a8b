// The question whether a record on the server is the new one that got no answer, asked where that is not certain.
import $ from 'jquery';
import { type Resemblance, tellingFields } from '../../data/unanswered';
import { textOf } from '../control/registry';
import { labelOf } from './checks';
import { fieldsIn } from './fields';

/** So many fields are enough to know a record again. */
const SHOWN = 8;

type Confirm = (title: string, message: string, callback: (agreed?: true) => void) => void;

/** What the page calls a column: beside its field, else above its rows; nothing for one that it shows to nobody. */
function captionFor(column: string, form?: HTMLElement): string {
  const field = form && fieldsIn(form).find(({ options }) => options.field === column);
  return (field && labelOf(form, field)) || $(`th[tarnic-options*="field:'${column}'"]`).first().text().trim();
}

export const nameFor = (column: string, form?: HTMLElement): string => captionFor(column, form) || column;

/** The question, and what tells the record from others. Where this page names none of it, as that of another page, its values stand alone. */
export function questionFor(resemblance: Resemblance, form?: HTMLElement): string[] {
  const lines = tellingFields(resemblance)
    .map((name) => [captionFor(name, form), `${resemblance.stored[name] ?? ''}`.replace(/[T ]00:00:00$/, '')])
    .filter(([, value]) => value && !/\S{60}/.test(value));
  const named = lines.filter(([caption]) => caption).map((line) => line.join(': '));
  return [textOf('form', 'sameRowMessage'), ...(named.length ? named : lines.map(([, value]) => value)).slice(0, SHOWN)];
}

export function askIfSame(form: HTMLElement, resemblance: Resemblance, answer: (isSame: boolean) => void): void {
  const { confirm } = ($ as unknown as { messager: { confirm: Confirm } }).messager;
  confirm('', questionFor(resemblance, form).join('<br/>'), (agreed) => answer(!!agreed));
}
