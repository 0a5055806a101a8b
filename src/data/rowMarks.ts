// What goes with the rows of tables that developers edit, besides their columns: no column is called so.

/** The row's number in its table, by which it is found again when its key has changed. */
export const NUMBER = '#';
/** Tells how each value read when the row came. */
export const AS_READ = '##';
/** The values that have gone out since then, by column: any of them may be stored. */
export const SENT = '###';
