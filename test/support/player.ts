// A user who changes the lines of lists at random, by keyboard and mouse, and knows what is to be stored in the end. He goes by what he sees.
import type { Frame, Locator, Page } from 'playwright';
import { chance } from '../../server/chance.ts';

export type Line = Record<string, number | string | null>;

export interface List {
  /** Its tab on the main page. */
  title: string;
  frame: Frame;
  rows: string;
  /** The fields that he changes, in the order of their columns, and where these stand. */
  columns: Record<string, number>;
  /** What he types into a field, with what the page fills besides. */
  entry(field: string, line: Line, draw: ReturnType<typeof chance>): Line;
  /** What is to be stored, line by line. */
  lines: Line[];
  /** The buttons for lines, and what a new one begins with. */
  insert?: string;
  remove?: string;
  fresh?: Line;
  /** What he presses in the end. */
  save: string;
  isSaved?(): Promise<boolean>;
  /** The line that he is in, and what Escape makes of it: a new one goes. */
  edit?: { line: Line; before?: Line };
}

/** Where the keyboard is. */
interface Place {
  index: number;
  column: number;
  isOpen: boolean;
  /** What is typed replaces all that stands there. */
  isMarked: boolean;
}

/** No row has this code: its line is wrong until he types another one. */
export const UNKNOWN = 99999;
const isUnknown = (line: Line = {}): boolean => Object.values(line).includes(UNKNOWN);

export async function until(check: () => Promise<unknown>, patience = 20000, pace = 20): Promise<boolean> {
  const end = Date.now() + patience;
  while (!(await check())) {
    if (Date.now() > end) return false;
    await new Promise((done) => setTimeout(done, pace));
  }
  return true;
}

/** What the page says against something: whether it does now, and how that is put right; false when there was nothing. */
interface Objections {
  areRaised(): Promise<boolean>;
  answer(what: string): Promise<boolean>;
}

/** What all players have: their chances, their pace, and the patience to go on until something has worked. */
export function startHand(page: Page, seed: number) {
  const draw = chance(seed);
  const began = Date.now();
  /** What he has done, for whoever looks into a failure. */
  const story: string[] = [];
  /** What came to nothing though nothing was said against it. */
  const lost: string[] = [];
  const note = (what: string): void => void story.push(`${((Date.now() - began) / 1000).toFixed(2)} ${what}`);
  const rest = (): Promise<void> => page.waitForTimeout(draw(4) ? draw(120) : draw(700));

  /** Does something until he sees that it has worked. What the page says against it he puts right first. */
  async function insist(what: string, act: () => Promise<unknown>, isDone: () => Promise<boolean>, against: Objections, patience = 3000) {
    for (let tries = 0; tries < 10; tries += 1) {
      await act();
      await until(async () => (await isDone()) || (await against.areRaised()), patience);
      if (await isDone()) return;
      if (!(await against.answer(what))) lost.push(what);
    }
    throw new Error(`He doesn't get on: ${what}\n${story.join('\n')}`);
  }
  return { draw, story, lost, note, rest, insist };
}

