// One text that is searched for in all fields of a query panel.
import { entriesText } from '../../data/conditions';
import { fieldsIn, VALUES } from '../form/fields';

export function searchText(panel: JQuery, value: string): string {
  const entries = panel
    .get()
    .flatMap((element) =>
      fieldsIn(element, `${VALUES}, fieldset`).flatMap(({ options: { queryTable, queryField, ...options } }) =>
        queryField ? [{ ...options, column: `${queryTable ? `${queryTable}.` : ''}${queryField}`, value }] : [],
      ),
    );
  return entriesText(entries, 'or', (globalThis as { databaseType?: string }).databaseType);
}
