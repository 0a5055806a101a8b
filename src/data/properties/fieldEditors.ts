// What the fields of pages made in the console can be edited with, as designers offer it. One more does not compile before the wizard, the column
// definitions, the designers' sheets and the running page know it, too.
export const fieldEditors = ['textbox', 'numberbox', 'datebox', 'checkbox', 'combobox', 'refval', 'combogrid'] as const;
export type FieldEditor = (typeof fieldEditors)[number];

/** Those that choose from other rows. */
export const lookupEditors: readonly string[] = ['combobox', 'combogrid', 'refval'] satisfies FieldEditor[];
