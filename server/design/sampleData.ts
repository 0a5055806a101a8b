// What gives developers something to work with, and takes rows out for others.
import { workbook } from '../documents/workbook.ts';
import type { Modes } from './call.ts';
import { columnsOf } from './columns.ts';
import { readRows } from './rows.ts';

export const sampleData: Modes = {
  testData({ data }) {
    data.addSample();
    return {};
  },
  /** The sample's work items belong to the system: they are never missing. */
  testFlowData: () => '',
  exportexcel({ data, fields, files }) {
    const table = fields.get('table');
    const columns = columnsOf(data, table).map(({ name }) => ({ field: name, title: name, width: 120 }));
    return files.keep(`${table}.xlsx`, workbook({ title: table, columns, rows: readRows(data, table).rows }));
  },
};
