// The document in which the server keeps a page. Wizards and designers write it, the server makes the running page from it.

export const PAGE_KINDS = ['server', 'client', 'bootstrap', 'semantic', 'report'] as const;
/** Each has a folder of its own in the menu tree, and goes as `menuType` with requests. */
export type PageKind = (typeof PAGE_KINDS)[number];
/** The kinds of pages that show data: they differ in the family of controls that the server makes of them. */
export type DataPageKind = 'client' | 'bootstrap' | 'semantic';

/** A member whose value was never given is not there; an emptied one is an empty text. */
export interface Control {
  /** By which other controls refer to it. */
  id?: string;
  type?: string;
  /** At most one of these lists its children. */
  childrens?: Control[];
  tabs?: Control[];
  body?: Control[];
  [property: string]: unknown;
}

export interface PageDefinition {
  /** In the order of the page. */
  controls: Control[];
  script?: string;
  /** Only reports and templates have one. */
  desc?: string;
}

/** What a new page begins with. */
export const emptyPage = (): PageDefinition => ({ controls: [] });

// Modules: what data pages reach the database through.

export interface Command extends Control {
  /** The table's name. */
  id: string;
  commandText: string;
  /** Joined by commas; empty when there is none. */
  keys: string;
  type: 'tarncommand';
}

export interface UpdateComponent extends Control {
  /** "uc" and the table's name. */
  id: string;
  /** The id of the command that it updates. */
  tarncommand: string;
  type: 'updatecomponent';
}

/** Ties the rows of a detail table to those of its master. */
export interface DataSource extends Control {
  /** "tds" and the detail table's name. */
  id: string;
  masterCommand: string;
  detailCommand: string;
  /** The related columns of both sides, in the same order, joined by commas. */
  masterColumns: string;
  detailColumns: string;
  type: 'tarndatasource';
}

// Data pages: their parts are named by what they are and whose rows they show.

export type Part = 'Master' | 'Detail';
/** "dgMaster": grid, form, panel, default values and checks of a part. */
export type PartId = `${'dg' | 'df' | 'dp' | 'de' | 'va'}${Part}`;

export interface Lookup {
  remoteName: string;
  textField: string;
  textTitle: string;
}

/** What a value is edited with. */
export type Editor = { width: number } & (
  | { type: 'textbox'; maxLength?: number }
  | { type: 'datebox' }
  | ({ type: 'combobox' | 'refval'; valueField: string; valueTitle: string } & Lookup)
  | ({ type: 'combogrid'; idField: string; idTitle: string } & Lookup)
);

export interface GridColumn {
  field: string;
  title: string;
  width: number;
  editor?: Editor;
  /** On pages of the kind `bootstrap`, in place of a lookup's editor. */
  relation?: Editor;
}

export interface FormColumn {
  field: string;
  title: string;
  editor: Editor;
}

export interface QueryColumn {
  field: string;
  title: string;
  newRow: true;
  span: 1;
  operator: '=' | '>=' | '<=';
  editor: Editor;
}

export interface DefaultColumn {
  field: string;
  /** A rule text, such as constant['0']. */
  defaultValue: string;
}

export interface ValidateColumn {
  field: string;
  required: true;
  validType: string;
}

/** A grid, form or panel: templates bring it, wizards add its rows' source and its columns. */
export interface DataControl extends Control {
  /** Module and command, joined by a dot. */
  remoteName?: string;
  columns?: (GridColumn | FormColumn)[];
  queryColumns?: QueryColumn[];
}

/** Rules for the fields of a form, a panel or a grid. */
export interface RuleControl extends Control {
  type: 'default' | 'validate';
  bindingObject: string;
  columns: (DefaultColumn | ValidateColumn)[];
}

/** The first control with that id, each before its children. Headers and footers of reports are not looked through. */
export function getItem(controls: readonly Control[], id: string): Control | undefined {
  for (const control of controls) {
    const found = control.id === id ? control : getItem(control.childrens ?? control.tabs ?? control.body ?? [], id);
    if (found) return found;
  }
  return undefined;
}
