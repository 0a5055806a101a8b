import { expect, it, vi } from 'vitest';
import { tell } from '../../test/support/tell';
import { thisWindow } from './fileWindow';
import { type FailedRequest, send } from './requests';

const HANDLER = '/handler/JqFileHandler.ashx?File=';

it('leaves the page where it is when a file comes, and tells why none does', async () => {
  await tell('reset', { user: 'demo' });
  const refused: string[] = [];
  const failure = ({ responseText }: FailedRequest): void => void refused.push(responseText);
  const fields = { mode: 'export', title: 'Regions', columns: '[{"field":"RegionID"}]', queryWord: '{}' };
  const file = await new Promise<string>((success) =>
    send('/handler/jqDataHandle.ashx?RemoteName=sBasic.Region&TableName=Region&IncludeRows=true', fields, { success }),
  );
  thisWindow().show(HANDLER + encodeURIComponent(file), failure);
  const asked = async (): Promise<number> =>
    (await tell<{ path: string }[]>('log')).filter(({ path }) => path.includes('JqFileHandler')).length;
  await vi.waitFor(async () => expect(await asked()).toBe(1));
  thisWindow().show(`${HANDLER}none.xlsx`, failure);
  await vi.waitFor(() => expect(refused).toEqual([expect.stringContaining('There is no file')]));
  expect(await asked()).toBe(3);
});
