// Editors that work in a window of their own. The cell keeps the value as it is; nothing reaches the row but through OK.
import $ from 'jquery';
import type { PropertyRow } from '../../data/properties/rows';
import type { ButtonOptions } from '../../kit/desktop/button';
import { call, start } from '../../kit/desktop/control';
import '../../kit/desktop/dialog';
import type { GridEditor } from '../../kit/desktop/grid';
import { mayDrop } from '../../kit/desktop/messages';
import { tellChange } from '../../kit/typing';
import { holdsUnsaved, mayHold } from '../support/unsaved';
import { caption, ownWords } from '../support/words';
import { type Ask, questions } from './asking';
import { gridOf, WINDOW } from './grid';

export type EditorOptions = Record<string, unknown>;

/** What an editor works with in its window. */
export interface EditorWindow {
  /** The dialog's body. */
  element: JQuery;
  /** The grid from which the window was opened. */
  grid: JQuery;
  options: EditorOptions;
  ask: Ask;
  /** As a press on OK. */
  accept(): void;
}

export interface WindowButton extends ButtonOptions {
  /** It works on the whole value: off as long as OK is. */
  waits?: boolean;
  /** It stands beside OK. */
  atEnd?: boolean;
}

/** Enter in a window's only field of text is a press on OK. */
export const acceptByEnter = ({ element, accept }: EditorWindow): void =>
  void element.on('keydown', 'input', (event) => {
    if (event.key !== 'Enter' || event.originalEvent?.isComposing) return;
    event.preventDefault(); // or the key would press what gets the keyboard next
    tellChange(element);
    accept();
  });

/** What an editor makes of its window. */
export interface WindowContent<Value> {
  /** Shows a value; the window has just opened. */
  write(value: Value): void;
  /** The value as the window shows it now; also asked to find out whether there is something to lose. */
  read(): Value;
  /** Runs `then` when the value may be taken, and tells otherwise what is wrong with it. */
  check?(then: () => void): void;
  /** Stand at the left of the window's foot, those at its end last. */
  buttons?: WindowButton[];
}

export interface WindowOptions<Value> {
  title: string;
  width: number;
  height: number;
  /** What the cell says, where that is not the value itself. */
  label?(value: Value, options: EditorOptions): string;
  /** For the windows in which a field editor or a rule is defined. */
  editor?: boolean;
  build(window: EditorWindow): WindowContent<Value>;
}

const windows = new WeakMap<Element, EditorWindow>();
/** The editor's window that a grid or a cell stands in. */
export const windowAround = (part: JQuery): EditorWindow | undefined => windows.get(part.closest(`.${WINDOW}`).get(0) ?? document.body);

/** While a designer has such a window open, nothing may take the place of its rows: what is typed there would belong to none. */
export const hasWindow = (designer: JQuery): boolean =>
  $(`.${WINDOW}`)
    .get()
    .some((one) => call('propertygrid', $(one).data('propertygrid') as JQuery, 'designer').is(designer));

type Open = (value: unknown) => void;
const opening = new WeakMap<Element, Open>();

function build<Value>(given: WindowOptions<Value>, editor: GridEditor, grid: JQuery, options: EditorOptions): JQuery {
  const element = $('<div></div>').addClass(WINDOW).data({ propertygrid: grid, options, editor: given.editor });
  let waiting: JQuery = $();
  let isWhole = true;
  let isShown = false;
  let row: PropertyRow | undefined;
  let stored: unknown;
  /** How the value read when all of it was there: what reads otherwise is the user's. */
  let filled: string | undefined;
  const reading = (): string => JSON.stringify(content.read()) ?? '';
  const settle = (whole = isWhole): void => {
    isWhole = whole;
    call('linkbutton', waiting, isWhole ? 'enable' : 'disable');
    if (isWhole && isShown) filled ??= reading();
  };
  const close = (): void => {
    isShown = false;
    call('dialog', element, 'close');
  };
  /** Where a page holds a list or a record and a text is edited, that stays unless the user changes it. */
  const valueNow = (): unknown => {
    const value = content.read();
    const isOfOtherKind = typeof stored === 'object' && typeof value !== 'object';
    return isOfOtherKind && filled === reading() ? (stored ?? value) : value;
  };
  const take = (): void => {
    if (!isShown || !isWhole) return;
    call('propertygrid', grid, 'setValue', { editor, value: valueNow(), row });
    close();
  };
  const accept = (): void => {
    if (isWhole && content.check) content.check(take);
    else take();
  };
  const { title, width, height } = given;
  mayHold(element, () => isShown && filled !== undefined && filled !== reading());
  start('dialog', element, {
    title: ownWords(title),
    width,
    height,
    modal: true,
    closed: true,
    onBeforeClose() {
      const isKept = holdsUnsaved(element[0]);
      if (isKept) void mayDrop().then((agrees) => agrees && close());
      return !isKept;
    },
    onClose: () => call('dialog', element, 'destroy'),
  });
  const window: EditorWindow = { element, grid, options, ask: questions(element, settle), accept };
  windows.set(element[0], window);
  const content = given.build(window);
  const own = content.buttons ?? [];
  const buttons: WindowButton[] = [
    ...own,
    { text: caption('ok'), iconCls: 'icon-ok', main: true, onclick: accept, waits: true },
    { text: caption('cancel'), iconCls: 'icon-cancel', onclick: close },
  ];
  start('dialog', element, { buttons });
  const bar = call('dialog', element, 'foot').addClass('property-foot').find('.button');
  waiting = bar.filter((i) => !!buttons[i].waits);
  bar.eq(own.filter(({ atEnd }) => !atEnd).length).addClass('property-end');
  settle();
  opening.set(element[0], (value) => {
    row = call('datagrid', grid, 'getRows')[call('datagrid', grid, 'options').editIndex ?? -1] as PropertyRow | undefined;
    call('dialog', element, 'open');
    isShown = true;
    stored = value;
    content.write(value as Value);
    settle();
  });
  return element;
}

/** Makes an editor for the table of property grids. */
export function propertyWindow<Value = string>(given: WindowOptions<Value>): GridEditor {
  const labelOf = given.label ?? ((value: Value) => `${value ?? ''}`);
  const editor: GridEditor = {
    opens: true,
    init(container, { window, ...options }) {
      const cell = $('<div class="datagrid-cell"><span></span></div>').appendTo(container).data('options', options);
      if (window !== false) cell.data('window', build(given, editor, gridOf(container), options));
      return cell;
    },
    getValue: (cell) => cell.data('value'),
    setValue(cell, value) {
      cell.data({ value });
      cell.children('span').text(labelOf(value as Value, cell.data('options') as EditorOptions));
      const [window] = (cell.data('window') as JQuery | undefined)?.get() ?? [];
      if (window) opening.get(window)?.(value);
    },
  };
  return editor;
}
