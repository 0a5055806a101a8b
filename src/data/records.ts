// The records that controls, rules and both wire dialects pass around.

/** A record of the server's field names to values. The row on screen, in a change list and in a save is one and the same object. */
export type Row = Record<string, unknown>;

export type Operator = '=' | '!=' | '>=' | '<=' | '>' | '<' | '%' | '%%' | 'in';
export type DataType = 'string' | 'datetime' | 'number' | 'guid';

/** One structured condition. */
export interface WhereItem {
  /** The field that is compared. */
  field: string;
  /**
   * "%" is "begins with", "%%" is "contains", and "in" takes several values joined by ",". Any other word drops the condition on the app's pages;
   * elsewhere nothing is read then.
   */
  operator: Operator | (string & {});
  /** What it is compared with. */
  value: unknown;
  /** All conditions must hold, but of those with `or:true` one is enough. */
  or?: boolean;
  /** The caption under which a report names the condition. */
  title?: string;
  /** How the value is written for the database; without it as quoted text, which most databases convert. */
  dataType?: DataType | (string & {});
  /** The field holds text in national characters (NVARCHAR); counts with the data type "string". */
  isNvarChar?: boolean;
}

/** What a control asks `loadData` for; JSON text where the wire wants text. */
export interface LoadParams {
  rows?: number;
  page?: number;
  whereStr?: string | null;
  /** JSON text of a list of `WhereItem`. */
  whereItems?: string | null;
  parentTable?: string | null;
  /** JSON text of the master row. */
  parentRow?: string | null;
  /** JSON text of field name to kind of total. */
  totalColumns?: string | null;
  sort?: string;
  order?: string;
  /** false when the caller wants a bare list of rows. */
  total?: boolean;
  [name: string]: unknown;
}

export interface ExportParams {
  fileType?: string;
  columns?: string;
  title?: string;
  whereStr?: string | null;
  whereItems?: string | null;
  parentTable?: string | null;
  parentRow?: string | null;
  [name: string]: unknown;
}

export interface DatasetResult {
  rows: Row[];
  total: number;
  /** Key field names joined by ",". */
  keys?: string;
  /** "M1,M2;D1,D2": the master's key fields and the detail's matching ones. */
  relationKeys?: string;
  footer?: Row[];
}

/** The changes of one table; a save sends a list of them, master first. */
export interface ChangeSet {
  table: string;
  inserted?: Row[];
  updated?: Row[];
  deleted?: Row[];
}

/** What a grid hands over, whichever name page scripts know its table by. */
export const changeSetOf = ({
  table,
  tableName = '',
  inserted,
  updated,
  deleted,
}: Partial<ChangeSet> & { tableName?: string }): ChangeSet => ({
  table: table ?? tableName,
  inserted,
  updated,
  deleted,
});

/** One table of a save's answer, master first: the rows as the server has them now. The handler's dialect names the table `tableName`. */
export interface SavedSet {
  table?: string;
  tableName?: string;
  inserted: Row[];
  updated: Row[];
  deleted: Row[];
}

/** What an upload field hands to the form's upload transport. */
export interface UploadOptions {
  url: string;
  uploadFile: File;
  /** The path of the picked file as the web view reports it. */
  localFilePath: string;
  /** The options of the upload field: `fileSizeLimited`, `isAutoNum`, `folder`, `filter`. */
  fileOpts: Record<string, unknown>;
  /** Gets an empty record; false cancels the upload. What it writes there is not sent. */
  onSubmit?: (record: Record<string, unknown>) => boolean;
  success?: (answer: string) => void;
  /** Runs once in every outcome, a cancelled or failed upload included. */
  completion?: () => void;
}

/**
 * What a form says of new rows that may be there already: its option as it stands, null without one. Undefined when something else saves:
 * some protocols leave the field out then.
 */
export type DuplicateCheck = boolean | null | undefined;

export type LockType = 'edit' | 'delete' | '' | null | undefined;

/** "sOrders.ORDERS" as module and command. */
export function splitRemoteName(remoteName: string): { module: string; command: string } {
  const [module = '', command = ''] = remoteName.split('.');
  return { module, command };
}

export const keyFields = (keys: string | undefined): string[] => (keys ? keys.split(',').filter(Boolean) : []);

/** A record of the key fields alone, in the order of the key text. */
export const keysOf = (row: Row, keys: string | undefined): Row => Object.fromEntries(keyFields(keys).map((key) => [key, row[key]]));

/** A column may have the name of something that every object has. */
export const owns = (record: unknown, name: string): boolean =>
  record !== null && record !== undefined && Object.prototype.hasOwnProperty.call(record, name);

/** What a row has in a column; nothing where it lacks that. */
export const valueIn = (row: Row, name: string): unknown => (owns(row, name) ? row[name] : undefined);

/** These fields of a row, but for those that it lacks. */
export const pick = (row: Row, fields: readonly string[]): Row =>
  Object.fromEntries(fields.filter((field) => owns(row, field)).map((field) => [field, row[field]]));
