// What on the document's pages nobody has saved or sent. Each kind of form brings its answer; whoever wants to leave the page asks.
import $ from 'jquery';
import { mayHoldUnsaved, type Question, worstOf } from '../../data/unsaved';
import { kit } from './kit';
import { controlNamed } from './registry';

type Answer = (form: HTMLElement) => boolean;

const answers: [marker: string, answer: Answer, question: Question][] = [];

/** `marker` is the class of such forms. */
export const mayHoldEntries = (marker: string, answer: Answer, question: Question = 'leaveUnsaved'): void =>
  void answers.push([marker, answer, question]);

/** What whoever leaves these pages is to be asked; nothing when he would lose nothing. */
const questionFor = (pages: HTMLElement[]): Question | undefined =>
  worstOf(answers.flatMap(([marker, answer, question]) => ($(pages).find<HTMLElement>(`.${marker}`).get().some(answer) ? question : [])));

const MESSAGES = { leaveUnsaved: 'leaveMessage', leaveUnsent: 'unsentMessage' } as const;
for (const question of Object.keys(MESSAGES) as Question[]) mayHoldUnsaved(() => questionFor(kit().wayHere()) === question, question);

const GIVEN_UP = 'givenup';
/** The user has said that he leaves these pages, or this form, with all that he has entered. */
export const giveUp = (places: readonly HTMLElement[]): void => void $(places as HTMLElement[]).trigger(GIVEN_UP);

/** False as soon as the user gives up what he has entered there, before the answer has come. */
export function unlessGivenUp(form: HTMLElement, answer: Promise<boolean>): Promise<boolean> {
  const places = $(form).add($(form).closest('[data-role="page"], [data-role="dialog"]'));
  let leave = (): void => undefined;
  const left = new Promise<boolean>((done) => {
    leave = () => done(false);
  });
  places.on(GIVEN_UP, leave);
  return Promise.race([answer, left]).finally(() => places.off(GIVEN_UP, leave));
}

type Confirm = (title: string, message: unknown, callback: (agreed?: true) => void) => void;

/** Asks whoever would lose what he has entered on these pages; nothing when nobody would. */
export function mayLeave(pages: HTMLElement[]): Promise<boolean> | undefined {
  const question = questionFor(pages);
  if (!question) return undefined;
  const { confirm } = ($ as unknown as { messager: { confirm: Confirm } }).messager;
  return new Promise((done) =>
    confirm('', controlNamed('form')?.defaults[MESSAGES[question]], (agreed) => {
      if (agreed) giveUp(pages);
      done(!!agreed);
    }),
  );
}
