// How these pages store a day: one pair for the whole page, the date box's own, which a page may replace.
import { formatDate, readDate } from '../../../data/formats/dates';
import { controlNamed } from '../control';

/** The defaults of the date box. The reader takes every stored form. */
export const storedDates = {
  formatter: (date: Date): string => formatDate(date, 'yyyy-MM-dd'),
  parser: (text: string): Date | undefined => readDate(text),
};

const inForce = (): typeof storedDates => ({ ...storedDates, ...(controlNamed('datebox')?.defaults as typeof storedDates | undefined) });

export const writeStored = (date: Date): string => inForce().formatter(date);
export const readStored = (text: string): Date | undefined => inForce().parser(text);
