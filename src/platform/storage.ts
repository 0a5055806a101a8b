// The web view's storage. A frame of another site may not touch it at all: then nothing is there, and nothing is kept.

export interface Store {
  get(key: string): string;
  set(key: string, value: string): void;
  remove(key: string): void;
  /** The keys of all that is there. */
  names(): string[];
}

const store = (area: () => Storage): Store => {
  const attempt = <T>(work: (storage: Storage) => T, otherwise: T): T => {
    try {
      return work(area());
    } catch {
      return otherwise;
    }
  };
  return {
    get: (key) => attempt((storage) => storage.getItem(key) ?? '', ''),
    set: (key, value) => attempt((storage) => storage.setItem(key, value), undefined),
    remove: (key) => attempt((storage) => storage.removeItem(key), undefined),
    names: () => attempt((storage) => Object.keys(storage), []),
  };
};

/** Lives as long as the app is installed: language, device, user choices. */
export const local = store(() => window.localStorage);

/** Lives as long as the web view: client information, page parameters. */
export const session = store(() => window.sessionStorage);

/** A stored record, or nothing when it is missing or unreadable. */
export function readRecord<T extends object>(from: Store, key: string): T | undefined {
  try {
    const value: unknown = JSON.parse(from.get(key) || 'null');
    return value && typeof value === 'object' ? (value as T) : undefined;
  } catch {
    return undefined;
  }
}

const DAY = 24 * 60 * 60 * 1000;

export const cookies = {
  get(name: string): string {
    const found = document.cookie.split('; ').find((part) => part.startsWith(`${encodeURIComponent(name)}=`));
    return found ? decodeURIComponent(found.slice(found.indexOf('=') + 1)) : '';
  },
  set(name: string, value: string, days: number): void {
    const expires = new Date(Date.now() + days * DAY).toUTCString();
    // biome-ignore lint/suspicious/noDocumentCookie: the cookie store is missing in older web views
    document.cookie = `${encodeURIComponent(name)}=${encodeURIComponent(value)}; expires=${expires}; path=/; SameSite=Lax`;
  },
  remove(name: string): void {
    cookies.set(name, '', -1);
  },
};
