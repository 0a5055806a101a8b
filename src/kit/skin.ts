// How a page kit draws what grids and forms need. Its class words stand in its skin and nowhere else above: a family brings the skin of the
// kit that its pages load.

/** One sign of a list of pages. */
export interface PageSign {
  value: string | number;
  /** A text, or the name of a sign of the kit's own. */
  sign: string;
  title?: string;
  state: '' | 'active' | 'disabled';
}

/** One command of a row: the operation, its caption and the kit's icon. */
export interface RowCommand {
  command: string;
  caption: string;
  icon: string;
}

export interface MenuCommand {
  text: string;
  /** Name of the page kit's icon before it. */
  icon?: string;
  run(): void;
}

export interface GridSkin {
  /** Class words of the selected row, of a row of totals and of what is wrong. */
  selected: string;
  totals: string;
  fault: string;
  /** Class words of columns that are hidden always, on narrow and on middle screens, and of those that stay on one line. */
  column: Record<'hidden' | 'narrow' | 'middle' | 'nowrap', string>;
  /** Class words of the cell with the row's commands, in the header and in the rows. */
  commands: { head: string; cell: string };
  /** What stands in that cell. */
  rowCommands(commands: readonly RowCommand[]): string;
  /** A small button with a sign alone; `name` is its class. */
  signButton(name: string, sign: string, title: string, command?: string): string;
  /** A small button with a text. */
  textButton(name: string, caption: string, title: string): string;
  /** The sign on a column's button by which the rows can be sorted, and which no longer shows on the one that sorts. */
  sortSign: string;
  /** The markup of a grid without tools, with a class of its own: its table, and its list of pages. */
  plain(name: string): string;
  /** The bar before a table, its buttons, and the captions in these. */
  toolbar(table: HTMLElement): JQuery;
  tool: string;
  caption: string;
  /** The list of pages that belongs to a table, its entries, and their markup. */
  pager(table: HTMLElement): JQuery;
  page: string;
  pages(signs: readonly PageSign[]): string;
  /** Class words of a button under a list that asks for further rows. */
  more: string;
  /** Class words of a notice in the place of rows. */
  notice: string;
  /** Opens the menu that a row has on narrow screens, where the kit puts the commands into one. */
  openMenu?(opener: HTMLElement, commands: readonly MenuCommand[]): void;
}

/** What a form does when its dialog comes and goes. */
export interface DialogSteps {
  opens(): void;
  opened(): void;
  closed(): void;
  /** Whether the user may go by a way that says nothing of what he has entered, such as the Escape key. */
  mayDismiss?(): boolean;
}

export interface FormSkin {
  /** The bar with a form's own buttons, and the list of pages in it: how it is found, and its markup where a bar has none. */
  toolbar: string;
  pager: { find: string; markup: string };
  /** What closes a form beside its buttons, and what names it. */
  closers: string;
  title: string;
  /** The block around a field's control, and the element that says what the field is. */
  editorOf(control: Element): JQuery;
  labelOf(control: Element): JQuery;
  /** Puts words on buttons; one that shows a sign keeps it. */
  caption(buttons: JQuery, words: string): void;
  /** Buttons with such words are busy; without any they get their captions back. */
  setBusy(buttons: JQuery, words?: string): void;
  /** Says above the fields what is wrong, and takes away all that complains. */
  showMessage(form: JQuery, lines: readonly string[]): void;
  clearMessages(form: JQuery): void;
  /** Marks a field and answers the text beside it that says why. */
  mark(control: Element, reason: string): JQuery;
  unmark(control: Element): void;
  /** What finds the tabs in a strip; the one behind which a field is hidden. */
  tab: string;
  tabOf(control: Element): JQuery;
  showTab(tab: JQuery): void;
  /** What a mask over the form lies on. */
  box(form: JQuery): JQuery;
  isDialog(form: Element): boolean;
  isOpen(dialog: Element): boolean;
  bindDialog(form: HTMLElement, steps: DialogSteps): void;
  /** A strict dialog is closed by its own buttons alone, unless its markup says otherwise. */
  open(dialog: HTMLElement, isStrict: boolean): void;
  /** Opens a query, which a press beside it closes too: nothing is lost by that. */
  ask(dialog: HTMLElement): void;
  close(dialog: HTMLElement): void;
  /** Takes a closed dialog out of the page for good. */
  remove(dialog: HTMLElement): void;
  /** Ends at once what is still on its way out. */
  finishLeaving(dialog: HTMLElement): void;
}

export interface FieldSkin {
  /** The button behind an input; an empty set before it has one. */
  buttonOf(input: JQuery): JQuery;
  /** Puts the input into one group with a new button that shows a sign. */
  addButton(input: JQuery, sign: string): void;
  /** Shows on such a button that something is on its way, or its sign again. */
  setBusy(button: JQuery, isBusy: boolean): void;
  /** One of the choices under a field, with its box or button before its text. */
  choice(box: JQuery, text: string, isStacked: boolean): JQuery;
  /** Class words of the block that holds the choices. */
  choices(isStacked: boolean): string;
}

export interface Skin {
  grid: GridSkin;
  form: FormSkin;
  field: FieldSkin;
  /** Whether a dialog on screen tells of this failure. */
  isTold(message: string): boolean;
}
