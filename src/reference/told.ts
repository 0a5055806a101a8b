/** What page authors may say of a control, and what their scripts may call on it. */
export interface Told<Options, Operations = object> {
  options: Options;
  operations: Operations;
}

/** Does not compile while the list lacks one of the names. */
export type Each<Names extends keyof List, List> = Pick<List, Names>;
