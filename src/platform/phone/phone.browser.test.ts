/*
 * Exercises the phone's services twice over: without a bridge, where they fall back on the
 * browser, and on a bridge whose plug-ins are faked. fakePhone answers plug-in calls from a table,
 * notes them under 'Plugin.method' and lets a test raise plug-in events with tell(). The tests
 * thus check what a service answers as well as what reached the plug-in.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { openDatabase } from '../../lazy/database';
import type { Bridge } from './bridge';
import type { Phone, PushNotification } from './contract';
import { createCredentials } from './credentials';
import { createDatabases } from './database';
import { createPhone } from './port';

beforeEach(() => {
  // Secrets in storage and spies on the window would otherwise reach into the next test. Database
  // files are not cleared here.
  localStorage.clear();
  vi.restoreAllMocks();
});

/**
 * A port begins to load as soon as it is made. This waits for its ready listeners, which run after
 * loading has ended or its time is up.
 */
const ready = (phone: Phone): Promise<void> => new Promise((done) => phone.lifecycle.ready(done));

test('a browser keeps the password encrypted, for the next page too, and forgets it at once', async () => {
  const first = createCredentials();
  await first.load();
  expect(first.password).toBe('');
  await first.set('password', 'Päss "1" 密碼');
  expect(first.password).toBe('Päss "1" 密碼');
  // Looks through the whole storage for either part of the password, so it does not depend on the
  // key under which the entry is kept.
  expect(JSON.stringify(localStorage)).not.toMatch(/Päss|密碼/);
  const second = createCredentials();
  // Asked without a load() before it, so get() has to find the kept value by itself.
  expect(await second.get('password')).toBe('Päss "1" 密碼');
  // The order matters: remove() comes while set() is still under way. The slower set() must not
  // bring the password back, neither in this object nor for the next one.
  const late = second.set('password', 'new');
  second.remove('password');
  expect(second.password).toBe('');
  // Waits until the overtaken set() has ended; checked earlier, the storage might be empty merely
  // because nothing was written yet.
  await late;
  expect(await createCredentials().get('password')).toBe('');
});

test('a browser runs SQL with bound values, all of a transaction or nothing, and keeps the file', async () => {
  // The time in the name gives each run a new file, so CREATE TABLE does not meet a table from an
  // earlier run.
  const name = `test${Date.now()}.db`;
  const database = await openDatabase(name);
  await database.run({ sql: 'CREATE TABLE T (ID, NAME)' }, { sql: 'INSERT INTO T VALUES (?, ?)', values: [1, "O'Neil; DROP TABLE T"] });
  // The first statement would empty the table and the second fails. That the row is still found
  // below shows that the DELETE was taken back.
  const broken = database.run({ sql: 'DELETE FROM T' }, { sql: 'INSERT INTO NOWHERE VALUES (1)' });
  await expect(broken).rejects.toThrow('NOWHERE');
  const rows = [{ ID: 1, NAME: "O'Neil; DROP TABLE T" }];
  expect(await database.query('SELECT * FROM T WHERE ID = ?', [1])).toEqual(rows);
  expect(await (await openDatabase(name)).query('SELECT * FROM T')).toEqual(rows);
});

test('a browser has an address book, too: people whom the user picks, or a few of its own', async () => {
  const { contacts } = createPhone();
  // Nothing is assigned to navigator.contacts yet, so the people come from the lazily loaded list.
  expect(await contacts.all()).toContainEqual({
    displayName: 'Ada Marsh',
    name: { formatted: 'Ada Marsh' },
    phoneNumbers: [{ value: '+44 20 7946 0018' }],
  });
  // The second person has neither name nor number, and must come out as '' with an empty list
  // instead of failing.
  Object.assign(navigator, { contacts: { select: async () => [{ name: ['Mei'], tel: ['1', '2'] }, {}] } });
  expect((await contacts.all()).map(({ displayName, phoneNumbers }) => [displayName, phoneNumbers?.length])).toEqual([
    ['Mei', 2],
    ['', 0],
  ]);
  // Restoring mocks does not undo a property assigned by hand, so it is taken off the navigator
  // here.
  Reflect.deleteProperty(navigator, 'contacts');
});

