// The controls of a page as nested boxes. Each box is the element of its control: the editors of properties read its data.
import $ from 'jquery';
import type { PropertyRow } from '../../data/properties/rows';
import { type StoredProperties, storedProperties } from '../../data/properties/stored';
import type { Definitions, StoredControl } from '../../designer/shell/types';

export const BOX = '.control-box';
/** Which of them a control has tells its kind; only the first one is looked through. */
const LISTS = ['childrens', 'tabs', 'body'];

interface State extends StoredProperties {
  /** The member that lists what the control holds. */
  list?: string;
}

const states = new WeakMap<Element, State>();
const stateOf = (box: JQuery): State => states.get(box[0]) as State;

export const boxAt = (target: Element): JQuery => $(target).closest(BOX) as JQuery;
/** What the keyboard goes to, and the box is held by. */
export const headOf = (boxes: JQuery): JQuery => boxes.children('.control-head') as JQuery;
/** Where the boxes stand that a box holds. */
export const within = (box: JQuery): JQuery => box.children('.control-children');
export const parentBox = (box: JQuery): JQuery => box.parent().closest(BOX) as JQuery;
export const idOf = (box: JQuery): string => `${stateOf(box).values().id ?? ''}`;

/** What a control shows of its rows: captions, as far as its columns have them. */
function captions(values: Record<string, unknown>): string[] {
  const columns = Array.isArray(values.columns) ? (values.columns as { title?: unknown; field?: unknown }[]) : [];
  return columns.map(({ title, field }) => `${title || field || '–'}`);
}

/** Shows what the properties say now. */
export function drawBox(box: JQuery): void {
  const values = stateOf(box).values();
  const type = `${box.data('type') ?? ''}`;
  const head = headOf(box).empty();
  head.append($('<span class="control-type"></span>').text(type), $('<span class="control-id"></span>').text(`${values.id ?? ''}`));
  const columns = captions(values).map((caption) => $('<span class="control-column"></span>').text(caption));
  box.children('.control-columns').empty().append(columns);
}

export function makeBox(control: StoredControl, definitions: Definitions, isNew = false): JQuery {
  const { type } = control;
  const list = LISTS.find((name) => Array.isArray(control[name]));
  const box = $('<div class="control-box" role="none"></div>') as unknown as JQuery;
  const children = ((list && (control[list] as StoredControl[])) || []).map((child) => makeBox(child, definitions));
  box.append(
    '<div class="control-head" role="treeitem" tabindex="-1" aria-selected="false"></div>',
    '<div class="control-columns" role="none"></div>',
    $('<div class="control-children" role="group"></div>').append(children),
  );
  const rows = (definitions[`${type}`] ?? []) as PropertyRow[];
  const state: State = { ...storedProperties(rows, control, isNew), list };
  states.set(box[0], state);
  box.data({ type, properties: state.rows });
  drawBox(box);
  return box;
}

/** Makes a box one that holds others. */
export function hold(box: JQuery, list = LISTS[0]): void {
  stateOf(box).list ??= list;
}

export const holds = (box: JQuery): boolean => !!stateOf(box).list;

export function storedControl(box: JQuery): StoredControl {
  const { values, list } = stateOf(box);
  const control = { ...values(), type: box.data('type') };
  return list ? { ...control, [list]: storedControls(within(box)) } : control;
}

export const storedControls = (place: JQuery): StoredControl[] =>
  place
    .children(BOX)
    .get()
    .map((box) => storedControl($(box)));
