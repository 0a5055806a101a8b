// Writes the pages of the console's administration from lists of columns, fields and buttons. Titles are words of the console's page.

/** Options, where there are more, stand as the markup says them. */
export type Column = [field: string, title: string, width: number, options?: string];
/** Scripts find a field by an id that follows its name: "CAPTION#Caption". One without a title is not shown. */
export type Field = [names: string, title: string, control?: string, options?: string];
/** What a press runs stands in the markup. */
export type Button = [text: string, icon: string, press: string];

const each = <T>(items: readonly T[], write: (item: T) => string): string => items.map(write).join('\n');
const joined = (...options: string[]): string => options.filter(Boolean).join(',');

const button =
  (look: string) =>
  ([text, icon, press]: Button): string =>
    `<button type="button" class="desktop-linkbutton" data-options="${joined(look, icon && `iconCls:'icon-${icon}'`)}" onclick="${press}">${text}</button>`;

export const tools = (...buttons: Button[]): string => each(buttons, button('plain:true'));

/** The step that the user came for, before the others. */
export const steps = (main: Button, ...others: Button[]): string => button('main:true')(main) + each(others, button(''));

export const search = (handler: string, id = ''): string =>
  `<input ${id && `id="${id}"`} class="desktop-searchbox" aria-label="Search" data-options="width:180,searcher:${handler}">`;

/** What a list asks the console's endpoint for. */
const source = (asks: string): string => `url:'../design',queryParams:{${asks}},onLoadError:$.showError`;

export const choices = (entries: Record<string, string>): string =>
  `editable:false,data:[${Object.entries(entries).map(([value, text]) => `{value:'${value}',text:'${text}'}`)}]`;

/** Entries from a command of the administration. */
export const chosenFrom = (asks: string, valueField: string, textField: string): string =>
  `valueField:'${valueField}',textField:'${textField}',${source(asks)},loadFilter:security.loadComboFilter`;

interface Grid {
  id: string;
  title: string;
  /** Without it the page's script brings the rows. */
  asks?: string;
  options?: string;
  tools?: string;
  /** Rows can be ticked. */
  ticks?: boolean;
  columns: Column[];
}

/** A grid fills the part of the page in which it stands. */
export const grid = ({ id, title, asks, options = '', tools = '', ticks, columns }: Grid): string => `
  ${tools && `<div id="tools${id}">${tools}</div>`}
  <table id="${id}" class="desktop-datagrid" aria-label="${title}" data-options="${joined(
    'fit:true,border:false,fitColumns:true',
    asks ? source(asks) : 'data:[]',
    tools && `toolbar:'#tools${id}'`,
    options,
  )}"><thead><tr>${ticks ? `<th data-options="field:'ticked',checkbox:true"></th>` : ''}
    ${each(columns, ([field, name, width, more = '']) => `<th data-options="${joined(`field:'${field}',width:${width}`, more)}">${name}</th>`)}
  </tr></thead></table>`;

export const tree = (id: string, title: string, asks: string, options: string): string =>
  `<ul id="${id}" class="desktop-tree" aria-label="${title}" data-options="${joined(source(asks), options)}"></ul>`;

function field([names, title, control = 'textbox', options = '']: Field): string {
  const [name, id] = names.split('#');
  const own = [id && `id="${id}"`, name && `name="${name}"`].filter(Boolean).join(' ');
  if (control === 'checkbox') return `<tr><td></td><td><label><input type="checkbox" ${own}> ${title}</label></td></tr>`;
  const input = `<input ${own} class="desktop-${control}" data-options="${joined('width:300', options)}">`;
  return `<tr${title ? '' : ' hidden'}><td class="form-field">${title}</td><td>${input}</td></tr>`;
}

export const table = (fields: readonly Field[]): string => `<table class="form-table">${each(fields, field)}</table>`;
export const form = (id: string, fields: readonly Field[]): string => `<div id="${id}" class="desktop-form">${table(fields)}</div>`;

const box =
  (look: string) =>
  (id: string, title: string, content: string, buttons: string, size = '') =>
    `
  <div id="${id}" class="${look}desktop-dialog inner-dialog" data-options="${joined(
    `title:'${title}',closed:true,modal:true,buttons:'#buttons${id}'`,
    size,
  )}">${content}</div><div id="buttons${id}">${buttons}</div>`;

/** A dialog over the page. */
export const dialog = box('');
/** One that is itself the form with its fields. */
export const formDialog = (id: string, title: string, fields: readonly Field[], ...buttons: [Button, ...Button[]]): string =>
  box('desktop-form ')(id, title, table(fields), steps(...buttons, ['Cancel', '', `design.closeForm('#${id}')`]));

/** A page of regions, with the dialogs that it opens. */
export const page = (regions: [options: string, content: string][], ...dialogs: string[]): string => `
  <div class="desktop-layout admin" data-options="fit:true">
    ${each(regions, ([options, content]) => `<div data-options="${options}">${content}</div>`)}
  </div>${dialogs.join('')}`;

/** The part that takes the room which the others leave, and the one below it with the steps that end the page. */
export const BODY = "region:'center'";
export const FOOT = "region:'south'";
export const foot = (save: string): string =>
  `<div class="admin-foot">${steps(['Save', '', save], ['Cancel', '', 'design.closeDialog()'])}</div>`;

/** A tree begins with its first node. */
export const FIRST = 'onLoad:design.onTreeLoadSuccess';
