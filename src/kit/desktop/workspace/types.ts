// What the pages that work in tabs have in common, and what each of them says about itself.
import type { ClientInfo } from '../../../data/user';
import type { FailedRequest } from '../../../platform/requests';

/** What differs between the pages. */
export interface WorkspaceProfile {
  /** The cookie that keeps the chosen theme. */
  themeCookie: string;
  /** How the label names the user. */
  userLabel(info: ClientInfo): string;
  /** Whether what a tab shows holds something that nobody has saved. */
  holdsUnsaved(panel: HTMLElement): boolean;
  /** Shows a message; the tab that it is about closes when the user has read it. */
  tell(message: string): Promise<void> | void;
  /** Where the window goes when the session has ended at the user's wish. */
  afterLogoff(): void;
  /** Whoever leaves the desk must know that the session goes on. */
  logoffFailed(request: FailedRequest): void;
}

export interface TabEntry {
  /** By this the tab is found again; one without it never is. */
  id?: string;
  title: string;
  tip?: string;
  iconCls?: string;
  /** The page that it shows in a frame. */
  address?: string;
  /** What it shows in the place of a page. */
  element?: Element | JQuery;
  /** What else is remembered of the tab, as data of its panel. */
  marks?: Record<string, unknown>;
  /** Runs before the tab is taken out of the page. */
  onDestroy?(panel: JQuery): void;
}
