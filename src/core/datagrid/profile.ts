// What differs between the families that build their grids on this engine: names, lists and steps, never a switch.
import type { LoadParams, Row } from '../../data/records';
import type { Grid } from './grid';

/** One step of a command; false ends the command. */
export type Step<Subject> = (grid: Grid, subject: Subject) => boolean;

/** A step that may have to wait for the user or the server; it calls `next` to go on. */
export type Wait<Subject> = (grid: Grid, subject: Subject, next: () => void) => void;

/** A read on its way out. */
export interface Read {
  page: number;
  params: LoadParams;
}

/** A row on its way out; `fresh` is the record as its lock answered it. */
export interface Deletion {
  row: Row;
  fresh: Row;
}

export type HeadPart = 'command' | 'autoquery' | 'rowcheck' | 'rownumber' | 'sort';

export interface GridProfile {
  /** The control's name: its operations stand under it on `$.fn`, its state on the element, its marker class in the page. */
  type: string;
  /** Class words of the selected row. */
  selected: string;
  /** What `init` adds to the header row when the options ask for it. */
  head: readonly HeadPart[];
  pager: {
    /** The list of page numbers that belongs to a table. */
    of(table: HTMLElement): JQuery;
    /** Signs in order; "pages" stands for the numbers. */
    items: readonly string[];
  };
  toolbar: {
    of(table: HTMLElement): JQuery;
    /** Where a button's `onclick` is looked up. */
    onclick: readonly ('operation' | 'page')[];
  };
  /** Names of the handlers among the options. */
  events: { select: string; load: string };
  /** What comes before a read is sent. */
  read: readonly Step<Read>[];
  /** What fills a new row and a copied one, and asks whether it may be added. */
  insert: readonly Step<Row>[];
  copy: readonly Step<Row>[];
  /** What a row goes through on its way out; the last step removes it. */
  remove: readonly Wait<Deletion>[];
}
