// The editors that are plain lists.
import $ from 'jquery';
import { getPropertyValues, type PropertyRow } from '../../data/properties/rows';
import { call } from '../../kit/desktop/control';
import { editor } from '../support/control';
import { asked, listEditor } from './list';

const idOf = (control: JQuery | Element | undefined): unknown =>
  getPropertyValues(($((control ?? []) as HTMLElement).data('properties') ?? []) as PropertyRow[]).id;

/** The other controls of the designer. */
export const control = listEditor(({ types }, grid) => {
  const designer = call('propertygrid', grid, 'designer');
  const name = designer.is('.tarn-report') ? 'report' : 'designer';
  const controls = (editor(name, designer, 'getControls', types) ?? []) as JQuery | Element[];
  const own = idOf(designer.data('selectedControl') as JQuery | undefined);
  const ids = $.makeArray(controls as Element[])
    .map(idOf)
    .filter((id) => id && id !== own);
  return { data: ids.map((id) => ({ value: id, text: id })) };
});

const sameText = (field: string) => ({ valueField: field, textField: field });

export const menu = listEditor(({ menuType }) => ({ ...asked({ type: 'menu', mode: 'get', id: menuType }), ...sameText('text') }));
export const table = listEditor(() => ({ ...asked({ type: 'schema', mode: 'getTable' }), ...sameText('id') }));
export const icon = listEditor(({ category }) => asked({ type: 'control', mode: 'getIcon', category }));

export const items = listEditor(({ data, editable }) => ({
  data: ((data ?? []) as unknown[]).map((entry) => (entry && typeof entry === 'object' ? entry : { value: entry, text: entry })) as [],
  freeText: editable === true,
}));
