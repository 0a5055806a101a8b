// What a field was last filled with, and how it then read. The one place that knows whether a field has changed, for forms and rows in edit.
import { asText } from '../values';

/** Reads, writes and locks one field, whichever control it carries. */
export interface FieldPort {
  read(): unknown;
  write(value: unknown): void;
  /** `forGood`: the row's status locks the field, and not only the field's own option. */
  lock(locked: boolean, forGood?: boolean): void;
  /**
   * Ends when the field has what it still waits for; nothing when its value is there. Forms and grids of the core don't save
   * when it ends with false: something has not come, and the user has read why.
   */
  pending?(): Promise<void> | undefined;
  /**
   * Only for fields that show something for an empty value (a year list, a slider, a switch): whether what they show was entered or set.
   * False after an empty value was written.
   */
  entered?(): boolean;
  /** Only for fields whose text says something even when nobody has entered anything, such as a blank drawing: whether there is nothing in it. */
  blank?(): boolean;
  /** What is wrong with the user's own entry, whatever checks the page asks for; "" when nothing is. */
  fault?(): string;
}

interface Filling {
  /** The row's own value; undefined when the row lacks the field. */
  value: unknown;
  read: unknown;
  entered: boolean;
}

const fillings = new WeakMap<object, Filling>();

const isEntered = (port: Pick<FieldPort, 'entered'>): boolean => !!port.entered?.();

/** Shows a row's value in a field. `field` stands for the field in later questions: its element. */
export function fill(field: object, port: FieldPort, value: unknown): void {
  port.write(value ?? '');
  noteFilled(field, port, value);
}

/** For a field that shows the row's value already. */
export const noteFilled = (field: object, port: Pick<FieldPort, 'read' | 'entered'>, value: unknown): void =>
  void fillings.set(field, { value, read: port.read(), entered: isEntered(port) });

/** The row's value that the field was last filled with. */
export const filledWith = (field: object): unknown => fillings.get(field)?.value;

/** The row has another value by now, but the field keeps what the user has entered: that is a change of the new one. */
export function noteChanged(field: object, value: unknown): void {
  const filling = fillings.get(field);
  if (filling && asText(filling.value) !== asText(value)) fillings.set(field, { value, read: value, entered: filling.entered });
}

/** Whether the field reads otherwise than when it was filled, whoever has written it since. One that was never filled counts as changed. */
export function hasChanged(field: object, port: Pick<FieldPort, 'read' | 'entered'>): boolean {
  const filling = fillings.get(field);
  if (!filling) return true;
  const now = asText(port.read());
  if (now !== asText(filling.read) && now !== asText(filling.value)) return true;
  return isEntered(port) && !filling.entered;
}

/** What belongs into a stored row: a changed field as it reads, any other the very value that it was filled with. */
export const valueToSave = (field: object, port: Pick<FieldPort, 'read' | 'entered'>): unknown =>
  hasChanged(field, port) ? port.read() : fillings.get(field)?.value;

/** Answers, whenever it is asked, whether the field still reads as it does now: late answers leave alone what was entered meanwhile. */
export function watch(port: Pick<FieldPort, 'read' | 'entered'>): () => boolean {
  const [read, entered] = [asText(port.read()), isEntered(port)];
  return () => asText(port.read()) === read && isEntered(port) === entered;
}
