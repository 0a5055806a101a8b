/** What page authors may say of a control, and what their scripts may call on it. */
export interface Told<Options, Operations = object, Like extends string = never> {
  options: Options;
  operations: Operations;
  /** Another control whose options and operations it has, too: these are told there. */
  like?: Like;
}

/** Does not compile while the list lacks one of the names. */
export type Each<Names extends keyof List, List> = Pick<List, Names>;
