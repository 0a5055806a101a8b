// The browser's record store, for what its other storage cannot hold: keys and database files.

const NAME = 'phone';
const STORES = ['keys', 'databases'] as const;

export interface RecordStore<T> {
  get(key: string): Promise<T | undefined>;
  put(key: string, value: T): Promise<void>;
  /** Keeps the value unless another page was faster; answers the one that is kept. */
  keepFirst(key: string, value: T): Promise<T>;
}

const settled = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((done, fail) => {
    request.onsuccess = () => done(request.result);
    request.onerror = () => fail(request.error);
  });

const finished = (work: IDBTransaction): Promise<void> =>
  new Promise((done, fail) => {
    work.oncomplete = () => done();
    work.onabort = () => fail(work.error);
  });

let opening: Promise<IDBDatabase> | undefined;

function open(): Promise<IDBDatabase> {
  const request = indexedDB.open(NAME, 1);
  request.onupgradeneeded = () => {
    for (const store of STORES) request.result.createObjectStore(store);
  };
  return settled(request);
}

export async function openStore<T>(name: (typeof STORES)[number]): Promise<RecordStore<T>> {
  opening ??= open();
  const database = await opening;
  return {
    get: (key) => settled(database.transaction(name).objectStore(name).get(key)),
    async put(key, value) {
      const work = database.transaction(name, 'readwrite');
      work.objectStore(name).put(value, key);
      await finished(work);
    },
    async keepFirst(key, value) {
      const work = database.transaction(name, 'readwrite');
      const store = work.objectStore(name);
      const kept: T | undefined = await settled(store.get(key));
      if (kept === undefined) store.put(value, key);
      await finished(work);
      return kept ?? value;
    },
  };
}
