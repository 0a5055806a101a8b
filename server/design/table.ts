// Tables as the console's editors see them: their rows, and the columns that they have.
import { readChangeSets } from '../dataset.ts';
import { wrongRequest } from '../refusal.ts';
import type { Modes } from './call.ts';
import { changeRows, refuseEditedIn } from './editing.ts';
import { usersOfTable } from './modules.ts';
import { rowsToEdit } from './rows.ts';
import { alterTable, createTable, dataTypes, dropTable, readSchema, type SchemaChanges } from './structure.ts';

export const table: Modes = {
  load: ({ data, fields }) =>
    rowsToEdit(data, fields.get('table'), { page: Number(fields.get('page') || 1), size: Number(fields.get('rows') || -1) }),
  save(call) {
    const [changes] = readChangeSets([call.fields.json('rows', {})], 'table');
    changeRows(call, changes);
  },
  loadSchema: ({ data, fields }) => readSchema(data, fields.get('table')),
  loadDataTypes: () => dataTypes.map((value) => ({ value })),
  /** The pages and reports that would be without their rows if the table, or only these columns of it, were gone or had other names. */
  usedBy: ({ world, solution, data, fields }) =>
    data === world.data ? usersOfTable(world, solution, fields.get('table'), fields.json('columns', [])) : [],
  changeSchema(call) {
    const { data, fields } = call;
    const [name, change] = ['table', 'changeType'].map((field) => fields.get(field));
    const columns = fields.json<SchemaChanges>('columns', {});
    const keys = fields.get('keys').split(',').filter(Boolean);
    if (change === 'create') createTable(data, name, columns, keys);
    else if (change === 'alter') alterTable(data, name, columns, keys);
    else if (change === 'drop') {
      refuseEditedIn(call, data, name);
      dropTable(data, name);
    } else throw wrongRequest('changeSchema: "changeType" is "create", "alter" or "drop".');
  },
};
