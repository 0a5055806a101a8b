// Two people who edit the same: what one has saved never goes without a word when the other saves.
import { mayOverwrite } from './unsaved';
import { ownWords } from './words';

const written = (value: unknown): unknown => {
  if (Array.isArray(value)) return value.map(written);
  if (!value || typeof value !== 'object') return `${value}`;
  const members = Object.entries(value).filter(([, one]) => (one ?? '') !== '');
  return members.sort(([one], [other]) => (one < other ? -1 : 1)).map(([name, one]) => [name, written(one)]);
};

/** The same for the same record, whatever becomes of the order of its members, and of empty ones, where it is kept. */
export const versionOf = (record: object): string => JSON.stringify(written(record));

/** What the server may have of a document without anybody else's doing. */
export class Versions {
  private own: string[] = [];

  /** This one came from the server, or has been stored there. */
  is(version: string): void {
    this.own = [version];
  }

  /** This one goes out. Its answer may get lost, and then nobody knows which of them is there. */
  sends(version: string): void {
    this.own.push(version);
  }

  /** Whether this is what the server has, as far as anybody here knows. */
  isStored(version: string): boolean {
    return this.own.every((one) => one === version);
  }

  /** Whether nothing of somebody else is lost when `next` takes the place of what the server has `now`. */
  allow(now: string, next: string): boolean {
    return now === next || this.own.includes(now);
  }
}

export const mayReplace = (): Promise<boolean> =>
  mayOverwrite(ownWords('This has been saved elsewhere since you opened it. Overwrite that version with yours?'));
