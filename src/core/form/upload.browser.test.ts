// The upload transport against the development server; a page at "localhost:" counts as an emulator, which sends nothing.
import $ from 'jquery';
import { beforeEach, expect, it, vi } from 'vitest';
import { tell } from '../../../test/support/tell';
import { text } from '../../data/texts';
import '../model';
import '../dialogs';
import '../formats';
import '../rules';
import '.';
import '../adapter/handlers';

const alert = vi.fn();

/**
 * Resolves on completion with what success received, so `undefined` means that success never ran.
 * `more` is spread last and replaces whole options: a test that gives `fileOpts` must repeat the
 * entries it still needs.
 */
const upload = (more: object = {}): Promise<string | undefined> =>
  new Promise((done) => {
    let answer: string | undefined;
    $('<form>').form('ajaxSubmit', {
      url: $.url_file_upload,
      uploadFile: new File(['x'], 'picked.jpg'),
      localFilePath: 'C:\\fakepath\\photo 1.jpg',
      fileOpts: { fileSizeLimited: 100, isAutoNum: false },
      success: (text) => {
        answer = text;
      },
      // The promise settles here alone; an upload that ended without calling completion would
      // leave its test waiting until the time limit.
      completion: () => done(answer),
      ...more,
    });
  });

beforeEach(async () => {
  alert.mockClear();
  vi.spyOn(window, 'alert').mockImplementation(alert);
  await tell('reset', { user: 'demo' });
});

it('sends the file under its picked name with the options of its field; folder and filter only when set', async () => {
  // The file object is called picked.jpg, so finding "photo 1" shows that the name came from
  // `localFilePath`, without its folders.
  expect(JSON.parse((await upload()) ?? '')).toMatchObject([{ name: expect.stringContaining('photo 1') }]);
  await upload({ fileOpts: { fileSizeLimited: 100, isAutoNum: true, folder: 'orders', filter: 'jpg' } });
  const log = await tell<{ path: string; fields: [string, string][] }[]>('log');
  // Sorted, because the order of the fields in the request does not matter here, only which ones
  // are sent.
  const names = log.filter(({ path }) => path.includes('upload')).map(({ fields }) => fields.map(([name]) => name).sort());
  expect(names).toEqual([
    ['file', 'isAutoNum', 'limited', 'type'],
    ['file', 'filter', 'folder', 'isAutoNum', 'limited', 'type'],
  ]);
});

it('tells a failure once, and ends quietly when it is cancelled', async () => {
  await tell('next', { match: 'file_upload', title: 'Disk full' });
  expect(await upload()).toBeUndefined();
  // Cancelled between two failures: an alert from it would show up as a third call below.
  expect(await upload({ onSubmit: () => false })).toBeUndefined();
  await tell('next', { match: 'file_upload', lose: true });
  expect(await upload()).toBeUndefined();
  const reasons = ['Disk full', text('LostInternetConnection')];
  // Compares the whole list of calls, so a failure told twice or in the wrong order fails as well.
  expect(alert.mock.calls).toEqual(reasons.map((reason) => [`File upload error exception: ${reason}`]));
});

it('says on an emulator that it cannot be tried there', async () => {
  const address = window.location.href;
  // Changes the address without loading the page anew, which would end the test run.
  window.history.replaceState(null, '', '?localhost:');
  expect(await upload()).toBeUndefined();
  window.history.replaceState(null, '', address);
  expect(alert).toHaveBeenCalledOnce();
});
