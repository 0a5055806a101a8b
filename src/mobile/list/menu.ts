// What can be done with an entry of a list: a menu that the page brings.
import $ from 'jquery';
import { kit } from '../control/kit';
import { call } from '../control/registry';
import { pageAround } from '../control/surroundings';
import { getData, getRow, sameRecord } from '../grid/drawn';
import { defaults, optionsOfGrid } from '../grid/model';

const ENTRIES = [
  ['view', 'viewText', 'viewRow', 'allowView'],
  ['edit', 'updateText', 'editRow', 'allowUpdate'],
  ['delete', 'deleteText', 'deleteRow', 'allowDelete'],
] as const;

/** Offers only what the grid allows. */
export function openMenu(grid: HTMLElement, item: HTMLElement, index: number): void {
  const popup = document.getElementById(`${pageAround(grid)?.id}_listpopup`);
  if (!popup) return;
  const options = optionsOfGrid(grid);
  const record = getRow($(grid), index);
  const isPressed = record ? sameRecord(grid, record) : () => false;
  for (const [look, text, operation, allowed] of ENTRIES) {
    const link = $(popup).find(`a.${look}`).text(defaults[text]);
    const entry = link.parent('li');
    (entry.length ? entry : link).toggle(options[allowed] !== false);
    link.off('click.row').on('click.row', (event) => {
      event.preventDefault();
      kit().closePopup(popup);
      const at = getData($(grid)).findIndex(isPressed); // the rows may have been read anew meanwhile
      if (at >= 0) call('datagrid', grid, operation, at);
    });
  }
  if (ENTRIES.some(([, , , allowed]) => options[allowed] !== false)) kit().openPopup(popup, { near: item });
}
