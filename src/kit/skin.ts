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
  /** The bar before a table, its buttons, and the captions in these. */
  toolbar(table: HTMLElement): JQuery;
  tool: string;
  caption: string;
  /** The list of pages that belongs to a table, its entries, and their markup. */
  pager(table: HTMLElement): JQuery;
  page: string;
  pages(signs: readonly PageSign[]): string;
}

export interface Skin {
  grid: GridSkin;
}
