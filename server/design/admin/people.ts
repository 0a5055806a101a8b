// The administration pages for people: users, groups, roles, and what they find in the menu.
import { signs } from '../../data/menus.ts';
import {
  type Button,
  type Column,
  choices,
  chosenFrom,
  dialog,
  type Field,
  form,
  formDialog,
  grid,
  page,
  search,
  steps,
  tools,
  tree,
} from './markup.ts';

const asks = (command: string): string => `type:'security',mode:'load',command:'${command}'`;
const GROUPS = chosenFrom(asks('GROUPS'), 'GROUPID', 'GROUPNAME');
const USERS = chosenFrom(asks('USERS'), 'USERID', 'USERNAME');

/** Adds, changes and deletes the rows of a grid by its edit form. */
const rowTools = (id: string, ...record: string[]): Button[] => [
  ['Add', 'add', `security.insertGrid(${[`'#${id}'`, ...record]})`],
  ['Edit', 'edit', `security.editGrid('#${id}')`],
  ['Delete', 'delete', `security.deleteGrid('#${id}')`],
  ['Refresh', 'reload', `security.reloadGrid('#${id}')`],
];
const editForm = (id: string, title: string, fields: Field[]): string =>
  formDialog(id, title, fields, ['Save', '', `security.submitForm('#${id}')`]);

/** Ticks say who or what belongs to the record that is shown. */
const membership = (dialogId: string, id: string, title: string, command: string, [loaded, save]: string[], columns: Column[]): string =>
  dialog(
    dialogId,
    title,
    grid({ id, title, asks: asks(command), options: `data:[],onLoad:security.${loaded}`, ticks: true, columns }),
    steps(['Save', '', `security.${save}('#${dialogId}')`], ['Cancel', '', `design.closeForm('#${dialogId}')`]),
    'width:560,height:560',
  );

const groupColumns: Column[] = [
  ['GROUPID', 'Group', 140],
  ['GROUPNAME', 'Name', 220],
];
const userColumns: Column[] = [
  ['USERID', 'User', 120],
  ['USERNAME', 'Full name', 200],
];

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
          ...userColumns,
          ['EMAIL', 'E-mail', 240],
          ['ROLE', 'Role in workflows', 130],
          ['USERTYPE', 'Type', 110, 'formatter:security.formatUserType'],
          ['EXPIRYDATE', 'Valid until', 110, 'formatter:security.formatExpiryDate'],
          ['LASTDATE', 'Last log-on', 150, 'formatter:security.formatLogonDatetime'],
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

const editGroup = editForm('editGroup', 'Group', [
  ['GROUPID', 'Group', 'textbox', 'required:true'],
  ['GROUPNAME', 'Name', 'textbox', 'required:true'],
]);

/** The groups at the left, and at the right what belongs to the selected one. */
const groupList = (id: string, title: string, detail: string, more: { options?: string; tools?: string } = {}): [string, string] => [
  "region:'west',width:'min(540px,42vw)',split:true",
  grid({
    ...{ id, title, asks: asks('GROUPS'), columns: groupColumns },
    options: `editForm:'#editGroup',detailGrid:'#${detail}',onLoad:security.onDataGridLoadSuccess,onSelect:security.onSelectGrid${more.options ?? ''}`,
    tools: tools(...rowTools(id)) + (more.tools ?? ''),
  }),
];

const groups = page(
  [
    groupList('gridGroup', 'Groups', 'gridGroupUser'),
    [
      "region:'center'",
      grid({
        ...{ id: 'gridGroupUser', title: 'Members', asks: asks('GROUPUSERS'), options: 'data:[]', columns: userColumns },
        tools: tools(['Members', 'menu-users', 'security.openUserForm()']),
      }),
    ],
  ],
  editGroup,
  membership('dialogUserGroup', 'gridUserGroup', 'Members', 'GROUPUSERS', ['onUserGridLoadSuccess', 'saveUserForm'], userColumns),
);

const roles = page(
  [
    groupList('gridRole', 'Roles', 'gridAgent', {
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
          ['AGENT', 'Agent', 120],
          ['FLOW_DESC', 'Flow', 120],
          ['START_DATE', 'From', 150, 'formatter:security.formatStartDatetime'],
          ['END_DATE', 'Until', 150, 'formatter:security.formatEndDatetime'],
          ['PAR_AGENT', 'Alongside', 90, 'formatter:security.formartParAgent'],
        ],
      }),
    ],
  ],
  editGroup,
  editForm('editAgent', 'Agent', [
    ['ROLE_ID', 'Role', 'combobox', `required:true,editable:false,${GROUPS}`],
    ['AGENT', 'Agent', 'combobox', `required:true,${USERS}`],
    ['FLOW_DESC', 'Flow', 'textbox', 'required:true'],
    ['START_DATE', 'From', 'datebox', 'required:true'],
    ['START_TIME', 'At', 'textbox', 'required:true'],
    ['END_DATE', 'Until', 'datebox', 'required:true'],
    ['END_TIME', 'At', 'textbox', 'required:true'],
    ['PAR_AGENT', 'Alongside', 'combobox', choices({ Y: 'Yes', N: 'No' })],
  ]),
  "<script>var searchRoles = function () { security.reloadGrid('#gridRole'); };</script>",
);

interface TreePage {
  id: string;
  title: string;
  command: string;
  options: string;
  /** What a new record begins with, as script. */
  record: string;
  /** The fields of key, caption and parent. */
  links: [key: string, caption: string, parent: string];
  /** Of nodes that have chosen no sign. */
  iconCls: string;
  fields: Field[];
  searches?: string;
  /** What else can be done with the selected record. */
  more?: Button[];
}

