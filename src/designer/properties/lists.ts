// The editors that are plain lists.
import $ from 'jquery';
import { call } from '../../kit/desktop/control';
import { controlsOf, selectedControl, valuesOf } from './controls';
import { asked, listEditor } from './list';

/** The other controls of the designer. */
export const control = listEditor(({ types }, grid) => {
  // Climbs out of nested editor windows, so this also works in a grid that stands in such a
  // window.
  const designer = call('propertygrid', grid, 'designer');
  // A control can't be chosen for itself: with ids 'a', '' and 'b', and 'a' selected, only 'b' is
  // offered.
  const own = valuesOf(selectedControl(designer)).id;
  const ids = controlsOf(designer, types as string[] | undefined)
    .get()
    .map((one) => valuesOf($(one)).id)
    .filter((id) => id && id !== own);
  return { data: ids.map((id) => ({ value: id, text: id })) };
});

/**
 * The same field is what gets stored and what the list shows.
 */
const sameText = (field: string) => ({ valueField: field, textField: field });

export const menu = listEditor(({ menuType }) => ({ ...asked({ type: 'menu', mode: 'get', id: menuType }), ...sameText('text') }));
export const table = listEditor(() => ({ ...asked({ type: 'schema', mode: 'getTable' }), ...sameText('id') }));
export const icon = listEditor(({ category }) => asked({ type: 'control', mode: 'getIcon', category }));

/**
 * A plain entry 'a' becomes { value: 'a', text: 'a' }; objects pass as they are. `listEditor`
 * allows free text by default, so this has to switch it off unless `editable` is exactly true.
 */
export const items = listEditor(({ data, editable }) => ({
  data: ((data ?? []) as unknown[]).map((entry) => (entry && typeof entry === 'object' ? entry : { value: entry, text: entry })) as [],
  freeText: editable === true,
}));
