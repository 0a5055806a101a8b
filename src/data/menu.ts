// The entries of menus, whichever menu shows them.

/** One row of a menu as the server sends it; any member may be missing or null. */
export interface MenuRow {
  MENUID?: string | null;
  CAPTION?: string | null;
  /** A page's name, or an address that begins with "http:", "https:" or "app:". */
  FORM?: string | null;
  /** The page's folder. */
  PACKAGE?: string | null;
  /** Pairs of a name and a value. */
  ITEMPARAM?: string | null;
}

export const pageAddress = ({ PACKAGE, FORM }: MenuRow): string => `${PACKAGE ?? ''}/${FORM ?? ''}.html`;

/** Whether an entry holds an address in the place of a page's name. */
export const hasOwnAddress = ({ FORM }: MenuRow): boolean => /^(https?|app):/.test(FORM ?? '');

export const ownAddress = ({ FORM }: MenuRow): string => `${FORM}`.replace(/\/\/\//g, '/');