/** A tree at the left, and beside it the record of the selected node. */
function treeRegions({
  id,
  title,
  command,
  options,
  record,
  links,
  iconCls,
  fields,
  searches = '',
  more = [],
}: TreePage): [string, string][] {
  const both = `'#formNode', '#${id}'`;
  const names = [...links, iconCls].map((name) => `'${name}'`).join(', ');
  const node = `editForm:'#formNode',onLoad:security.onTreeLoadSuccess,onSelect:security.onTreeSelect,${options}`;
  const add = `security.addTreeNode(${both}, ${record}, '${links[2]}')`;
  return [
    [
      "region:'west',width:'min(460px,36vw)',split:true",
      `<div class="datagrid-toolbar"><span id="divAED">${tools(
        ['Add', 'add', `$('#${id}').tree('select');${add}`],
        ['Add below', 'add', add],
        ['Edit', 'edit', `security.editTreeNode(${both})`],
        ['Delete', 'delete', `security.deleteTreeNode(${both})`],
        ...more,
      )}</span></div>${searches && `<div class="datagrid-toolbar">${searches}</div>`}${tree(id, title, `type:'security',mode:'load',command:'${command}'`, node)}`,
    ],
    [
      "region:'center'",
      `${form('formNode', fields)}<div id="divSC" class="admin-steps">${steps(
        ['Save', '', `security.saveTreeNode(${both}, ${names})`],
        ['Cancel', '', `security.cancelTreeNode('#${id}')`],
      )}</div>`,
    ],
  ];
}

/** An entry has a caption in each language, the administrator's own first. */
export const menus = (own: string): string => {
  const captions = ['English', '繁體中文', '简体中文'].map((language, i): Field => [`CAPTION${i}`, language]);
  return page(
    treeRegions({
      ...{ id: 'treeMN', title: 'Menu', command: 'MENUS', options: '', iconCls: 'icon-menu-page' },
      record: "{ MODULETYPE: 'B' }",
      links: ['MENUID', own, 'PARENT'],
      fields: [
        [`${own}#Caption`, 'Caption', 'textbox', 'required:true'],
        ...captions.filter(([name]) => name !== own),
        [
          'FORM',
          'Page',
          'combotree',
          `url:'../design',queryParams:{type:'menu',mode:'tree'},loadFilter:security.loadFormFilter,onLoad:showPages,onClick:security.onFormClick`,
        ],
        ['MODULETYPE', 'Kind', 'combobox', choices({ B: 'Responsive page', J: 'Desktop page', R: 'Report' })],
        [
          'IMAGEURL',
          'Icon',
          'combobox',
          `editable:false,textField:'value',data:[${Object.keys(signs).map((sign) => `{value:'${sign}'}`)}],formatter:security.formatIcon`,
        ],
        ['ITEMPARAM', 'Parameters', 'textbox', "icons:[{iconCls:'icon-edit',text:'Edit',handler:security.onParamClickIcon}]"],
      ],
      more: [['Access', 'key', "security.openAccessForm('#dialogAccess')"]],
    }),
    formDialog(
      'editParam',
      'Parameters',
      [
        ['NAVIGATOR_MODE', 'Mode', 'combobox', choices({ 0: 'View', 1: 'Add', 2: 'Edit', 3: 'Query' })],
        ['XomlName', 'Flow'],
        ['REPORT_ID', 'Report'],
      ],
      ['OK', '', "security.submitParam('#editParam')"],
    ),
    membership('dialogAccess', 'gridAccess', 'Access', 'MENUGROUPS', ['onAccessGridLoadSuccess', 'saveAccessForm'], groupColumns),
    `<script>var showPages = function (node, folders) {
      if (!node) folders.forEach(function (folder) { $(this).tree('expand', folder); }, this);
    };</script>`,
  );
};

const organisation = page(
  [
    ...treeRegions({
      ...{ id: 'treeOrg', title: 'Organisation', command: 'ORGANISATION', iconCls: 'icon-menu-users' },
      options: "detailGrid:'#gridOrgRole',onBeforeLoad:security.onOrgTreeBeforeLoad,onLoadError:security.onOrgTreeLoadError",
      record: "{ ORG_KIND: $('#comboOrgKind').combobox('getValue') }",
      links: ['ORG_NO', 'ORG_DESC', 'UPPER_ORG'],
      searches: `<input id="comboOrgKind" class="desktop-combobox" aria-label="Kind" data-options="width:110,value:'0',${choices({ 0: 'Company', 1: 'Projects' })},onSelect:security.onOrgKindComboSelect">${search('security.searchOrg')}`,
      fields: [
        ['ORG_DESC#Caption', 'Name', 'textbox', 'required:true'],
        ['ORG_MAN', 'Manager', 'combobox', USERS],
      ],
    }),
    [
      "region:'east',width:'min(360px,27vw)',split:true",
      grid({
        ...{ id: 'gridOrgRole', title: 'Roles', asks: asks('ORGROLES'), options: 'data:[]', columns: groupColumns },
        tools: tools(['Roles', 'menu-users', 'security.openRoleForm()']),
      }),
    ],
  ],
  membership('dialogRoleOrg', 'gridRoleOrg', 'Roles', 'ORGROLES', ['onRoleGridLoadSuccess', 'saveRoleForm'], groupColumns),
);

export const peoplePages = { users, groups, roles, organisation };
