// How editors are made: a plug-in on an element that marks it, keeps its options and starts, and then answers operations by their names.
import $ from 'jquery';
import { type Given, makePlugin, type OperationName, type OperationOf, type Operations, type Result } from '../../kit/control/plugin';

/** What the console gives an editor. The handlers run with the editor's element as their receiver. */
export interface EditorOptions {
  /** Names what is edited: a page's identifier, or the name of a table. */
  id?: string;
  /** The kind of what is edited: the type of its node in the menu tree. */
  type?: string;
  /** Runs after each edit that a save would store, and after each save that went well. */
  onChange?(this: HTMLElement): void;
  onSaveSuccess?(this: HTMLElement): void;
  /** Runs when it is shown and has too little room to show all that matters. */
  onTight?(this: HTMLElement): void;
}

/**
 * The operations of each editor, which its own file adds here:
 * `declare module '…/support/control' { interface Editors { table: typeof operations } }`.
 */
// biome-ignore lint/suspicious/noEmptyInterface: the editors fill it
export interface Editors {}
export type EditorName = keyof Editors & string;

interface Common {
  /** Shows the editor on its new, empty element. */
  initialize(set: JQuery): void;
}

const installed = $.fn as unknown as Record<string, ReturnType<typeof makePlugin> | undefined>;

export const editorMarker = (name: EditorName): string => `tarn-${name}`;

/** The options of an editor; an empty record where there is none. */
export const editorOptions = <Options extends object = EditorOptions>(set: JQuery | Element, name: EditorName): Options =>
  (($(set as HTMLElement).data(name) as { options: Options } | undefined)?.options ?? {}) as Options;

/** Makes an editor. Each has the operation `options`, its own copy of what it was started with; one that it lacks does nothing. */
export function defineEditor<Own extends Operations>(name: EditorName, operations: Own & Common) {
  const methods = { options: (set: JQuery): EditorOptions => editorOptions(set, name), ...operations };
  installed[name] = makePlugin({ methods }, (set, given) => {
    for (const element of set.addClass(editorMarker(name)).get()) {
      $(element).data(name, { options: { ...(given as object) } });
      methods.initialize($(element));
    }
    return set;
  });
  return methods;
}

/** Makes an element an editor. */
export const startEditor = (name: EditorName, set: JQuery | Element, options: object): void =>
  void installed[name]?.call($(set as HTMLElement), options);

/** Runs an operation of an editor. */
export const editor = <N extends EditorName, K extends OperationName<Editors, N>>(
  name: N,
  set: JQuery | Element,
  operation: K,
  ...given: Given<OperationOf<Editors, N, K>>
): Result<OperationOf<Editors, N, K>> | undefined => installed[name]?.call($(set as HTMLElement), operation, ...given) as never;

/** Tells the console what has happened in an editor. */
export function tellConsole(set: JQuery | Element, name: EditorName, event: 'onChange' | 'onSaveSuccess' | 'onTight'): void {
  const [element] = $(set as HTMLElement).get();
  if (element) editorOptions(element, name)[event]?.call(element);
}
