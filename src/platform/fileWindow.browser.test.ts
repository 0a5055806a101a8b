/*
 * Checks in a browser, against a test server that logs its requests, that a file reaches the user
 * while the page stays where it is. The first two tests go through `thisWindow().show`, whose
 * hidden frame fires `load` only when something other than a download came; the third reads files
 * with `send` directly. The logged requests tell which path a file took.
 */
import { expect, it, vi } from 'vitest';
import { tell } from '../../test/support/tell';
import { thisWindow } from './fileWindow';
import { type FailedRequest, type ReceivedFile, send } from './requests';

const HANDLER = '/handler/JqFileHandler.ashx?File=';

it('leaves the page where it is when a file comes, and tells why none does', async () => {
  await tell('reset', { user: 'demo' });
  const refused: string[] = [];
  const failure = ({ responseText }: FailedRequest): void => void refused.push(responseText);
  const fields = { mode: 'export', title: 'Regions', columns: '[{"field":"RegionID"}]', queryWord: '{}' };
  const file = await new Promise<string>((success) =>
    send('/handler/jqDataHandle.ashx?RemoteName=sBasic.Region&TableName=Region&IncludeRows=true', fields, { success }),
  );
  // A real download fires no `load` in the frame, so nothing asks a second time and the log holds
  // one request.
  thisWindow().show(HANDLER + encodeURIComponent(file), failure);
  const asked = async (): Promise<number> =>
    (await tell<{ path: string }[]>('log')).filter(({ path }) => path.includes('JqFileHandler')).length;
  await vi.waitFor(async () => expect(await asked()).toBe(1));
  thisWindow().show(`${HANDLER}none.xlsx`, failure);
  await vi.waitFor(() => expect(refused).toEqual([expect.stringContaining('There is no file')]));
  // One request for the download and two for the missing file: the frame's, whose answer loaded as
  // a page, and the `send` that repeats it to get the reason.
  expect(await asked()).toBe(3);
});

it('stores a file that the browser would show in the place of the page', async () => {
  // The mocked click keeps a tab from opening. Its contexts still hold the link, which is never
  // put into the document and so can't be queried there.
  const press = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue();
  thisWindow().show('/Files/products/drill.svg');
  await vi.waitFor(() => expect(press).toHaveBeenCalled());
  const [link] = press.mock.contexts as HTMLAnchorElement[];
  expect([link.pathname, link.hasAttribute('download'), link.target]).toEqual(['/Files/products/drill.svg', true, '_blank']);
});

it('fetches a file as it is, with the header that names it, and the reason where there is none', async () => {
  await tell('reset', { user: 'demo' });
  const fetchFile = (address: string): Promise<ReceivedFile> =>
    new Promise((success, failure) => send<ReceivedFile>(address, {}, { method: 'GET', file: true, success, failure }));
  const drill = await fetchFile('/Files/products/drill.svg');
  expect([drill.content.type, await drill.content.text()]).toEqual([
    expect.stringContaining('image/svg+xml'),
    expect.stringContaining('<svg'),
  ]);
  expect(drill.disposition).toContain('drill.svg');
  await expect(fetchFile('/Files/none.pdf')).rejects.toMatchObject({
    status: 404,
    responseText: expect.stringContaining('There is no file'),
  });
});
