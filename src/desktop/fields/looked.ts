// A field whose value stands for rows of another source: it stores codes and shows texts.
import $ from 'jquery';
import { withHeld } from '../../data/fields/list';
import { type FilledField, TypedCode } from '../../data/fields/typedCode';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { asText } from '../../data/values';
import { contextOf, guard } from '../../kit/control/registry';
import { type ControlName, call, start } from '../../kit/desktop/control';
import type { TextOptions } from '../../kit/desktop/fields/frame';
import { inRowOf } from '../../kit/desktop/grid/current';
import { tellChange, typingIn } from '../../kit/typing';
import { findTextFor, type LookupOptions, valuesOf } from '../lookups';
import { common, type Group, groupOf, handedOn, isByUser, makeGroup, markUser } from './group';

export interface LookedOptions extends Omit<TextOptions, 'icons' | 'onChange'>, LookupOptions {
  /** Lets users type a code, too. Without it they can only choose in the dialog. */
  editable?: boolean;
  /** The heading of the dialog. */
  panelTitle?: string;
  /** How wide the dialog is, in pixels. */
  panelWidth?: number;
  /** How high the dialog is, in pixels. */
  panelHeight?: number;
  /** The user has changed the value. `found` is the row that it stands for, with `multiple` a list of rows. Nothing when the field was emptied; with `multiple` and `items` an empty list. */
  onSelect?(this: JQuery, found?: Row | Row[] | null): void;
}

type Found = Row | Row[] | null | undefined;

/** Only the newest value's rows count, and whoever saves waits for what the user has entered. */
const newest = new WeakMap<Element, object>();
const waiting = new WeakMap<Element, Promise<void>>();

export interface Kind<O extends LookedOptions> {
  type: ControlName;
  /** The class of the group behind the element. */
  group: string;
  openDialog(source: HTMLElement, options: O): void;
  /** The other fields that a row fills. */
  filled?(source: HTMLElement): FilledField[];
  /** What else a change of the user's brings about; the fields that he has `entered` himself meanwhile stay. */
  changed?(source: HTMLElement, found: Found, entered: readonly string[]): void;
}

/** Codes that the user has typed, until their rows have come, and the value before the first of them. */
const typedCodes = new WeakMap<Element, TypedCode>();
const before = new WeakMap<Element, string>();
/** Those among them that no row has: they stand there until their user has put that right. */
const unknown = new WeakSet<TypedCode>();

/** Servers that compare without regard to case find the row all the same. */
const isSameCode = (one: unknown, other: string): boolean => asText(one).trim().toLowerCase() === other.trim().toLowerCase();

/** For the row that is being taken, when it has come late: the fields in which the user has entered something of his own since. */
let entered: readonly string[] = [];

function comeLate(code: TypedCode, take: () => void): void {
  entered = code.entered();
  try {
    take();
  } finally {
    entered = [];
  }
}