export function startPlayer(page: Page, seed: number) {
  const hand = startHand(page, seed);
  const { draw, story, lost, note, rest } = hand;
  const { keyboard, mouse } = page;

  const look = ({ frame, rows }: List): Promise<Place | undefined> =>
    frame.evaluate((selector) => {
      const field = document.activeElement as HTMLInputElement;
      const cell = field.closest('td');
      const index = [...document.querySelectorAll(selector)].findIndex((row) => row.contains(cell));
      if (!cell || index < 0 || parent.document.activeElement !== frameElement) return undefined;
      const isOpen = field.matches('input');
      const isMarked = isOpen && field.selectionStart === 0 && field.selectionEnd === field.value.length;
      return { index, column: cell.cellIndex, isOpen, isMarked };
    }, rows);

  /** Whoever goes on while the page says that it is busy has done so for nothing. He sees it, and begins anew. */
  async function goOnCovered({ frame }: List, act: () => Promise<unknown>): Promise<void> {
    const cover = frame.locator('dialog.progress');
    if (!(await cover.count())) return;
    note('goes on under a cover');
    await act();
    await cover.waitFor({ state: 'detached' });
    await page.waitForTimeout(1000);
  }

  async function press(list: List, index: number, column: number, clickCount: number): Promise<void> {
    const box = await list.frame.locator(list.rows).nth(index).locator('td').nth(column).boundingBox();
    if (!box) return;
    note(clickCount > 1 ? 'double press' : 'press');
    await mouse.click(box.x + box.width / 2, box.y + box.height / 2, { clickCount });
  }

  /** The same by keys alone. */
  async function walk(list: List, from: Place, index: number, column: number): Promise<void> {
    const columns = Object.values(list.columns);
    const times = (count: number, forth: string, back: string): string[] => Array(Math.abs(count)).fill(count > 0 ? forth : back);
    const isWithin = from.isOpen && from.index === index;
    if (!isWithin) list.edit = undefined;
    const keys = isWithin
      ? times(columns.indexOf(column) - columns.indexOf(from.column), 'Tab', 'Shift+Tab')
      : [
          ...(from.isOpen ? ['Enter'] : []),
          ...times(index - from.index, 'ArrowDown', 'ArrowUp'),
          ...times(column - from.column, 'ArrowRight', 'ArrowLeft'),
          draw(2) ? 'F2' : 'Enter',
        ];
    note(keys.join(' '));
    for (const key of keys) await keyboard.press(key, { delay: draw(30) });
  }

  const message = ({ frame }: List): Locator => frame.locator('[role=alertdialog] .button').first();
  /** The one that keeps the keyboard comes first: he gets to no other before. */
  const wrongLine = ({ frame, rows }: List): Promise<number> =>
    frame.locator(rows).evaluateAll((all) => {
      const wrong = all.filter((one) => one.matches('.is-unstored, :has(.is-wrong)'));
      const [first = wrong[0]] = wrong.filter((one) => one.contains(document.activeElement));
      return all.indexOf(first);
    });

  const insist = (
    list: List,
    what: string,
    act: () => Promise<unknown>,
    isDone: () => Promise<boolean>,
    patience?: number,
  ): Promise<void> => {
    const areRaised = async (): Promise<boolean> => (await message(list).isVisible()) || (await wrongLine(list)) >= 0;
    const answer = async (): Promise<boolean> => {
      const isTold = await message(list).isVisible();
      if (isTold) await message(list).click();
      const index = await wrongLine(list);
      note(`not yet: ${what}${index < 0 ? '' : `, line ${index + 1} is wrong`}`);
      if (index >= 0) for (const field of Object.keys(list.columns)) await enter(list, index, field);
      return isTold || index >= 0;
    };
    return hand.insist(what, act, isDone, { areRaised, answer }, patience);
  };

  async function enter(list: List, index: number, field: string): Promise<void> {
    const line = list.lines[index];
    const column = list.columns[field];
    const given = list.entry(field, line, draw);
    const what = `${given[field]} into line ${index + 1}, ${field}`;
    const isThere = (at?: Place): boolean => !!at?.isOpen && at.index === index && at.column === column;
    const isHasty = !draw(2); // he types without a look at where the keyboard is by then
    let tries = 0;
    const type = async (): Promise<void> => {
      await rest();
      await goOnCovered(list, async () => {
        if (draw(2)) await press(list, index, column, 2);
        await keyboard.type(`${given[field]}`, { delay: draw(90) });
      });
      let at = await look(list);
      if (!isThere(at)) {
        const isOpen = list.edit?.line === line; // there a single press marks nothing
        if (at && !tries && draw(2)) await walk(list, at, index, column);
        else await press(list, index, column, isHasty && isOpen ? 2 : 1 + draw(2));
        tries += 1;
        if (!isHasty && !(await until(async () => isThere(await look(list)), 1000))) return;
        at = isHasty ? undefined : await look(list);
      }
      if (at && !at.isMarked) await keyboard.press('Control+a');
      if (list.edit?.line !== line) list.edit = { line, before: { ...line } };
      note(what);
      await keyboard.type(`${given[field]}`, { delay: draw(90) });
    };
    await insist(list, what, type, async () => isThere(await look(list)));
    Object.assign(line, given);
  }

  const hasCount = (list: List, count: number) => async (): Promise<boolean> => (await list.frame.locator(list.rows).count()) === count;

  async function insert(list: List, button: string): Promise<number> {
    const { frame, lines, fresh } = list;
    await insist(list, 'a new line', () => frame.locator(button).click(), hasCount(list, lines.length + 1), 20000);
    const line = { ...fresh };
    list.edit = { line };
    return lines.push(line) - 1;
  }

  async function remove(list: List, index: number, button: string): Promise<void> {
    const line = list.frame.locator(list.rows).nth(index);
    // A line that is wrong may hold him: the question would be about that one.
    const isChosen = (): Promise<boolean> => line.evaluate((row) => row.classList.contains('selected'));
    await insist(list, `line ${index + 1} is chosen`, () => press(list, index, 0, 1), isChosen);
    note(`deletes line ${index + 1}`);
    await list.frame.locator(button).click();
    await message(list).click();
    list.lines.splice(index, 1);
    list.edit = undefined;
    if (!(await until(hasCount(list, list.lines.length)))) throw new Error(`The line is still there\n${story.join('\n')}`);
  }

  async function giveUp(list: List): Promise<void> {
    const { line, before } = list.edit ?? {};
    if (!line || isUnknown(line) || isUnknown(before)) return;
    await rest();
    note('Escape');
    await keyboard.press('Escape');
    if (before) Object.assign(line, before);
    else list.lines.splice(list.lines.indexOf(line), 1);
    list.edit = undefined;
  }

  async function turnTo({ title }: List): Promise<void> {
    const tab = page.getByRole('tab', { name: title, exact: true });
    if ((await tab.getAttribute('aria-selected')) === 'true') return;
    note(title);
    await tab.click();
  }

  let last = 0;
  return {
    story,
    lost,
    /** A line is corrected, added or deleted; now and then he gives that up. */
    async change(list: List): Promise<void> {
      const { lines, columns } = list;
      await turnTo(list);
      const isNew = list.insert && lines.length < 12 && !draw(5);
      // Often he goes back to the line that he has just left.
      const index = isNew ? await insert(list, `${list.insert}`) : draw(3) ? draw(lines.length) : Math.min(last, lines.length - 1);
      if (!isNew && list.remove && lines.length > 5 && !draw(8)) return remove(list, index, list.remove);
      const all = Object.keys(columns);
      const fields = all.filter((_, i) => !draw(i + 2) || (isNew && !i));
      if (!fields.length) fields.push(all[draw(all.length)]);
      if (!draw(4)) fields.reverse();
      for (const field of fields) await enter(list, index, field);
      if (!draw(10)) await giveUp(list);
      if (draw(2)) last = index;
    },
    async save(list: List): Promise<void> {
      await turnTo(list);
      await insist(list, 'saving', () => list.frame.locator(list.save).click(), list.isSaved ?? (async () => true), 20000);
    },
  };
}