/** A phone whose plug-ins answer as given; every call is noted. */
function fakePhone(platform: string, answers: Record<string, Record<string, unknown>>) {
  const calls: unknown[][] = [];
  const events = new Map<string, (event?: unknown) => void>();
  const plugin = (name: string, methods: Record<string, unknown>) =>
    new Proxy(methods, {
      get: (_, method: string) => {
        // Listeners are not noted as calls, and there is one place per event: a later listener
        // replaces an earlier one. The life cycle and the push service both listen for App.pause,
        // so tell('App.pause') would reach just the one added last.
        if (method === 'addListener') return (event: string, run: () => void) => events.set(`${name}.${event}`, run);
        return async (options: unknown) => {
          calls.push([`${name}.${method}`, options]);
          // An Error is thrown, a function is called with the options, anything else is the answer
          // itself. A method that is not in the table is noted too and answers undefined.
          const answer = methods[method];
          if (answer instanceof Error) throw answer;
          return typeof answer === 'function' ? answer(options) : answer;
        };
      },
    });
  const Plugins = Object.fromEntries(Object.entries(answers).map(([name, methods]) => [name, plugin(name, methods)]));
  const bridge: Bridge = { Plugins, getPlatform: () => platform, isNativePlatform: () => true, convertFileSrc: (path) => path };
  const argumentsOf = (name: string) => calls.filter(([call]) => call === name).map(([, options]) => options);
  return { bridge, argumentsOf, tell: (event: string, data?: unknown) => events.get(event)?.(data) };
}

/**
 * Plug-in errors carry a code beside their message; without a message of its own, the code serves
 * as both.
 */
const failed = (code: string, message = code) => Object.assign(new Error(message), { code });

test('on a phone the page starts with its device, network and password known', async () => {
  const { bridge, tell } = fakePhone('android', {
    App: {},
    Device: { getId: { identifier: 'd-1' }, getLanguageTag: { value: 'zh-TW' } },
    Network: { getStatus: { connected: true, connectionType: 'wifi' } },
    SecureStorage: {
      // Answers by the end of the key, so the test does not fix the prefix; other secrets come
      // back as null.
      internalGetItem: ({ prefixedKey }: { prefixedKey: string }) => ({ data: /password$/.test(prefixedKey) ? 'secret' : null }),
    },
  });
  const phone = createPhone(bridge);
  await ready(phone);
  const { device, network, credentials } = phone;
  expect([device.uuid, device.platform, network.type(), credentials.password]).toEqual(['d-1', 'Android', 'wifi', 'secret']);
  const late = vi.fn();
  // Once the port is ready, a listener runs within the call itself, hence the check without
  // waiting.
  phone.lifecycle.ready(late);
  expect(late).toHaveBeenCalled();
  expect(await phone.language.preferred()).toBe('zh-TW');
  // The type still says wifi, but connected is false and decides.
  tell('Network.networkStatusChange', { connected: false, connectionType: 'wifi' });
  expect(network.type()).toBe('none');
  // The fake's getStatus goes on answering wifi. Reading 'wifi' here after 'none' proves that the
  // network is asked again before the resume listeners run.
  const online = new Promise<string>((done) => phone.lifecycle.onResume(() => done(network.type())));
  tell('App.resume');
  expect(await online).toBe('wifi');
  const back = vi.fn();
  const stop = phone.lifecycle.onBackButton(back);
  tell('App.backButton');
  stop();
  // A press after stop() must not count, so the total below stays at one.
  tell('App.backButton');
  expect(back).toHaveBeenCalledTimes(1);
});

