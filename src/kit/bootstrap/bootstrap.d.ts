// The page kit's plug-ins, as this system calls them.
export {};

/**
 * `string & {}` keeps the listed names as editor suggestions, while pairs such as `auto left`, the
 * default of `toggleMenu`, still pass.
 */
type Placement = 'top' | 'bottom' | 'left' | 'right' | 'auto' | (string & {});

interface PopoverOptions {
  container?: string | Element | false;
  content?: string | Element | JQuery | ((this: Element) => string | Element | JQuery);
  title?: string | ((this: Element) => string);
  html?: boolean;
  placement?: Placement | ((this: unknown, tip: Element, element: Element) => Placement);
  trigger?: string;
  selector?: string;
  template?: string;
  animation?: boolean;
  delay?: number | { show: number; hide: number };
  viewport?: string | object;
  sanitize?: boolean;
}

/**
 * Merges into jQuery's own interface, which works only because `export {}` makes this file a
 * module.
 */
declare global {
  interface JQuery {
    /**
     * An options object also opens the dialog unless `show` is false; `alert` relies on this,
     * passing only `backdrop` and `keyboard`.
     */
    modal(call?: 'show' | 'hide' | 'toggle' | 'handleUpdate' | { backdrop?: boolean | 'static'; keyboard?: boolean; show?: boolean }): this;
    popover(call?: 'show' | 'hide' | 'toggle' | 'destroy' | PopoverOptions): this;
    tooltip(call?: 'show' | 'hide' | 'toggle' | 'destroy' | PopoverOptions): this;
    button(call?: string): this;
    collapse(call?: 'show' | 'hide' | 'toggle' | { toggle?: boolean; parent?: string }): this;
    dropdown(call?: 'toggle'): this;
    tab(call?: 'show'): this;
    /** Ends a fade by itself, should the browser not tell of its end in that time. */
    emulateTransitionEnd(milliseconds: number): this;
    /**
     * A number goes to that slide, counted from 0; `interval: false` turns automatic cycling off.
     */
    carousel(
      call?: number | 'cycle' | 'pause' | 'prev' | 'next' | { interval?: number | false; pause?: string | null; wrap?: boolean },
    ): this;
  }
}
