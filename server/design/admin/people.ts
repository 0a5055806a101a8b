// The administration pages for users, groups and roles.
import { type Button, type Column, choices, type Field, formDialog, grid, page, search, tools } from './markup.ts';
import { asks, GROUPS, groupColumns, membership, roleColumns, USERS, userColumns } from './members.ts';

/** Adds, changes and deletes the rows of a grid by its edit form. */
const rowTools = (id: string, ...record: string[]): Button[] => [
  ['Add', 'add', `security.insertGrid(${[`'#${id}'`, ...record]})`],
  ['Edit', 'edit', `security.editGrid('#${id}')`],
  ['Delete', 'delete', `security.deleteGrid('#${id}')`],
  ['Refresh', 'reload', `security.reloadGrid('#${id}')`],
];
/**
 * The id is pasted into the save call as a selector, and a grid names the same dialog in its
 * `editForm` option. Both are plain strings that nothing compares, so they must be changed
 * together: 'editUser' here answers to `editForm:'#editUser'` in the grid of users.
 */
const editForm = (id: string, title: string, fields: Field[]): string =>
  formDialog(id, title, fields, ['Save', '', `security.submitForm('#${id}')`]);

/**
 * The string is built once, when the module loads, so it is the same for whoever asks. The
 * password has a field in the form but no column in the grid. The search dialog is made with
 * formDialog directly, because its button has to name both the dialog and the grid it filters,
 * whereas editForm would write a submitForm call with one id.
 */
const users = page(
  [
    [
      "region:'center'",
      grid({
        id: 'gridUser',
        title: 'Users',
        asks: asks('USERS'),
        options: "editForm:'#editUser',onLoad:security.onDataGridLoadSuccess",
        tools: tools(
          ...rowTools('gridUser'),
          ['Search', 'search', "security.openQuery('#queryUser')"],
          ['Activate all', 'ok', 'security.batchActivate()'],
        ),
        columns: [
          ['USERID', 'User', 75],
          ['USERNAME', 'Full name', 125],
          ['EMAIL', 'E-mail', 200],
          ['ROLE', 'Role in workflows', 145],
          ['USERTYPE', 'Type', 80, 'formatter:security.formatUserType'],
          ['EXPIRYDATE', 'Valid until', 95, 'formatter:security.formatExpiryDate'],
          ['LASTDATE', 'Last log-on', 165, 'formatter:security.formatLogonDatetime'],
        ],
      }),
    ],
  ],
  editForm('editUser', 'User', [
    ['USERID', 'User', 'textbox', 'required:true'],
    ['USERNAME', 'Full name', 'textbox', 'required:true'],
    ['PASSWORD', 'New password', 'textbox', "hidden:'other'"],
    ['EMAIL', 'E-mail'],
    ['ROLE', 'Role in workflows', 'combobox', GROUPS],
    ['USERTYPE', 'Type', 'combobox', choices({ '': 'User', S: 'Administrator', C: 'Cloud user', V: 'Inactive', X: 'Disabled' })],
    ['EXPIRYDATE', 'Valid until', 'datebox'],
  ]),
  formDialog(
    'queryUser',
    'Search',
    [
      ['USERID', 'User'],
      ['USERNAME', 'Full name'],
    ],
    ['Search', '', "security.queryForm('#queryUser', '#gridUser')"],
  ),
);

/**
 * Groups and roles are the same records, so both pages edit them with this dialog and differ in
 * the title alone. Its id is fixed because groupList writes `editForm:'#editGroup'` for both. The
 * two dialogs therefore share an id and must not end up in one page.
 */
const editGroup = (title: string): string =>
  editForm('editGroup', title, [
    ['GROUPID', title, 'textbox', 'required:true'],
    ['GROUPNAME', 'Name', 'textbox', 'required:true'],
  ]);

