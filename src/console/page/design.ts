// The handlers that the console's markup and its other scripts call by name. Each file here adds its own.

/** `declare module './design' { interface Design { openDialog: typeof openDialog } }` */
// biome-ignore lint/suspicious/noEmptyInterface: the files beside it fill it
export interface Design {}

/** Always called by name: a later script may put others in their place. */
export const design = {} as Design;

export const install = (handlers: object): void => void Object.assign(design, handlers);

Object.assign(globalThis, { design });
