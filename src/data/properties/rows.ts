// The rows of a property grid, and the record of values that they stand for.
import { copyOf } from '../copy';
import type { Row } from '../records';

export interface PropertyRow extends Row {
  name: string;
  value?: unknown;
  title?: string;
  /** The rows of a group stand together under its name. */
  group?: string;
  /** Its name, or with options of its own. A row without one is not edited. */
  editor?: string | PropertyEditor;
  /** What it does, for whoever points at its name. */
  tip?: string;
}

export interface PropertyEditor {
  type: string;
  options?: Record<string, unknown>;
}

export type PropertyValues = Record<string, unknown>;

export const editorOf = ({ editor }: PropertyRow): Partial<PropertyEditor> =>
  typeof editor === 'string' ? { type: editor } : (editor ?? {});

const inWords = (value: unknown): string => (typeof value === 'object' && value ? JSON.stringify(value) : `${value ?? ''}`);

/** Whether two values are the same, however deep they are; an empty text is no value, and a number the same as its text. */
export const isSame = (one: unknown, other: unknown): boolean => inWords(one) === inWords(other);

const wholeNumber = (value: unknown): number | '' => {
  const number = Number.parseInt(`${value || ''}`, 10);
  return Number.isNaN(number) ? '' : number;
};

/** Whether the box of a row is ticked. */
export const isTicked = (row: PropertyRow): boolean => `${row.value}` === `${editorOf(row).options?.on}`;

function storedValue(row: PropertyRow): unknown {
  const { type } = editorOf(row);
  if (type === 'checkbox') return isTicked(row);
  return type === 'numberbox' ? wholeNumber(row.value) : row.value;
}

export const getPropertyValues = (rows: readonly PropertyRow[]): PropertyValues =>
  Object.fromEntries(rows.map((row) => [row.name, storedValue(row)]));

/** A text property takes no markup. */
const TEXT: PropertyEditor = { type: 'validatebox', options: { validType: 'crossSiteScript', tipPosition: 'left' } };

/** Fresh rows with these values. A row that is given none, or an empty one, keeps its default. */
export function setPropertyValues(rows: readonly PropertyRow[], values?: PropertyValues | null): PropertyRow[] {
  return copyOf(rows).map((row) => {
    const value = values && Object.prototype.hasOwnProperty.call(values, row.name) ? values[row.name] : undefined;
    if (editorOf(row).type === 'checkbox') return value === undefined || value === null ? row : { ...row, value: `${value}` };
    const editor = row.editor === 'text' ? copyOf(TEXT) : row.editor;
    return { ...row, editor, value: value || row.value };
  });
}
