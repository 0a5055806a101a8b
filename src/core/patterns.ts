// The `Format` of dates and texts, which page scripts call.
import { formatDate } from '../data/formats/dates';
import { fillText } from '../data/formats/texts';

const add = (prototype: object, value: unknown): unknown =>
  Object.defineProperty(prototype, 'Format', { value, writable: true, configurable: true });
add(Date.prototype, function (this: Date, pattern: string, picker?: boolean) {
  return formatDate(this, pattern, picker);
});
add(String.prototype, function (this: string, ...values: unknown[]) {
  return fillText(`${this}`, ...values);
});

declare global {
  interface Date {
    /** The date by a pattern such as "yyyy/MM/dd hh:mm"; in picker mode "mm" is the month and "ii" the minutes. */
    Format(pattern: string, picker?: boolean): string;
  }
  interface String {
    /** The text with its placeholders filled from a record, or from the values in their order. */
    Format(...values: unknown[]): string;
  }
}
