// The administration pages for the system itself: settings, column definitions, log, locks, messages and fonts.
import { languages } from '../../data/texts.ts';
import {
  BODY,
  type Column,
  choices,
  dialog,
  FIRST,
  FOOT,
  foot,
  form,
  formDialog,
  grid,
  page,
  search,
  steps,
  tools,
  tree,
} from './markup.ts';

/**
 * Object keys are strings, so the choices stand for the texts 'true' and 'false', not for
 * booleans.
 */
const yesNo = choices({ true: 'Yes', false: 'No' });

/** Rows that are entered in place. */
const rows = (id: string, title: string, names: Record<string, string>): string =>
  `<section>${grid({
    ...{ id, title, options: `title:'${title}',onClickRow:global.onClickRow` },
    tools: tools(['Add', 'add', `global.insertGrid('#${id}')`], ['Delete', 'delete', `global.deleteGrid('#${id}')`]),
    columns: Object.entries(names).map(([field, name]) => [field, name, 140, "editor:{type:'text',options:{required:true}}"]),
  })}</section>`;

/**
 * Options of a field that is not typed into but changed by its icon. `opens('onEmailClickButton')`
 * gives
 * `editable:false,icons:[{iconCls:'icon-edit',text:'Edit',handler:global.onEmailClickButton}]`.
 * The handler is a name without parentheses; with them it would run as soon as the options are
 * evaluated.
 */
const opens = (handler: string, icon = 'edit', text = 'Edit'): string =>
  `editable:false,icons:[{iconCls:'icon-${icon}',text:'${text}',handler:global.${handler}}]`;

/**
 * The form and both grids are saved together by the one step at the foot, while the dialogs for
 * mail and maps hand their values to functions of their own, submitEmail and submitMap. The grids
 * made by rows name no request, so their rows have to be filled in by script. Each entry of the
 * names becomes a required text column: `url: 'Address'` turns into the field 'url' with the
 * heading 'Address'.
 */
const settings = page(
  [
    [
      "region:'west',width:560",
      form('formGlobal', [
        ['assignDatabase', 'Run with the chosen database', 'combobox', yesNo],
        ['assignSolution', 'Run with the chosen solution', 'combobox', yesNo],
        ['publicKey#publicKey', 'Public key', 'textbox', opens('changeSecurityKey', 'reload', 'New key')],
        ['logonKey#logonKey', 'Log-on key', 'textbox', opens('changeLogonKey', 'reload', 'New key')],
        ['#email', 'Mail server', 'textbox', opens('onEmailClickButton')],
        ['#map', 'Maps', 'textbox', opens('onMapClickButton')],
      ]),
    ],
    [
      BODY,
      `<div class="admin-halves">${rows('gridRoute', 'Routes', { name: 'Name', url: 'Address' })}
      ${rows('gridNonlogon', 'Open without log-on', { url: 'Address', database: 'Database', solution: 'Solution' })}</div>`,
    ],
    [FOOT, foot('global.saveGlobalConfig()')],
  ],
  formDialog(
    'editEmail',
    'Mail server',
    [
      ['host', 'Server'],
      ['port', 'Port', 'numberbox', 'precision:0'],
      ['user', 'User'],
      ['password', 'Password', 'textbox', "hidden:'other'"],
      ['ssl', 'Encrypted', 'checkbox'],
    ],
    ['OK', '', "global.submitEmail('#editEmail')"],
  ),
  formDialog(
    'editMap',
    'Maps',
    [
      ['type#editMap_type', 'Service', 'combobox', choices({ google: 'Google Map', baidu: '百度地图', qq: '腾讯地图', amap: '高德地图' })],
      ['key', 'Developer key'],
    ],
    ['OK', '', "global.submitMap('#editMap')"],
    ['Get a key', 'menu-link', 'global.registerMapKey()'],
  ),
);

