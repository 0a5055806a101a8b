// The browser's record store, for what its other storage cannot hold: keys, database files, and changes that must not get lost.

/** Each database has its stores from the beginning: a page that is still open elsewhere would keep a newer version of one from opening. */
const DATABASES = { phone: ['keys', 'databases'], offline: ['changes'] } as const;
type Name = keyof typeof DATABASES;

export interface RecordStore<T> {
  get(key: string): Promise<T | undefined>;
  put(key: string, value: T): Promise<void>;
  /** Keeps the value unless another page was faster; answers the one that is kept. */
  keepFirst(key: string, value: T): Promise<T>;
  /** Puts in the place of the value what `work` makes of it. It stands on the disk when this is done, whatever happens to the browser then. */
  change(key: string, work: (value: T | undefined) => T): Promise<T>;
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

const opening: Partial<Record<Name, Promise<IDBDatabase>>> = {};

async function open(name: Name): Promise<IDBDatabase> {
  const request = indexedDB.open(name, 1);
  request.onupgradeneeded = () => {
    for (const store of DATABASES[name]) request.result.createObjectStore(store);
  };
  const database = await settled(request);
  database.onclose = () => delete opening[name];
  return database;
}

export async function openStore<T>(name: (typeof DATABASES)[Name][number]): Promise<RecordStore<T>> {
  const home = name === 'changes' ? 'offline' : 'phone';
  opening[home] ??= open(home).catch((fault) => {
    delete opening[home]; // the next one may have more luck
    throw fault;
  });
  const database = await opening[home];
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
    async change(key, step) {
      const work = database.transaction(name, 'readwrite', { durability: 'strict' });
      const store = work.objectStore(name);
      const value = step(await settled(store.get(key)));
      store.put(value, key);
      await finished(work);
      return value;
    },
  };
}
