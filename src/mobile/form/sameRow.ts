// The question whether a record on the server is the new one that got no answer, asked where that is not certain.
import $ from 'jquery';
import { type Resemblance, tellingFields } from '../../data/unanswered';
import { textOf } from '../control/registry';
import { captionOf } from './checks';
import { fieldsIn } from './fields';

/** So many fields are enough to know a record again. */
const SHOWN = 8;

type Confirm = (title: string, message: string, callback: (agreed?: true) => void) => void;

/** What the page calls a column: beside its field, else above its rows. */
export function nameFor(column: string, form?: HTMLElement): string {
  const field = form && fieldsIn(form).find(({ options }) => options.field === column);
  const caption = field && captionOf(form, field);
  return caption && caption !== column ? caption : $(`th[tarnic-options*="field:'${column}'"]`).first().text().trim() || column;
}

/** The question, and what tells the record from others. */
export function questionFor(resemblance: Resemblance, form?: HTMLElement): string[] {
  const lines = tellingFields(resemblance)
    .map((name) => [nameFor(name, form), `${resemblance.stored[name] ?? ''}`.replace(/[T ]00:00:00$/, '')])
    .filter(([, value]) => value && !/\S{60}/.test(value));
  return [textOf('form', 'sameRowMessage'), ...lines.slice(0, SHOWN).map((line) => line.join(': '))];
}

export function askIfSame(form: HTMLElement, resemblance: Resemblance, answer: (isSame: boolean) => void): void {
  const { confirm } = ($ as unknown as { messager: { confirm: Confirm } }).messager;
  confirm('', questionFor(resemblance, form).join('<br/>'), (agreed) => answer(!!agreed));
}
