// How editors are made: a plug-in on an element that marks it, keeps its options and starts, and then answers operations by their names.
import $ from 'jquery';
import { makePlugin, type Operation } from '../../kit/control/plugin';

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

interface Operations<Options> {
  /** Shows the editor on its new, empty element; the options are the editor's own copy. */
  initialize(set: JQuery, options: Options): void;
  [name: string]: Operation;
}

const installed = $.fn as unknown as Record<string, ReturnType<typeof makePlugin> | undefined>;

export const editorMarker = (name: string): string => `tarn-${name}`;

/** The options of an editor; an empty record where there is none. */
export const editorOptions = <Options extends object = EditorOptions>(set: JQuery | Element, name: string): Options =>
  (($(set as HTMLElement).data(name) as { options: Options } | undefined)?.options ?? {}) as Options;

/** Makes an editor. Each has the operation `options`; one that it lacks does nothing. */
export function defineEditor<Options extends object = EditorOptions>(name: string, operations: Operations<Options>): void {
  const methods = { options: (set: JQuery) => editorOptions(set, name), ...operations };
  installed[name] = makePlugin({ methods }, (set, given) => {
    for (const element of set.addClass(editorMarker(name)).get()) {
      const options = { ...(given as Options) };
      $(element).data(name, { options });
      methods.initialize($(element), options);
    }
    return set;
  });
}

/** Runs an operation of an editor, or starts one with a record of options. */
export const editor = (name: string, set: JQuery | Element, call: string | object, given?: unknown): unknown =>
  installed[name]?.call($(set as HTMLElement), call, given);

/** Tells the console what has happened in an editor. */
export function tellConsole(set: JQuery | Element, name: string, event: 'onChange' | 'onSaveSuccess' | 'onTight'): void {
  const [element] = $(set as HTMLElement).get();
  if (element) editorOptions(element, name)[event]?.call(element);
}
