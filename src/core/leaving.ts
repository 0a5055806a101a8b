// A page that is left with a record open gives its locks back: nobody else could edit the record until the user logs off.
import $ from 'jquery';
import { rowSets } from '../data/rowset';
import { family, markerOf } from './family';

$(window).on('pagehide', () => {
  const { isDialog, isOpen } = family().skin.form;
  for (const form of $(markerOf('form')).get()) {
    if (isOpen(form) || !isDialog(form)) $(form).form('removeLock');
  }
  for (const grid of $(markerOf('datagrid')).get()) rowSets.get(grid)?.unlock();
});
