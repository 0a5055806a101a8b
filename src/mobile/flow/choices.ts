// What an action page asks the server for: roles, people, steps to go back to, and what has been said so far.
import $ from 'jquery';
import { type Piece, toMarkup } from '../../data/formats/pieces';
import { type FlowRow, isForRole } from '../../data/workflow/item';
import { rolesFor } from '../../data/workflow/receivers';
import { kit } from '../control/kit';
import { controlNamed } from '../control/registry';
import { page } from '../pages/helpers';
import { shownIn } from './entries';
import { askList, failureOn } from './sending';

type Answer = Record<string, unknown>;

/**
 * One list that the page may offer: where it goes, what is asked of the server and how the answer
 * is drawn. Without `fields`, an empty object is sent.
 */
interface Choice {
  /** Asked for only where the page has this element. */
  place: string;
  type: string;
  fields?(item: FlowRow): object;
  /** An action that is sent before they are there would say something else than the user means. */
  isAwaited?: boolean;
  show(element: HTMLElement, answers: Answer[], item: FlowRow): void;
}

const ofItem = ({ LISTID }: FlowRow): object => ({ LISTID });

/**
 * `text` and `value` name the columns of an answer, not what they hold; no answers give an empty
 * string, which empties the select.
 */
const options = (answers: readonly Answer[], text: string, value: string): string =>
  answers.map((answer) => page.createOption(answer[text], answer[value])).join('');

/**
 * The options go in first, since a select can only take a value that it has an option for. An item
 * that is meant for a role gets that role chosen and the select disabled; otherwise the user
 * chooses.
 */
function showRoles(element: HTMLElement, answers: Answer[], item: FlowRow): void {
  $(element).html(options(rolesFor(item, answers), 'GROUPNAME', 'GROUPID'));
  if (isForRole(item)) {
    $(element).val(`${item.SENDTO_ID ?? ''}`);
    kit().disable(element);
  } else kit().refresh(element);
}

/**
 * Names the two columns and gives back the `show` of a list. A row with GROUPID 7 and GROUPNAME
 * Sales becomes a box with the id 7, labelled "7(Sales)"; without a name the brackets stay empty.
 */
const ticks =
  (value: string, text: string) =>
  (list: HTMLElement, answers: Answer[]): void => {
    const lines = answers.map((answer): Piece => {
      const box = { tag: 'input', attributes: { type: 'checkbox', class: 'tarn-checkbox', id: `${answer[value]}` } };
      return { tag: 'li', inside: { tag: 'label', inside: [box, `${answer[value]}(${answer[text] ?? ''})`] } };
    });
    $(list).html(toMarkup(lines));
    kit().enhance(list);
  };

/**
 * Heads and cells are both built from this one list, so its order keeps each column under its
 * caption.
 */
const REMARKS = ['S_STEP_ID', 'USERNAME', 'STATUS', 'REMARK', 'UPDATE_WHOLE_TIME'];

function showHistory(place: HTMLElement, answers: Answer[]): void {
  // A field without a caption is headed by its own name.
  const captions = controlNamed('flow')?.defaults ?? {};
  const heads = REMARKS.map((field): Piece => {
    const attributes = { 'tarnic-options': `field:'${field}',width:120,align:''` };
    return { tag: 'th', attributes, inside: `${captions[field] || field}` };
  });
  const cell = (answer: Answer) => (field: string) => ({ tag: 'td', attributes: { field }, inside: shownIn(field, answer, captions) });
  const table: Piece = {
    tag: 'table',
    attributes: { 'data-role': 'table', 'data-mode': 'reflow', class: 'tarn-datagrid table-stripe tarnic-breakpoint' },
    inside: [
      { tag: 'thead', inside: { tag: 'tr', inside: heads } },
      { tag: 'tbody', inside: answers.map((answer): Piece => ({ tag: 'tr', inside: REMARKS.map(cell(answer)) })) },
    ],
  };
  $(place).html(toMarkup(table));
  kit().enhance(place);
}

const CHOICES: readonly Choice[] = [
  { place: 'select.role', type: 'ddlRoles', fields: (item) => (item.LISTID ? ofItem(item) : {}), isAwaited: true, show: showRoles },
  { place: 'ul.role', type: 'lstRolesFrom', show: ticks('GROUPID', 'GROUPNAME') },
  { place: 'ul.user', type: 'lstUsersFrom', show: ticks('USERID', 'USERNAME') },
  {
    place: 'select.step',
    type: 'ddlReturnStep',
    fields: ofItem,
    isAwaited: true,
    show(element, answers) {
      $(element).html(options(answers, 'RERURNSTEPNAME', 'RERURNSTEPID'));
      kit().refresh(element);
    },
  },
  { place: 'div.history', type: 'gdvHis', fields: ofItem, show: showHistory },
];

/** Whether an element has got what it asked for last. */
const asked = new WeakMap<Element, Promise<boolean>>();

/**
 * The promise gives true or false and isn't rejected when the request fails, so callers can wait
 * for several at once.
 */
function ask({ type, fields, show }: Choice, element: HTMLElement, item: FlowRow): Promise<boolean> {
  const answer = new Promise<boolean>((done) => {
    // A later request for the same element takes its place in `asked`; the older one then neither
    // draws nor reports, but still settles for those who wait. The callbacks must come after this
    // function has set `answer`, not during the call of `askList`.
    const isWanted = (): boolean => asked.get(element) === answer;
    askList<Answer>(type, fields?.(item) ?? {}, {
      success(answers) {
        if (isWanted()) show(element, answers, item);
        done(true);
      },
      failure(request) {
        if (isWanted()) failureOn(element)(request);
        done(false);
      },
    });
  });
  asked.set(element, answer);
  return answer;
}

/**
 * An element that the page lacks gives no pair, and so no request; a selector that fits two
 * elements gives two.
 */
const placesIn = (root: HTMLElement, choices = CHOICES): [Choice, HTMLElement][] =>
  choices.flatMap((choice) =>
    $(root)
      .find<HTMLElement>(choice.place)
      .get()
      .map((element): [Choice, HTMLElement] => [choice, element]),
  );

export function askChoices(root: HTMLElement, item: FlowRow): void {
  for (const [choice, element] of placesIn(root)) void ask(choice, element, item);
}

/** Ends when the lists are there that an action can't do without. One that could not be read is asked for once more. */
export async function choicesReady(root: HTMLElement, item: FlowRow): Promise<boolean> {
  const awaited = CHOICES.filter(({ isAwaited }) => isAwaited);
  // A pending request is waited for, and a successful one is not repeated. False, or nothing asked
  // yet, leads to one new request, whose result counts.
  const all = placesIn(root, awaited).map(async ([choice, element]) => (await asked.get(element)) || ask(choice, element, item));
  // A page with none of the awaited lists is ready at once, as `every` is true for an empty array.
  return (await Promise.all(all)).every(Boolean);
}
