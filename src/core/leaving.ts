// A page that is left with a record open gives its locks back: nobody else could edit the record until the user logs off.
import $ from 'jquery';
import { rowSets } from '../data/rowset';
import { openDialogs } from '../kit/bootstrap/dialogs';
import { markerOf } from './family';

$(window).on('pagehide', () => {
  const dialogs = openDialogs();
  for (const form of $(markerOf('form')).get()) {
    if (dialogs.includes(form) || !form.classList.contains('modal')) $(form).form('removeLock');
  }
  for (const grid of $(markerOf('datagrid')).get()) rowSets.get(grid)?.unlock();
});