/**
 * The tree lists just the tables that have definitions already, so a table without any is brought
 * in through the dialog, which asks for the schema's tables instead. A double click there and the
 * OK step both run addColdef. The server's add leaves columns that are defined already as they
 * are, so adding a table again does not overwrite its captions. The checkbox writes 'Y' and 'N'
 * because the drafted definitions hold these. CAPTION4 to CAPTION6 exist in the table but are not
 * offered here. The return type `Column` keeps the mapped entries tuples.
 */
const coldefs = page(
  [
    [
      "region:'west',width:280,split:true",
      `<div class="datagrid-toolbar">${tools(
        ['Add', 'add', 'coldef.addCDNode()'],
        ['Delete', 'delete', 'coldef.deleteCDNode()'],
      )}</div>${tree('treeColdef', 'Tables', "type:'coldef',mode:'tables'", `${FIRST},loadFilter:coldef.coldefTreeFilter,onSelect:coldef.onColdefTreeSelect`)}`,
    ],
    [
      BODY,
      grid({
        ...{ id: 'gridColdef', title: 'Columns', asks: "type:'coldef',mode:'load'" },
        options: 'fitColumns:false,onClickRow:coldef.onColdefGridClickRow',
        columns: [
          ['FIELD_NAME', 'Column', 140, 'frozen:true'],
          ...Object.entries({ CAPTION: 'Caption', CAPTION1: 'English', CAPTION2: '繁體中文', CAPTION3: '简体中文' }).map(
            ([field, title]): Column => [field, title, 130, "editor:'text'"],
          ),
          ['SEQ', 'Sequence', 100, "editor:{type:'numberbox',options:{precision:0}}"],
          ['DEFAULT_VALUE', 'Default', 110, "editor:'text'"],
          ['CHECK_NULL', 'Required', 90, "editor:{type:'checkbox',options:{on:'Y',off:'N'}}"],
        ],
      }),
    ],
    [FOOT, foot('coldef.saveColdef()')],
  ],
  dialog(
    'dialogTable',
    'Tables',
    grid({
      ...{ id: 'gridTable', title: 'Tables', asks: "type:'schema',mode:'getTable'", columns: [['text', 'Table', 240]] },
      options: 'onDblClickRow:coldef.addColdef',
    }),
    steps(['OK', '', 'coldef.addColdef()'], ['Cancel', '', "design.closeForm('#dialogTable')"]),
    'width:360,height:440',
  ),
);

/**
 * The log is read in pages of 50 rows. The toolbar drives the dialog and the grid by their jQuery
 * plugins directly, so their ids are repeated inside those scripts and must follow a change of id.
 * What the log keeps is a setting apart from the search: it has its own form in the region at the
 * right, and its own save step.
 */
const log = page(
  [
    [
      BODY,
      grid({
        ...{ id: 'gridLog', title: 'Log', asks: "type:'log',mode:'rows'", options: 'pagination:true,pageSize:50' },
        tools: tools(['Search', 'search', "$('#queryLog').dialog('open')"], ['Refresh', 'reload', "$('#gridLog').datagrid('reload')"]),
        columns: [
          ['TYPE', 'Outcome', 80, "alignment:'center',formatter:log.formatLogType"],
          ['LOGTIME', 'Time', 165, 'formatter:log.formatDatetime'],
          ['USERID', 'User', 90],
          ['STYLE', 'Kind', 90, 'formatter:log.formatLogStyle'],
          ['TITLE', 'Request', 205],
        ],
      }),
    ],
    [
      "region:'east',title:'Settings',width:280",
      `${form('formLog', [['level', 'Keep', 'combobox', `width:180,${choices({ all: 'All requests', errors: 'Refused ones' })}`]])}
      <div class="admin-steps">${steps(['Save', '', 'log.saveLogConfig()'])}</div>`,
    ],
  ],
  formDialog(
    'queryLog',
    'Search',
    [
      ['USERID', 'User'],
      ['TYPE', 'Outcome', 'combobox', choices({ '': 'All', 0: 'Answered', 1: 'Wrong request', 3: 'Refused' })],
      ['STYLE', 'Kind', 'combobox', choices({ '': 'All', 0: 'System', 1: 'Provider', 2: 'CallMethod' })],
    ],
    ['Search', '', "log.queryForm('#queryLog', '#gridLog')"],
  ),
);