test('a question answers the pressed button; closing it is the button named for that', async () => {
  // Take the third row: closing counts as button 2, so OK stands for button 1, reads 'A' and
  // answers 1. In the fourth row the same question is cancelled and answers 2.
  const cases: [pressedOk: boolean, closed: 1 | 2, answer: number, ok: string][] = [
    [true, 1, 2, 'B'],
    [false, 1, 1, 'B'],
    [true, 2, 1, 'A'],
    [false, 2, 2, 'A'],
  ];
  for (const [value, closed, answer, okButtonTitle] of cases) {
    const { bridge, argumentsOf } = fakePhone('ios', { Dialog: { confirm: { value } } });
    expect(await createPhone(bridge).dialogs.confirm('?', ['A', 'B'], closed)).toBe(answer);
    expect(argumentsOf('Dialog.confirm')).toMatchObject([{ okButtonTitle }]);
    const shown = vi.spyOn(window, 'confirm').mockReturnValue(value);
    expect(await createPhone().dialogs.confirm('?', ['A', 'B'], closed)).toBe(answer);
    // The spy outlives a round of the loop and gathers calls, so the last one is the question of
    // this case.
    expect(shown.mock.lastCall?.[0]).toContain(`✓ ${okButtonTitle}`);
  }
});

test('databases of a phone: a failing statement takes back the ones before it; rows come with their columns in order', async () => {
  // Fails for the bound value 2, which puts the fault in the middle of the three inserts below.
  const run = ({ values }: { values: unknown[] }) => {
    if (values[0] === 2) throw new Error('full');
  };
  // The first entry names the columns in their order. The rows after it have their keys turned
  // round or left out, which the database must put right.
  const query = { values: [{ ios_columns: ['ID', 'NAME'] }, { NAME: 'x', ID: 1 }, { ID: 2 }] };
  const { bridge, argumentsOf } = fakePhone('ios', { CapacitorSQLite: { run, query } });
  const databases = createDatabases(bridge);
  const database = await databases.open('PVQApp.db');
  expect(await databases.open('PVQApp.db')).toBe(database);
  const insert = (id: number) => ({ sql: 'INSERT INTO T VALUES (?)', values: [id] });
  // Both are started at once, so the rollback of the failing one must not touch the other's
  // commit.
  await Promise.all([database.run(insert(1)), expect(database.run(insert(1), insert(2), insert(3))).rejects.toThrow('full')]);
  // One insert from the first run and two from the second: 1 + 2 = 3. The third insert of the
  // second run is not reached after the failure.
  expect(argumentsOf('CapacitorSQLite.run')).toHaveLength(3);
  expect(argumentsOf('CapacitorSQLite.commitTransaction')).toHaveLength(1);
  expect(argumentsOf('CapacitorSQLite.rollbackTransaction')).toHaveLength(1);
  const rows = await database.query('SELECT * FROM T');
  // Compared as entries because toEqual on objects ignores the order of keys. A column missing
  // from a row becomes null.
  expect(rows.map((row) => Object.entries(row))).toEqual([
    [
      ['ID', 1],
      ['NAME', 'x'],
    ],
    [
      ['ID', 2],
      ['NAME', null],
    ],
  ]);
});

