// What on the document's pages nobody has saved or sent. Each kind of form brings its answer; whoever wants to leave the page asks.
import $ from 'jquery';
import { mayHoldUnsaved } from '../../data/unsaved';
import { kit } from './kit';
import { controlNamed } from './registry';

type Answer = (form: HTMLElement) => boolean;

const answers: [marker: string, answer: Answer][] = [];

/** `marker` is the class of such forms. */
export const mayHoldEntries = (marker: string, answer: Answer): void => void answers.push([marker, answer]);

const isUnsaved = (pages: HTMLElement[]): boolean =>
  answers.some(([marker, answer]) => $(pages).find<HTMLElement>(`.${marker}`).get().some(answer));

mayHoldUnsaved(() => isUnsaved(kit().wayHere()));

type Confirm = (title: string, message: unknown, callback: (agreed?: true) => void) => void;

/** Asks whoever would lose what he has entered on these pages; nothing when nobody would. */
export function mayLeave(pages: HTMLElement[]): Promise<boolean> | undefined {
  if (!isUnsaved(pages)) return undefined;
  const { confirm } = ($ as unknown as { messager: { confirm: Confirm } }).messager;
  return new Promise((done) => confirm('', controlNamed('form')?.defaults.leaveMessage, (agreed) => done(!!agreed)));
}