/**
 * Nothing is edited here, so the page has neither a foot nor dialogs. Release is called without
 * arguments and must find the grid and the ticked rows itself, whereas Refresh is told which grid
 * to load.
 */
const locks = page([
  [
    BODY,
    grid({
      ...{ id: 'gridRecordLock', title: 'Record locks', asks: "type:'recordlock',mode:'load'", ticks: true },
      tools: tools(['Release', 'undo', 'recordLock.release()'], ['Refresh', 'reload', "recordLock.reloadGrid('#gridRecordLock')"]),
      columns: [
        ['TABLE_NAME', 'Table', 160],
        ['KEYS', 'Record', 160],
        ['USERID', 'User', 120],
        ['LOCKTYPE', 'Kind', 120],
        ['LOCKTIME', 'Since', 160, 'formatter:recordLock.formatDatetime'],
      ],
    }),
  ],
]);

/**
 * Headings for the languages of messages. A code that is absent here still gets its column, headed
 * by the code itself, so this table does not decide which languages are shown.
 */
const LANGUAGES: Record<string, string> = { ENG: 'English', TRA: '繁體中文', SIM: '简体中文', HKG: '繁體中文 (香港)' };

/**
 * One column per entry of `languages`, and the code doubles as the field's name: 'ENG' becomes
 * `['ENG', 'English', 200, "editor:'text'"]`, so loaded rows must carry their texts under these
 * codes. MESSAGEID has no editor, since it identifies the row. Edits are sent by the step at the
 * foot.
 */
const messages = page([
  [
    BODY,
    grid({
      ...{ id: 'gridMessage', title: 'Messages', asks: "type:'message',mode:'load'", options: 'onClickRow:message.onGridClickRow' },
      tools: search('message.search'),
      columns: [['MESSAGEID', 'Message', 260], ...languages.map((name): Column => [name, LANGUAGES[name] ?? name, 200, "editor:'text'"])],
    }),
  ],
  [FOOT, foot('message.saveMessage()')],
]);

/**
 * Shared by the list of fonts and the dialog that offers the system's, so the answers to 'get' and
 * 'getSystem' both need `text` and `src` in their rows.
 */
const fontColumns: Column[] = [
  ['text', 'Font', 260, 'formatter:font.formatFont'],
  ['src', 'Source', 160, 'formatter:font.formatSrc'],
];
/**
 * Two grids with ticks: the page shows the fonts in use, and the dialog those that can be added
 * from the system. The dialog is not a form, so its Cancel step is written out and repeats the
 * dialog's id.
 */
const fonts = page(
  [
    [
      BODY,
      grid({
        ...{ id: 'gridFont', title: 'Fonts', asks: "type:'font',mode:'get'", ticks: true, columns: fontColumns },
        tools: tools(
          ['Add', 'add', 'font.openSystemFontDialog()'],
          ['Delete', 'delete', 'font.removeFont()'],
          ['Reset', 'undo', 'font.resetFont()'],
        ),
      }),
    ],
  ],
  dialog(
    'dialogSystemFont',
    'Fonts',
    grid({ id: 'gridSystemFont', title: 'Fonts', asks: "type:'font',mode:'getSystem'", ticks: true, columns: fontColumns }),
    steps(['OK', '', 'font.addFont()'], ['Cancel', '', "design.closeForm('#dialogSystemFont')"]),
    'width:520,height:480',
  ),
);

/**
 * These are spread last into the table of pages, so a key that an earlier group also has would
 * replace that page. The names 'menus' and 'system' are answered before the table is looked at,
 * and a page under either key here would not be reached.
 */
export const systemPages = { settings, coldefs, log, locks, messages, fonts };