test('refusals of a phone come as the port tells them', async () => {
  const { bridge, argumentsOf, tell } = fakePhone('ios', {
    App: {},
    AppLauncher: { openUrl: ({ url }: { url: string }) => ({ completed: !url.startsWith('maps') }) },
    CapacitorBarcodeScanner: { scanBarcode: failed('OS-PLUG-BARC-0006') },
    Geolocation: { getCurrentPosition: failed('OS-PLUG-GLOC-0003', 'denied') },
    PushNotifications: { requestPermissions: { receive: 'granted' } },
  });
  const { launcher, calls, scanner, position, push } = createPhone(bridge);
  await expect(launcher.launch({ uri: 'maps://' })).rejects.toThrow('maps://');
  await calls.message('+46 (8) 1-2', 'a & b?');
  expect(argumentsOf('AppLauncher.openUrl')[1]).toEqual({ url: 'sms:%2B46812&body=a%20%26%20b%3F' });
  // This code means that the user gave up, which is an answer and not an error.
  expect(await scanner.scan()).toEqual({ text: '', cancelled: true });
  await expect(position.current()).rejects.toEqual({ code: 1, message: 'denied' });
  const seen: PushNotification[] = [];
  push.start({ registration: vi.fn(), error: vi.fn(), notification: (one) => seen.push(one) });
  // start() returns nothing to wait for, and register follows after the permission has been
  // granted.
  await vi.waitFor(() => expect(argumentsOf('PushNotifications.register')).toHaveLength(1));
  tell('PushNotifications.pushNotificationReceived', { title: 'T', body: 'M', data: { listID: 7, flowpath: 'A;B' } });
  const additionalData = { foreground: true, coldstart: false };
  expect(seen).toEqual([{ title: 'T', message: 'M', listID: '7', flowpath: 'A;B', additionalData }]);
});

test('a phone gets a large file in pieces, shows it by its plain name if need be, and tells where nothing can show it', async () => {
  const kept: Blob[] = [];
  // Serves for writing and appending alike: decodes each piece from base64 and keeps it, so the
  // pieces can be joined and compared with the content.
  const keep = async ({ data }: { data: string }) => {
    kept.push(await (await fetch(`data:;base64,${data}`)).blob());
    return { uri: 'file:///cache/%E5%A0%B1.x' };
  };
  // Answers what show() gave together with the paths tried, in order. Emptying the pieces first
  // lets each run count its own.
  const show = async (platform: string, name: string, open: unknown, signal = new AbortController().signal) => {
    kept.length = 0;
    const { bridge, argumentsOf } = fakePhone(platform, {
      Filesystem: { writeFile: keep, appendFile: keep },
      FileViewer: { openDocumentFromLocalPath: open },
    });
    const shown = await createPhone(bridge).viewer.show(content, name, signal);
    return [shown, argumentsOf('FileViewer.openDocumentFromLocalPath').map((options) => (options as { path: string }).path)];
  };
  // All bytes lie between 0 and 126, one character each, so comparing the texts further down
  // compares the bytes.
  const content = new Blob([Uint8Array.from({ length: 2_500_001 }, (_, at) => at % 127)]);
  const [uri, plain] = ['file:///cache/%E5%A0%B1.x', 'file:///cache/報.x'];
  expect(await show('android', 'a.zip', {})).toEqual([true, [uri]]);
  expect(kept).toHaveLength(3);
  // Compared before expect sees it, so a mismatch reports false instead of printing millions of
  // characters.
  expect((await new Blob(kept).text()) === (await content.text())).toBe(true);
  // Refuses the encoded address and takes the plain one, which forces the second try.
  const plainly = ({ path }: { path: string }) => {
    if (path !== plain) throw failed('OS-PLUG-FLVW-0004');
  };
  expect(await show('android', 'a.pdf', plainly)).toEqual([true, [uri, plain]]);
  // With this code the answer is false after a single try; the next one, an unexpected fault, must
  // reach the caller as an error.
  expect(await show('android', 'a.pdf', failed('OS-PLUG-FLVW-0010'))).toEqual([false, [uri]]);
  await expect(show('android', 'a.pdf', failed('OS-PLUG-FLVW-0008', 'broken'))).rejects.toThrow('broken');
  // an iPhone doesn't tell
  expect([(await show('ios', 'a.PDF', {}))[0], (await show('ios', 'a.dwg', {}))[0]]).toEqual([true, false]);
  const givenUp = new AbortController();
  givenUp.abort();
  // Given up beforehand, the file is not opened, and the answer is still true: false is kept for
  // files that nothing can show.
  expect(await show('android', 'a.pdf', {}, givenUp.signal)).toEqual([true, []]);
});
