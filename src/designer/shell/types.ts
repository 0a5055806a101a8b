// What the shell and the designers in it know of each other.
import type { PropertyRow } from '../../data/properties/rows';
import type { TreeNode } from '../../kit/desktop/tree';
import type { EditorOptions } from '../support/control';

export interface DesignerOptions extends EditorOptions {
  /** It edits a template in the place of a page of the solution. */
  template?: boolean;
  /** What a template says about itself. */
  desc?: string;
  onBeforeLoad?(this: HTMLElement): void;
  onLoadSuccess?(this: HTMLElement): void;
  onBeforeSave?(this: HTMLElement): void;
  /** What it would replace can't be read. Another place may take the document, if the page itself has gone; else `told` says so. */
  onRefused?(document: PageDocument, told: () => void): void;
}

export type StoredControl = Record<string, unknown>;

/** A page as the server keeps it. Members that nobody here knows stay as they are. */
export interface PageDocument {
  controls: StoredControl[];
  script?: string;
  desc?: string;
  [member: string]: unknown;
}

/** The rows of each kind of control that the document has, with their defaults. */
export type Definitions = Record<string, PropertyRow[] | undefined>;

export interface ToolNode extends TreeNode {
  /** The kind of control that it brings, and where that kind's rows are found. */
  attributes?: { type?: string; category?: string; [more: string]: unknown };
}

/** What a designer brings for the middle of its first tab. Each control there is an element with the data `properties` and `type`. */
export interface Canvas {
  /** Shows a document in the place of the former one. */
  read(controls: StoredControl[], definitions: Definitions): void;
  /** What is there, as it is to be stored. */
  write(): StoredControl[];
  /** All controls, in the order of the page. */
  controls(): JQuery;
  /** Adds what the toolbox offers; the user has not said where. */
  add(node: ToolNode): void;
  /** Shows what its kinds of controls are called; the toolbox, which tells that, may come later than the page. */
  showNames?(): void;
  /** Shows which control is selected, if any. */
  mark(control: JQuery): void;
  /** The user has changed the value of this row; `control` is the one that it belongs to. */
  edited(control: JQuery, row: PropertyRow): void;
  /** What the grid shows while no control is selected. */
  ownRows?(): PropertyRow[];
  /** Leaves out rows that mean nothing for the selected control. */
  filter?(rows: PropertyRow[]): PropertyRow[];
}

/** Opened at the press that asks for it: browsers open no window later. */
export interface Preview {
  /** `answer` is what the server has said to the save. */
  show(answer: string): void;
  close(): void;
}

export interface DesignerProfile {
  /** Where the toolbox is read. */
  toolbox(options: DesignerOptions): string;
  build(place: JQuery, set: JQuery): Canvas;
  preview(set: JQuery): Preview;
}
