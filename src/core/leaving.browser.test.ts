// A page is left with one record open and another changed but not saved yet: others may edit both.
import $ from 'jquery';
import { beforeEach, expect, it } from 'vitest';
import { edit, grid, reset, show, until } from '../../test/support/grid';
import { tell } from '../../test/support/tell';
import './leaving';

const handler = { ...$ };
await import('./mainEndpoint');
const main = { ...$ };

const FORM = `<div id="df" class="bootstrap-form modal" data-options="remoteName:'sBasic.Products'"><div class="modal-dialog"><div class="modal-content">
  <div class="modal-body"><input name="ProductID" class="form-control"><input name="ProductName" class="form-control"></div></div></div></div>`;

const isOpen = (): boolean => $('#df').hasClass('in');
/** Who keeps another user from these products. */
const holders = (): Promise<(string | undefined)[]> =>
  Promise.all(
    [1, 2].map(async (ProductID) => {
      const lock = { user: 'anna', remoteName: 'sBasic.Products', row: { ProductID } };
      return (await tell<{ heldBy?: string }>('lock', lock)).heldBy;
    }),
  );

beforeEach(reset);

it.each([
  ['the data handler', handler],
  ['the main endpoint', main],
])('over %s', async (_name, operations) => {
  Object.assign($, operations);
  await show("autoApply:false,recordLock:true,editForm:'df'", FORM);
  edit(0);
  await until(isOpen);
  $('#df [name=ProductName]').val('a');
  $('#df').form('submit');
  await until(() => !isOpen());
  edit(1);
  await until(isOpen);
  expect([grid().datagrid('getChangedDatas').length, await holders()]).toEqual([1, ['demo', 'demo']]);
  window.dispatchEvent(new PageTransitionEvent('pagehide'));
  await until(async () => `${await holders()}` === ',');
});
