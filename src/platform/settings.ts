// The client settings that settings.js puts on every page, and the server addresses formed from them.

export interface ClientSettings {
  /** Server base address: scheme, host and the site's folder, without a closing "/". */
  webSiteUrl: string;
  /** Database and solution that a log-on takes without asking; empty = the user chooses. */
  defaultDatabase: string;
  defaultSolution: string;
  /** Whether the main page translates its workflow tabs when it starts. */
  isFlow: boolean;
  /** The app's own version; empty = no version check. */
  currentVersion: string;
  /** The map vendor and the key that it gave this installation; empty = no maps. */
  MAP_TYPE: '' | 'google' | 'baidu' | 'qq' | 'amap';
  MAP_KEY: string;
}

const page = globalThis as unknown as Partial<ClientSettings>;

/** Read at each call, since a page may set them after this script has loaded. */
export function setting<K extends keyof ClientSettings>(name: K): ClientSettings[K] | undefined {
  return page[name];
}

export const baseAddress = (): string => setting('webSiteUrl') ?? '';

/** The address of one of the server's handlers, such as "JqDataHandle.ashx". */
export const handlerAddress = (file: string): string => `${baseAddress()}/handler/${file}`;

/** A page that the server itself delivers has relative endpoints; only packaged pages load the client settings. */
export const isPackagedPage = (): boolean => typeof page.webSiteUrl === 'string';

/**
 * Resolves a relative server address ("../main", "../file?q=...", "../Files/...", "../ReportViewerTemplate.aspx"):
 * a packaged page has no such neighbours, so there it goes to the server base address.
 */
export function serverAddress(path: string): string {
  return isPackagedPage() && path.startsWith('../') ? `${baseAddress()}/${path.slice(3)}` : path;
}
