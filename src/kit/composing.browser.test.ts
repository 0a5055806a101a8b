import './composing';
import $ from 'jquery';
import { expect, it } from 'vitest';
import { edit, idle, reset, saves, show } from '../../test/support/grid';

const press = (key: string, keyCode: number): void =>
  void $('#dg .in-edit input')[0].dispatchEvent(new KeyboardEvent('keydown', { key, keyCode, bubbles: true, cancelable: true }));

it('a row stays in edit while its user confirms words of an input method, and ends with the next Enter', async () => {
  await reset();
  await show('autoApply:true');
  edit(0, '木材');
  for (const key of ['Enter', 'Escape', 'Enter']) press(key, 229);
  await idle();
  expect([$('#dg .in-edit input').val(), await saves()]).toEqual(['木材', 0]);
  press('Enter', 13);
  await idle();
  expect([$('#dg .in-edit').length, await saves()]).toEqual([0, 1]);
});
