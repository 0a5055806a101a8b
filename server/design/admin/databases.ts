// The administration pages for databases.
import { markup } from '../../documents/table.ts';
import { BODY, choices, FIRST, type Field, FOOT, foot, form, formDialog, page, steps, tools, tree } from './markup.ts';

/**
 * choices turns each entry into a value and a text, so sql is what the form holds while "SQL
 * Server" is what the user reads. The list can't be typed into.
 */
const connectionTypes = choices({ sql: 'SQL Server', oracle: 'Oracle', mysql: 'MySQL', odbc: 'ODBC' });
/**
 * Both the page of databases and that of the system's own database use these fields. A page with
 * them also needs the connectionParts dialog, which the Edit icon is for. The width of 420 follows
 * the 300 that field writes for every input, and in an object literal the later one counts.
 */
const connection: Field[] = [
  [
    'conn_str',
    'Connection',
    'textbox',
    "required:true,width:420,icons:[{iconCls:'icon-edit',text:'Edit',handler:database.onConnStrClickIcon}]",
  ],
  ['type', 'Type', 'combobox', connectionTypes],
];

/** Puts a connection string together. */
const connectionParts = formDialog(
  'editConnStr',
  'Connection',
  [
    ['server', 'Server'],
    ['database', 'Database'],
    ['uid', 'User'],
    ['pwd', 'Password', 'textbox', "hidden:'other'"],
    ['#editConnStr_dbcb', 'Create this database, too', 'checkbox'],
  ],
  ['OK', '', "database.submitConnStr('#editConnStr')"],
);

/**
 * The buttons name functions of the page's script as text, so renaming one there breaks the button
 * without any type error here. The field "setting" has no title: its row is hidden, but its input
 * remains part of the form.
 */
export const databases = page(
  [
    [
      "region:'west',width:500,split:true",
      `<div class="datagrid-toolbar"><span id="divAED">${tools(
        ['Add', 'add', 'database.addDBNode()'],
        ['Edit', 'edit', 'database.editDBNode()'],
        ['Delete', 'delete', 'database.deleteDBNode()'],
        ['Test', 'ok', 'database.testConnection()'],
        ['Create system tables', 'table', 'database.createSystemTable()'],
      )}</span></div>${tree('treeDB', 'Databases', "type:'database',mode:'load'", `${FIRST},onSelect:database.onDBTreeSelect`)}`,
    ],
    [
      BODY,
      `${form('formDB', [['name', 'Name', 'textbox', 'required:true'], ...connection, ['setting', '']])}
      <div id="divSC" class="admin-steps">${steps(['Save', '', 'database.saveDBNode()'], ['Cancel', '', 'database.cancelDBNode()'])}</div>`,
    ],
  ],
  connectionParts,
);

/**
 * This tree has the same id as the one on the page of databases, so the two can't share one
 * document. It passes no options, so unlike there no first node is chosen on loading.
 */
export const cloud = page([
  [
    BODY,
    `<div class="datagrid-toolbar">${tools(
      ['Add', 'add', 'database.addCloudDBNode()'],
      ['Delete', 'delete', 'database.deleteCloudDBNode()'],
    )}</div>${tree('treeDB', 'Cloud databases', "type:'database',mode:'loadCloud'", '')}`,
  ],
]);

/** The system's own database; the password of whoever saves it is the key. */
export const system = (entry: Record<string, string>): string => {
  // "#key" gives the input an id but no name, so the filling below passes it by, even if entry has
  // a key.
  const fields: Field[] = [...connection, ['#key', 'Your password', 'textbox', 'required:true,hidden:true']];
  // Values are put in behind each name attribute: with type "oracle" the input gets name="type"
  // value="oracle", and a field missing from entry gets an empty value. This relies on field
  // writing names in double quotes.
  const filled = form('formAdmin', fields).replace(/name="(\w+)"/g, (all, name) => `${all} value="${markup(entry[name] ?? '')}"`);
  return page(
    [
      [BODY, filled],
      [FOOT, foot('database.saveAdmin()')],
    ],
    connectionParts,
  );
};
