// The places of the editor: the list of objects at the left, the text beside it, and for views what its query gives below.
import $ from 'jquery';
import { editor } from '../../designer/support/control';
import { region } from '../../designer/support/region';
import { caption, ownWords } from '../../designer/support/words';
import { call, start } from '../../kit/desktop/control';
import { NAME, type Places } from './state';

/**
 * `type="button"` keeps a click from submitting a form around it, which is a button's default.
 */
const button = (iconCls: string, key: string, run: () => void): JQuery => {
  const made = $('<button type="button"></button>') as unknown as JQuery;
  start('linkbutton', made, { iconCls, text: caption(key), plain: true, onclick: run });
  return made;
};

const bar = (...buttons: JQuery[]): JQuery => $('<div class="datagrid-toolbar" role="toolbar"></div>').append(buttons);

export function buildLayout(set: JQuery, isView: boolean): Places {
  // Goes through the editor by the operation's name, so the layout needs nothing from the modules
  // that do the work.
  const run = (operation: 'add' | 'delete' | 'save') => (): void => void editor(NAME, set, operation);
  // For procedures `grid` is an empty set and not undefined, so callers can test its `length` or
  // chain on it.
  const places: Places = {
    list: $('<ul></ul>').attr('aria-label', caption(isView ? 'views' : 'storeProcedure')),
    textarea: $<HTMLTextAreaElement>('<textarea class="sql-text" spellcheck="false" wrap="off"></textarea>' as never).attr(
      'aria-label',
      'SQL',
    ),
    grid: isView ? $('<table></table>') : $(),
  };
  const tools = [button('icon-add', 'add', run('add')), button('icon-remove', 'remove', run('delete'))];
  const list = region(`region:'west',width:200,split:true,title:'${ownWords('List:')}'`).append(places.list);
  // Takes the text at the moment of the click, saved or not.
  const view = (): void => void editor(NAME, set, 'loadGrid', `${places.textarea.val()}`);
  const textTools = bar(...(isView ? [button('icon-search', 'view', view)] : []), button('icon-save', 'save', run('save')));
  // The toolbar has to stand directly before the text: `settle` finds the buttons it enables and
  // disables through `textarea.prev().children()`.
  const words = $('<div class="sql-place"></div>').append(textTools, places.textarea);
  const center = region("region:'center',border:false");
  // A view nests a second layout in the centre, with the text above its results; a procedure's
  // text fills the centre alone.
  if (isView) {
    const inner = $('<div></div>').append(
      region("region:'north',height:240,split:true").append(words),
      region("region:'center',border:false").append(places.grid),
    );
    center.append(inner);
    start('layout', inner, { fit: true });
  } else center.append(words);
  set.append(list, center);
  start('layout', set, { fit: true });
  // Add and Delete stand at the foot of the list, outside the toolbar that `settle` disables, so a
  // first object can be added while nothing is selected.
  call('panel', list, 'foot').append(tools);
  return places;
}
