// What a page tells its user and asks: always as text, line breaks included.
import $ from 'jquery';
import { messageMarkup } from '../../data/markup';
import { text } from '../../data/texts';
import { boxOf } from './box';
import { call, start } from './control';
import { type DialogOptions, openDialog } from './dialog';

export interface MessageOptions {
  /** A blank one shows none. */
  title?: string;
  icon?: 'error' | 'warning' | 'info' | 'question';
  /** Nobody waits for it: the keyboard stays where somebody types. */
  beside?: boolean;
}

export interface QuestionOptions extends MessageOptions {
  /** Stands below the question. */
  content?: JQuery;
  answers?: Partial<Answers>;
  /** Something is lost when the user agrees: that answer has the colour for danger, and the keyboard rests on the other one. */
  loses?: boolean;
}

const messageBody = (message: unknown, icon: string, ...more: JQuery[]): JQuery =>
  $('<div class="message"></div>')
    .addClass(`message-${icon}`)
    .append($('<span aria-hidden="true"></span>').addClass(`icon-${icon}`))
    .append($('<div class="message-text"></div>').html(messageMarkup(message)).append(more));

/** The words of the two answers to a question. */
interface Answers {
  yes: string;
  no: string;
}

/** What closes each of the messages that stand beside their user's work. */
const besides = new Set<() => void>();

/** Answers what closes those that `tell` opens. */
export function besidesOf(tell: () => void): () => void {
  const before = new Set(besides);
  tell();
  const own = [...besides].filter((close) => !before.has(close));
  return () => {
    for (const close of own) close();
  };
}

/** Opens a message with an OK button and, for questions, one to cancel; `answered` runs when it has closed. */
function ask(
  content: JQuery,
  { title = ' ', beside, loses }: QuestionOptions,
  answers: Partial<Answers> | undefined,
  answered: (ok: boolean) => void,
): void {
  let ok = false;
  const close = (): void => call('dialog', dialog, 'close');
  const answer = (given: boolean) => (): void => {
    ok = given;
    close();
  };
  const onClose = (): void => {
    besides.delete(close);
    answered(ok);
  };
  if (beside) besides.add(close);
  const { yes = text('ok').trim(), no = text('cancel').trim() } = answers ?? {};
  const buttons = [{ text: yes, main: true, onclick: answer(true) }];
  if (answers) buttons.push({ text: no, main: false, onclick: answer(false) });
  const dialog = openDialog({ title, content, buttons, beside, closed: true, onClose });
  content.on('keydown', 'input', (event) => {
    if (event.key !== 'Enter' || event.originalEvent?.isComposing) return;
    event.preventDefault(); // or the key would press the button of the message that the answer leads to
    answer(true)();
  });
  const { outer, head } = boxOf(dialog.get(0)) ?? {};
  $(outer ?? []).attr({ role: 'alertdialog', 'aria-label': content.text() });
  if (beside) content.attr('role', 'alert');
  if (loses) call('dialog', dialog, 'foot').find('.button').first().addClass('button-bad').next().prop('autofocus', true);
  call('dialog', dialog, 'open');
  if (head && !title.trim()) head.hidden = true;
}

const told = new Map<string, Promise<void>>();

/** Shows a message: `$.messages.alert('Saved',{icon:'info'})`. The promise ends when the user has closed it. */
export function alert(message: unknown, { icon = 'info', ...options }: MessageOptions = {}): Promise<void> {
  const key = `${icon} ${message}`;
  const standing = told.get(key);
  if (standing) return standing;
  let close = (): void => undefined;
  const closed = new Promise<void>((done) => {
    close = done;
  }).finally(() => told.delete(key));
  told.set(key, closed); // a field that is left because this opens may tell the same
  ask(messageBody(message, icon), options, undefined, () => close());
  return closed;
}

/** Asks a question. The promise ends with `true` when the user agrees, else with `false`. */
export const confirm = (
  message: unknown,
  { icon = 'question', content, answers = {}, ...options }: QuestionOptions = {},
): Promise<boolean> => new Promise((done) => ask(messageBody(message, icon, ...(content ? [content] : [])), options, answers, done));

/** Whether something may be deleted. `more` says what goes with it. */
export const mayDelete = (name: unknown = '', more = ''): Promise<boolean> =>
  confirm(`${text('confirm')}${text('remove')}${name} ?${more && `\n${more}`}`, {
    title: text('remove'),
    answers: { yes: text('remove').trim() },
    loses: true,
  });

/** Whether what the user has entered may go. The question stands under `key`; its answers are the same everywhere. */
export const mayDrop = (key = 'dropChanges', options?: QuestionOptions): Promise<boolean> =>
  confirm(text(key), { icon: 'warning', answers: { yes: text('discard'), no: text('keepEditing') }, loses: true, ...options });

/** In such a dialog something is entered: whoever dismisses it while that is not saved is asked first. */
export function askBeforeDrop(dialog: JQuery, isUnsaved: () => boolean): void {
  start('dialog', dialog, {
    onDismiss() {
      const asks = isUnsaved();
      if (asks) void mayDrop().then((agrees) => agrees && call('dialog', dialog, 'close'));
      return !asks;
    },
  } satisfies DialogOptions);
}

/** Asks for a text: `$.messages.prompt('Name',{value:'orders'})`. The promise ends with it, or with nothing when the user cancels. */
export const prompt = (message: unknown, { title, icon = 'question', value = '' }: MessageOptions & { value?: string } = {}) =>
  new Promise<string | undefined>((done) => {
    const field = $('<input class="field">')
      .attr('aria-label', `${message ?? ''}`)
      .val(value);
    ask(messageBody(message, icon, field), { title }, {}, (ok) => done(ok ? `${field.val()}` : undefined));
  });
