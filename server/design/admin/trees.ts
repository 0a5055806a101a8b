// The administration pages for records that form a tree: the app's menu and the organisation.
import { signs } from '../../data/menus.ts';
import { type Button, choices, type Field, form, formDialog, grid, page, search, steps, tools, tree } from './markup.ts';
import { asks, groupColumns, membership, roleColumns, USERS } from './members.ts';

/**
 * What differs between the two trees. treeRegions pastes these texts into scripts and options; the
 * id, command, links and icon class land between single quotes, so they must not contain one.
 */
interface TreePage {
  /**
   * Without the '#', which is added wherever a script selects the tree.
   */
  id: string;
  title: string;
  /**
   * What the server is asked for: 'MENUS' becomes `type:'security',mode:'load',command:'MENUS'`.
   */
  command: string;
  /**
   * Follows the options common to both trees, after a comma that is already there, so it must not
   * begin with one. It may be empty.
   */
  options: string;
  /** What a new record begins with, as script. */
  record: string;
  /** The fields of key, caption and parent. */
  links: [key: string, caption: string, parent: string];
  /** Of nodes that have chosen no sign. */
  iconCls: string;
  /**
   * One of them has to carry '#place', as in 'PARENT#place', because the tree's `placeField`
   * option points there.
   */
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
  // The leading arguments of the calls that add, edit, delete and save, form before tree:
  // `'#formNode', '#treeMN'` for the menu. Cancel takes the tree alone.
  const both = `'#formNode', '#${id}'`;
  // Arguments by position, so the order of links matters and the icon class comes last. The
  // organisation gives `'ORG_NO', 'ORG_DESC', 'UPPER_ORG', 'icon-menu-users'`.
  const names = [...links, iconCls].map((name) => `'${name}'`).join(', ');
  const node = `editForm:'#formNode',placeField:'#place',onLoad:security.onTreeLoadSuccess,onSelect:security.onTreeSelect,${options}`;
  // The record goes in unquoted, as script that is evaluated at the click. For the menu this is
  // `security.addTreeNode('#formNode', '#treeMN', { MODULETYPE: 'B' }, 'PARENT')`. Both add
  // buttons use it; 'Add' first calls the tree's select without a node, and 'Add below' leaves the
  // selection as it is.
  const add = `security.addTreeNode(${both}, ${record}, '${links[2]}')`;
  // Additional buttons widen the tree's limit from 40 to 50 hundredths of the window. An empty
  // `searches` yields an empty text, so no bare second toolbar appears.
  return [
    [
      `region:'west',width:'min(460px,${more.length ? 50 : 40}vw)',split:true`,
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
  // Captions count from 0 here, so English is CAPTION0, unlike in column definitions, where it is
  // CAPTION1. The administrator's own column becomes the required first field and is filtered out
  // of the rest, or it would appear twice: with 'CAPTION1' as own, CAPTION0 and CAPTION2 follow
  // it.
  const captions = ['English', '繁體中文', '简体中文'].map((language, i): Field => [`CAPTION${i}`, language]);
  return page(
    treeRegions({
      ...{ id: 'treeMN', title: 'Menu', command: 'MENUS', options: '', iconCls: 'icon-menu-page' },
      record: "{ MODULETYPE: 'B' }",
      links: ['MENUID', own, 'PARENT'],
      fields: [
        [`${own}#Caption`, 'Caption', 'textbox', 'required:true'],
        ...captions.filter(([name]) => name !== own),
        ['PARENT#place', 'Below', 'combotree'],
        [
          'FORM',
          'Page',
          'combotree',
          `url:'../design',queryParams:{type:'menu',mode:'tree'},loadFilter:pageFolders,onLoad:showPages,onClick:security.onFormClick`,
        ],
        ['MODULETYPE', 'Kind', 'combobox', choices({ B: 'Responsive page', J: 'Desktop page', A: 'Alternate page', R: 'Report' })],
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
    `<script>var pageFolders = function (nodes, parent) {
      return parent ? nodes : nodes.filter(function (node) { return ['client', 'bootstrap', 'semantic', 'report'].indexOf(node.id) >= 0; });
    };
    var showPages = function (node, folders) {
      if (!node) folders.forEach(function (folder) { $(this).tree('expand', folder); }, this);
    };</script>`,
  );
};

/**
 * Built once, as nothing in it depends on who asks. The box for the kind starts at '0', and a new
 * record reads its ORG_KIND from that box at the click, so it belongs to the kind chosen then. The
 * grid of roles starts empty and is tied to the tree by `detailGrid`; the dialog with ticks asks
 * with the same command, ORGROLES.
 */
export const organisation = page(
  [
    ...treeRegions({
      ...{ id: 'treeOrg', title: 'Organisation', command: 'ORGANISATION', iconCls: 'icon-menu-users' },
      options: "detailGrid:'#gridOrgRole',onBeforeLoad:security.onOrgTreeBeforeLoad,onLoadError:security.onOrgTreeLoadError",
      record: "{ ORG_KIND: $('#comboOrgKind').combobox('getValue') }",
      links: ['ORG_NO', 'ORG_DESC', 'UPPER_ORG'],
      searches: `<input id="comboOrgKind" class="desktop-combobox" aria-label="Kind" data-options="width:110,value:'0',${choices({ 0: 'Company', 1: 'Projects' })},onSelect:security.onOrgKindComboSelect">${search('security.searchOrg')}`,
      fields: [
        ['ORG_DESC#Caption', 'Name', 'textbox', 'required:true'],
        ['UPPER_ORG#place', 'Below', 'combotree'],
        ['ORG_MAN', 'Manager', 'combobox', USERS],
      ],
    }),
    [
      "region:'east',width:'min(360px,27vw)',split:true",
      grid({
        ...{ id: 'gridOrgRole', title: 'Roles', asks: asks('ORGROLES'), options: 'data:[]', columns: roleColumns },
        tools: tools(['Roles', 'menu-users', 'security.openRoleForm()']),
      }),
    ],
  ],
  membership('dialogRoleOrg', 'gridRoleOrg', 'Roles', 'ORGROLES', ['onRoleGridLoadSuccess', 'saveRoleForm'], roleColumns),
);
