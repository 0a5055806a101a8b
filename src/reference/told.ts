/** What page authors may say of a control, and what their scripts may call on it. */
export interface Told<Options, Operations = object> {
  options: Options;
  operations: Operations;
}
