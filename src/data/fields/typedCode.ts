// A typed code whose row fills other fields of the record. While that row can't be read, or when there is none, these hold what belongs to the
// code before it: nobody may save that by mistake.
import { text } from '../texts';

/** One of the fields that the row fills. */
export interface FilledField {
  field: string;
  caption: string;
  /** Whether it still is as it was when the code was typed: what the user has entered since stays. */
  isOpen(): boolean;
  /** Whether nothing stands there, which then belongs to no other code. */
  isBlank?(): boolean;
}

export class TypedCode {
  private hasFailed = false;
  private isRetried = false;
  private isUnknown = false;

  constructor(private readonly filled: readonly FilledField[]) {}

  /** Whoever ends the edit asks: whether the code has to be looked up first. One that has failed is tried once more, until the user is told. */
  mustBeAsked(): boolean {
    if (this.isRetried) return false;
    this.isRetried = this.hasFailed;
    return true;
  }

  /** The look-up got no answer. */
  failed(): this {
    this.hasFailed = true;
    return this;
  }

  /** There is no such row. Its user may mean that, and enters himself what belongs to the code. */
  unknown(): this {
    this.isUnknown = true;
    return this.failed();
  }

  /** The fields that the row no longer fills. */
  entered(): string[] {
    return this.filled.filter(({ isOpen }) => !isOpen()).map(({ field }) => field);
  }

  /** Its user has been told what is wrong: when he ends the edit again, it is looked up again. */
  told(): void {
    this.isRetried = false;
  }

  /** Tells the user what he has to enter himself; "" when nothing is left. */
  fault(): string {
    const isLeft = ({ isOpen, isBlank }: FilledField): boolean => isOpen() && !(this.isUnknown && isBlank?.());
    const open = this.hasFailed ? this.filled.filter(isLeft) : [];
    if (open.length) this.told();
    return open.length ? text('notLookedUp').replace('{0}', () => open.map(({ caption }) => caption).join(', ')) : '';
  }
}