export function lookedMethods<O extends LookedOptions>({ type, group, openDialog, filled, changed }: Kind<O>) {
  const optionsFor = (source: Element): O => ($(source).data(type) as { options: O } | undefined)?.options ?? ({} as O);
  const run = (source: Element, operation: string, given?: unknown): void =>
    void ($.fn as unknown as Record<string, (this: JQuery, ...all: unknown[]) => void>)[type].call(
      $(source as HTMLElement),
      operation,
      given,
    );

  /** The texts of the rows, and of what has none the value itself. */
  function textsOf(source: Element, value: string, found: Found): string {
    const options = optionsFor(source);
    const { textField = '', valueField = '', separator = ',', multiple } = options;
    const rows = [found ?? []].flat();
    if (!multiple) return rows.length ? asText(rows[0][textField]) : value;
    const textFor = (one: string): string => asText(rows.find((row) => asText(row[valueField]) === one)?.[textField] ?? one);
    return valuesOf(value, options).map(textFor).join(separator);
  }

  /** The rows of an entry, or nothing when one is missing. A list keeps its order, and what has been chosen there without a row any more. */
  function rowsOf(source: HTMLElement, value: string, found: Found): Found {
    const options = optionsFor(source);
    const { valueField = '', textField, multiple } = options;
    if (!multiple) return found;
    const [entries, kept] = [value, before.get(source)].map((values) => valuesOf(values, options));
    const all = withHeld([found ?? []].flat(), kept, { valueField, textField });
    const rows = entries.flatMap((one): Row[] => all.filter((row) => isSameCode(row[valueField], one)).slice(0, 1));
    return rows.length === entries.length ? rows : undefined;
  }

  function faultOf(source: HTMLElement): string {
    const code = typedCodes.get(source);
    if (!code || !unknown.has(code)) return code?.fault() ?? '';
    code.told(); // somebody may add the row meanwhile
    return `${text('notTaken')}${groupOf(source)?.value.value}`;
  }

  function follow(source: HTMLElement, value: string): void {
    const own = groupOf(source);
    if (!own) return;
    const isOpen = typedCodes.has(source);
    // Who goes back to the former code finds all as it was: nothing has come of the other one.
    const byUser = isByUser(source) && !(isOpen && value === before.get(source));
    markUser(source, byUser);
    if (!isOpen) before.set(source, own.value.value);
    newest.set(source, {});
    typedCodes.delete(source);
    own.value.value = value;
    own.display.value = value;
    if (value === '') {
      run(source, 'setRow');
      run(source, 'showValue');
      return;
    }
    markUser(source, false); // another value may come before the answer
    run(source, 'showValue'); // the text of the former value says nothing of this one
    if (byUser) typedCodes.set(source, new TypedCode(filled?.(source) ?? []));
    lookUp(source, own);
  }

  function lookUp(source: HTMLElement, own: Group): void {
    const asked = {};
    const code = typedCodes.get(source);
    newest.set(source, asked);
    const take = (found: Found): void => {
      const rows = code && found !== undefined && rowsOf(source, own.value.value, found);
      if (code && rows) {
        markUser(source);
        inRowOf(source, () => comeLate(code, () => run(source, 'setRow', rows)));
      } else own.display.value = textsOf(source, own.value.value, found);
      if (code && !rows) code.failed(); // what belongs to the code before it stays, and nobody may save that with this one
      if (code && found !== undefined && !rows) unknown.add(code);
      if (!typingIn(own.shown.parent())) run(source, 'showValue');
    };
    const answer = new Promise<void>((done) => {
      findTextFor(source, own.value.value, optionsFor(source), (found) => {
        if (newest.get(source) === asked && source.isConnected) take(found);
        done();
      });
    });
    if (!code) return;
    waiting.set(source, answer);
    void answer.then(() => waiting.get(source) === answer && waiting.delete(source));
  }

  return {
    ...common<O>(type, (source, options) => {
      const { shown } = makeGroup(source, group);
      const width = options.width ?? (source.style.width || undefined);
      const handler = (): void => void (optionsFor(source).readonly || openDialog(source, optionsFor(source)));
      const onChange = (typed: string): void => {
        markUser(source);
        run(source, 'setValue', typed);
      };
      const icons = [{ iconCls: 'icon-search', text: text('select'), handler }];
      const stored = (): string => groupOf(source)?.value.value ?? '';
      start('textbox', shown, {
        editable: false,
        ...options,
        width,
        icons,
        onChange,
        stored,
        fault: () => faultOf(source),
      });
      call('textbox', shown, 'textbox').on('focus blur', () => run(source, 'showValue'));
    }),

    ...handedOn(type, 'textbox'),

    /** @internal Whoever may type a code sees the code while the field has the keyboard; otherwise its text is shown. */
    showValue(set: JQuery): void {
      for (const source of set.get()) {
        const own = groupOf(source);
        if (!own) continue;
        const isEntered = !!optionsFor(source).editable && call('textbox', own.shown, 'textbox').is(':focus');
        const { value } = isEntered ? own.value : own.display;
        if (value !== call('textbox', own.shown, 'getText')) call('textbox', own.shown, 'setValue', value);
      }
    },

    setValue(set: JQuery, value?: unknown): void {
      for (const source of set.get()) {
        // An answer on its way to the user's own entry is not meant for the same value in another row.
        const isOther = asText(value) !== groupOf(source)?.value.value || (!isByUser(source) && typedCodes.has(source));
        if (isOther) follow(source, asText(value));
        else {
          markUser(source, false);
          run(source, 'showValue');
        }
      }
    },

    /** Takes the value and its text from a row that is there already. */
    setRow(set: JQuery, found?: Found): void {
      for (const source of set.get()) {
        const own = groupOf(source);
        if (!own) continue;
        const { valueField = '', separator = ',' } = optionsFor(source);
        const rows = [found ?? []].flat();
        newest.set(source, {});
        typedCodes.delete(source);
        own.value.value = rows.map((row) => asText(row[valueField])).join(separator);
        own.display.value = rows.length ? textsOf(source, own.value.value, found) : '';
        if (!isByUser(source)) continue;
        const kept = entered;
        const { onSelect, multiple, remoteName } = optionsFor(source);
        const told = found ?? (multiple && !remoteName ? [] : found);
        guard(`${type} onSelect`, source, () => onSelect?.call(contextOf(source), told), undefined);
        markUser(source, false);
        changed?.(source, found, kept);
      }
    },

    /** @internal Ends when the code that the user has entered is known. One that could not be looked up is tried once more. */
    pending(set: JQuery): Promise<void> | undefined {
      const [source] = set.get();
      const own = groupOf(source);
      if (!own) return undefined;
      tellChange(own.shown.parent());
      if (!waiting.has(source) && typedCodes.get(source)?.mustBeAsked()) inRowOf(source, () => lookUp(source, own));
      return waiting.get(source);
    },
  };
}
