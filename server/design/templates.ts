// What new data pages begin with: a grid whose rows open in a form, alone or with the details of each row.

import { inLanguage, languageOf } from '../handlers/shell.ts';
import { Refusal } from '../refusal.ts';
import type { DesignCall, Modes } from './endpoint.ts';

interface Control {
  id: string;
  type: string;
  [option: string]: unknown;
}

const ADD = { text: 'Add', onclick: 'insert_row' };
const QUERY = { text: 'Query', onclick: 'openQuery' };

const grid: Control = {
  id: 'dgMaster',
  type: 'datagrid',
  toolItems: [ADD, QUERY],
  pagination: true,
  pageSize: 10,
  autoApply: true,
  recordLock: true,
  editForm: 'dfMaster',
  queryMode: 'dialog',
  ...{ viewCommandVisible: true, editCommandVisible: true, deleteCommandVisible: true },
  columns: [],
};
const form: Control = { id: 'dfMaster', type: 'form', mode: 'dialog', validateStyle: 'dialog', columns: [] };
const details: Control = {
  id: 'dgDetail',
  type: 'datagrid',
  toolItems: [ADD],
  parentObject: 'dfMaster',
  autoApply: false,
  editOnEnter: true,
  ...{ editCommandVisible: true, deleteCommandVisible: true },
  columns: [],
};

/** In English, with traditional and with simplified characters. */
type Words = readonly [string, string, string];

const templates: Record<string, { text: Words; desc: Words; controls: Control[] }> = {
  list: {
    text: ['List', '清單', '列表'],
    desc: ['its rows open in a form', '以表單開啟各列資料', '以表单打开各行数据'],
    controls: [grid, form],
  },
  details: {
    text: ['List with details', '清單與明細', '列表与明细'],
    desc: ['the form also shows the details of its row', '表單同時顯示該列的明細', '表单同时显示该行的明细'],
    controls: [grid, { ...form, childrens: [details] }],
  },
};

const dataPages = ['client', 'bootstrap', 'semantic'];

const wordsFor =
  ({ request }: DesignCall) =>
  (words: Words): string =>
    inLanguage(words, languageOf(request));

export const templateModes: Modes = {
  getTemplate(call) {
    const [kind, own] = [call.fields.get('id'), wordsFor(call)];
    if (!dataPages.includes(kind)) return [];
    return Object.entries(templates).map(([name, { text, desc }]) => ({ id: `${kind}-${name}`, text: own(text), desc: own(desc) }));
  },
  loadTemplate({ fields }) {
    const [kind, name] = fields.get('id').split('-');
    const template = dataPages.includes(kind) ? templates[name] : undefined;
    if (!template) throw new Refusal('This template no longer exists.');
    return template.controls;
  },
};
