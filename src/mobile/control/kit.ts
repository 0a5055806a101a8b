// What the controls need of the page kit. The bundle brings it, so that they know no kit of their own.

export interface Kit {
  activePage(): HTMLElement | undefined;
  /** The active page and those from which it was opened. */
  wayHere(): HTMLElement[];
  /** To an element, "#id" or an address. */
  changePage(to: string | HTMLElement, change?: { transition?: string; isReverse?: boolean; role?: string }): void;
  /** To an address that takes the place of the whole document; whoever would lose something there is asked before. */
  openDocument(address: string): void;
  closeDialog(): void;
  /** Makes widgets of the element and all within it; those that are widgets already are refreshed. */
  enhance(root: HTMLElement): void;
  /** Brings a widget in line with what its element holds now. */
  refresh(element: HTMLElement): void;
  enable(element: HTMLElement): void;
  disable(element: HTMLElement): void;
  openPopup(popup: HTMLElement, options?: { near?: Element; width?: number; isStrict?: boolean }): void;
  closePopup(popup: HTMLElement): void;
  /** Answers what ends this waiting. */
  showLoading(loading?: { text?: string; isTextVisible?: boolean; isBlocking?: boolean; spares?: HTMLElement }): () => void;
}

let current: Kit | undefined;

export const setKit = (kit: Kit): void => {
  current = kit;
};

export function kit(): Kit {
  if (!current) throw new Error('No page kit has been set: the bundle brings it before any control starts');
  return current;
}
