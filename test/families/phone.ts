// Pages made for phones alone: each of their parts is a page of its own.
import $ from 'jquery';
import '../../src/bundles/mobile';
import '../../src/bundles/mobilefields';
import '../../app/styles/mobile.css';
import { changePage, closePopup } from '../../src/kit/mobile';
import type { Format, FormField } from './page';

/** What the other families call otherwise. Rows always come page by page. */
const TERMS: [RegExp, string][] = [
  [/,(title:'[^']*'|sortable:true|(view|edit|delete)CommandVisible:true|pagination:true|autoApply:\w+)/g, ''],
  [/remoteName:'(\w+)\.(\w+)'/, "remoteName:'$1.$2',tableName:'$2'"],
  [/editForm:'(\w+)'/, "editPage:'#$1Page'"],
  [/parentObject:'\w+'/, "parentObjectID:'#dgPage'"],
  [/whereStr:/, 'whereString:'],
  [/queryObj:'(\w+)',queryMode:'dialog'/, "queryObjectID:'#$1Page',queryMode:'window'"],
  [/required:true/, 'validate:{required:true}'],
  [/validType:'(\w+)\[(\w+)\]'/, "validate:{type:'$1',value:[$2]}"],
  [/defaultValue:'(\w+)\[\\'(\w+)\\'\]'/, "defaultValue:{type:'$1',value:['$2']}"],
];
/**
 * Applies the terms one after another, the first to all its matches, each later one to the first
 * match it finds. So "remoteName:'sBasic.Products',editForm:'df'" becomes
 * "remoteName:'sBasic.Products',tableName:'Products',editPage:'#dfPage'".
 */
const translated = (options: string): string => TERMS.reduce((text, [other, own]) => text.replace(other, own), options);

/**
 * The suffix has to agree with the terms above, which turn a form named df into the page #dfPage.
 */
const page = (id: string, content: string): string =>
  `<div data-role="page" id="${id}Page"><div data-role="content">${content}</div><div data-role="popup" id="${id}Page_popup"><p></p></div></div>`;

const SIGNS: Record<string, string> = { insert_row: 'insert', openQuery: 'query', next: 'next', reload: 'refresh' };
const COMMANDS = { viewRow: 'view', edit_row: 'edit', delete_row: 'delete' } as Record<string, string>;
/**
 * Read once when the module loads, so that tidy can put the address back after a test has gone to
 * other pages.
 */
const here = window.location.href;
const popups = (): JQuery => $('.ui-popup-active');

export const phone: Format = {
  name: 'phone',
  grid(id, options, columns, tools) {
    // A tool without an entry in SIGNS is dropped: of Add, Copy, Save, Query and Second, only Add
    // and Query are left.
    const signs = [...tools, ['', 'next'], ['Try again', 'reload']].filter(([, action]) => SIGNS[action]);
    const table = `<div id="${id}Tools" hidden>${signs.map(([caption, action]) => `<a class="grid-${SIGNS[action]}">${caption}</a>`).join('')}</div>
      <table id="${id}" class="tarn-datagrid" data-role="table" tarnic-options="toolItemObjectID:'#${id}Tools',${translated(options)}"><thead><tr>
      ${columns.map((column) => `<th tarnic-options="${translated(column)}"></th>`).join('')}</tr></thead></table>`;
    // A grid with a parent gets no page of its own, so that it can stand as the detail in the page
    // of a form.
    return options.includes('parentObject') ? table : page(id, table);
  },
  form(id, options, fields, detail = '') {
    // A single field with an operator makes the whole form a query.
    const isQuery = fields.some(([, own]) => own.includes('operator'));
    const field = ([name, own, [type, more = '', tag = 'input', inside = ''] = ['']]: FormField): string => {
      // A query field gets a fixed condition in place of its own options, which are not translated
      // at all.
      const says = isQuery ? `queryField:'${name}',condition:'%',dataType:'string'` : `field:'${name}',${translated(own)}`;
      const marker = type && `class="tarn-${type}"`;
      // The id joins form and field, as in dfProductName, and field() below finds the control by
      // it.
      const control = `<${tag} id="${id}${name}" ${marker} tarnic-options="${says},${more}">${tag.startsWith('input') ? '' : `${inside}</${tag}>`}`;
      return `<div data-role="fieldcontain"><label for="${id}${name}">${name}</label>${control}</div>`;
    };
    const form = `<div id="${id}" class="tarn-${isQuery ? 'query' : 'form'}" tarnic-options="${translated(options)}">${fields.map(field).join('')}</div>`;
    return page(id, form + detail);
  },
  messages: () =>
    popups()
      .find('p')
      .get()
      .map(({ textContent }) => `${textContent}`),
  answer(button) {
    const popup = popups().not('.is-still').last();
    const [choice] = popup.find(`.popup-${button}`).get();
    // Where the pop-up has no such button, a press on its shade has to do, whichever answer was
    // asked for.
    return choice ?? popup.next('.ui-popup-shade').get(0);
  },
  isOpen: (form) => !!form.closest('.ui-page-active'),
  isCovered: () => !!$('.ui-loading, .is-still').length, // the second press of a double tap isn't meant for a pop-up
  tidy() {
    for (const popup of popups().get()) closePopup(popup);
    if (window.location.href !== here) window.history.replaceState(null, '', here);
  },
  starts(controls) {
    // User.shows names the form among its controls and so goes to the grid's page; User.misses
    // names only the grid, which is then called again where it stands.
    if (controls.includes('form')) changePage('#dgPage');
    else ($('#dg') as unknown as { datagrid(options: object): void }).datagrid({});
  },
  field: (form, name) => $(`#${form}${name}`),
  button: (form, name) => $(`#${form} .form-${name === 'close' ? 'cancel' : 'ok'}`),
  tool: (caption) => $(`a:visible:contains(${caption})`),
  command: (row, name) => row.find(`.grid-${COMMANDS[name]}`),
  page: (sign) => $(`.grid-${SIGNS[sign]}:visible`),
};