/** The groups at the left, and at the right what belongs to the selected one. */
const groupList = (
  id: string,
  title: string,
  columns: Column[],
  detail: string,
  more: { options?: string; tools?: string } = {},
): [string, string] => [
  "region:'west',width:'min(540px,42vw)',split:true",
  grid({
    ...{ id, title, asks: asks('GROUPS'), columns },
    options: `editForm:'#editGroup',detailGrid:'#${detail}',onLoad:security.onDataGridLoadSuccess,onSelect:security.onSelectGrid${more.options ?? ''}`,
    tools: tools(...rowTools(id)) + (more.tools ?? ''),
  }),
];

/**
 * The grid of members starts with `data:[]` and is tied to the list of groups by the detail id
 * passed to groupList. The dialog asks with the same command, GROUPUSERS, and the same columns,
 * but with ticks; membership turns the pair of names into `onLoad:security.onUserGridLoadSuccess`
 * and `security.saveUserForm('#dialogUserGroup')`.
 */
const groups = page(
  [
    groupList('gridGroup', 'Groups', groupColumns, 'gridGroupUser'),
    [
      "region:'center'",
      grid({
        ...{ id: 'gridGroupUser', title: 'Members', asks: asks('GROUPUSERS'), options: 'data:[]', columns: userColumns },
        tools: tools(['Members', 'menu-users', 'security.openUserForm()']),
      }),
    ],
  ],
  editGroup('Group'),
  membership('dialogUserGroup', 'gridUserGroup', 'Members', 'GROUPUSERS', ['onUserGridLoadSuccess', 'saveUserForm'], userColumns),
);

/**
 * The extra options start with a comma because groupList appends them directly after
 * `security.onSelectGrid`. The record given to rowTools makes the Add button call
 * `security.insertGrid('#gridAgent', security.getNewAgent())`, so a new agent's values are made at
 * the click. The form splits each date and its time into two fields, while the grid has one column
 * for both. The script at the end defines the global `searchRoles` that the search box is given by
 * name.
 */
const roles = page(
  [
    groupList('gridRole', 'Roles', roleColumns, 'gridAgent', {
      options: ',loadFilter:security.loadRoleFilter',
      tools: search('searchRoles', 'searchRole'),
    }),
    [
      "region:'center'",
      grid({
        ...{ id: 'gridAgent', title: 'Agents', asks: asks('AGENTS') },
        options:
          "data:[],editForm:'#editAgent',loadFilter:security.loadAgentFilter,onLoad:security.onDataGridLoadSuccess,rowStyler:security.styleAgent",
        tools: tools(...rowTools('gridAgent', 'security.getNewAgent()')),
        columns: [
          ['AGENT', 'Agent', 100],
          ['FLOW_DESC', 'Flow', 70],
          ['START_DATE', 'From', 130, 'formatter:security.formatStartDatetime'],
          ['END_DATE', 'Until', 130, 'formatter:security.formatEndDatetime'],
          ['PAR_AGENT', 'Alongside', 100, 'formatter:security.formartParAgent'],
        ],
      }),
    ],
  ],
  editGroup('Role'),
  editForm('editAgent', 'Agent', [
    ['ROLE_ID', 'Role', 'combobox', `required:true,editable:false,${GROUPS}`],
    ['AGENT', 'Agent', 'combobox', `required:true,${USERS}`],
    ['FLOW_DESC', 'Flow (* for all)', 'textbox', 'required:true'],
    ['START_DATE', 'Starts on', 'datebox', 'required:true'],
    ['START_TIME', 'Starts at', 'textbox', 'required:true'],
    ['END_DATE', 'Ends on', 'datebox', 'required:true'],
    ['END_TIME', 'Ends at', 'textbox', 'required:true'],
    ['PAR_AGENT', 'Alongside', 'combobox', choices({ Y: 'Yes', N: 'No' })],
  ]),
  "<script>var searchRoles = function () { security.reloadGrid('#gridRole'); };</script>",
);

/**
 * The keys are the names by which administrationPage finds a page, so renaming one of these
 * constants also renames its page.
 */
export const peoplePages = { users, groups, roles };
