// What the console's designers ask about controls: their properties, and what these can be set to.
import { readdirSync } from 'node:fs';
import { fieldEditors } from '../../src/data/properties/fieldEditors.ts';
import { type Captions, signs } from '../data/menus.ts';
import { samples } from '../files.ts';
import { inLanguage, languageOf } from '../languages.ts';
import type { DesignCall, Modes } from './call.ts';
import type { PropertyRow } from './propertyEditors.ts';
import { rulesFor, sheetOf } from './sheets.ts';

const GROUPS: Record<string, Captions> = {
  Data: ['Data', '資料', '数据'],
  General: ['General', '一般', '常规'],
  Events: ['Events', '事件', '事件'],
};

/** In the language of whoever asks. */
export const sheetFor = ({ request }: DesignCall, controlType: string, propertyType?: string): PropertyRow[] =>
  sheetOf(controlType, propertyType).map((row) => ({ ...row, group: inLanguage(GROUPS[row.group], languageOf(request)) }));

const entries = (values: readonly string[]) => values.map((value) => ({ value, text: value }));

interface FileNode {
  id: string;
  text: string;
  children?: FileNode[];
}

const filesIn = (folder: string, path: string): FileNode[] =>
  readdirSync(folder, { withFileTypes: true }).map((entry) => {
    const id = `${path}/${entry.name}`;
    return { id, text: entry.name, ...(entry.isDirectory() && { children: filesIn(`${folder}/${entry.name}`, id) }) };
  });

export const control: Modes = {
  getProperty: (call) => sheetFor(call, call.fields.get('controlType'), call.fields.get('propertyType')),
  getEditor: () => entries(fieldEditors),
  getValueType: ({ fields }) => entries(rulesFor(fields.get('controlType'))),
  getIcon: () => entries(Object.values(signs).map((sign) => `glyphicon glyphicon-${sign}`)),
  /** Typed markup as a page of its own; it stands in a frame that has nothing of the console. */
  getHtml: ({ fields }) =>
    `<!doctype html><html><head><meta charset="utf-8"><link rel="stylesheet" href="/styles/app.css"></head><body class="data-page"><div class="container-fluid">${fields.get('value')}</div></body></html>`,
  /** Pictures, and other files that pages can show. */
  getFile: () => filesIn(samples, 'Files'),
};
