// The question whether a record on the server is the new one that got no answer, asked where that is not certain.
import $ from 'jquery';
import { type Resemblance, tellingFields } from '../../data/unanswered';
import { captionOf } from './checks';
import { textOf } from './children';
import { fieldsIn } from './fields';

/** So many fields are enough to know a record again. */
const SHOWN = 8;

type Confirm = (title: string, message: string, callback: (agreed?: true) => void) => void;

export function askIfSame(form: HTMLElement, resemblance: Resemblance, answer: (isSame: boolean) => void): void {
  const fields = fieldsIn(form);
  const lines = tellingFields(resemblance)
    .map((name) => {
      const field = fields.find(({ options }) => options.field === name);
      return [field ? captionOf(form, field) : name, `${resemblance.stored[name] ?? ''}`];
    })
    .filter(([, value]) => value && !/\S{60}/.test(value));
  const message = [textOf('form', 'sameRowMessage'), ...lines.slice(0, SHOWN).map((line) => line.join(': '))].join('<br/>');
  const { confirm } = ($ as unknown as { messager: { confirm: Confirm } }).messager;
  confirm('', message, (agreed) => answer(!!agreed));
}
