// Pages for the desk, as their authors meet them. What is said of an option, an operation or a rule stands where that does.
import type { ReportOptions } from '../core/reportviewer/request';
import type { FieldOptions } from '../data/recordform/record';
import type { WhereItem } from '../data/records';
import type { SharedRules } from '../data/rules/validation';
import type { BoxOptions } from '../desktop/fields/checkbox';
import type { PickerOptions } from '../desktop/fields/datepicker';
import type { DrillOptions } from '../desktop/fields/drilldown';
import type { UploadOptions } from '../desktop/fields/fileupload';
import type { GridListOptions, ListOptions, TextboxOptions } from '../desktop/fields/kit';
import type { RefvalOptions } from '../desktop/fields/refval';
import type { ChoiceOptions } from '../desktop/fields/selectoptions';
import type { FormOptions } from '../desktop/form/types';
import type { cellFormats } from '../desktop/formats';
import type { DataColumn, DataOptions } from '../desktop/grid/types';
import type { Page } from '../desktop/page';
import type { PageDefaults } from '../desktop/rules';
import type { Flow } from '../desktop/workflow/members';
import type { Tool } from '../kit/desktop/box';
import type { ButtonOptions } from '../kit/desktop/button';
import type { Controls as Made } from '../kit/desktop/control';
import type { DialogOptions } from '../kit/desktop/dialog';
import type { DragOptions, DropOptions, ResizeOptions } from '../kit/desktop/drag';
import type { DateOptions } from '../kit/desktop/fields/datebox';
import type { FileOptions } from '../kit/desktop/fields/filebox';
import type { TextOptions } from '../kit/desktop/fields/frame';
import type { SliderOptions } from '../kit/desktop/fields/slider';
import type { NumberOptions, SearchOptions } from '../kit/desktop/fields/textbox';
import type { RowTool } from '../kit/desktop/grid';
import type { LayoutOptions, RegionOptions } from '../kit/desktop/layout';
import type { MenuEntry, MenuOptions } from '../kit/desktop/menu';
import type * as messages from '../kit/desktop/messages';
import type { PagerOptions } from '../kit/desktop/pager';
import type { PanelOptions } from '../kit/desktop/panel';
import type { progress } from '../kit/desktop/progress';
import type { BarOptions } from '../kit/desktop/progressbar';
import type { PropertyOptions } from '../kit/desktop/propertygrid';
import type { TabOptions, TabsOptions } from '../kit/desktop/tabStrip';
import type { TreeNode, TreeOptions } from '../kit/desktop/tree';
import type { ComboTreeOptions } from '../kit/desktop/tree/combotree';
import type { Each, Told } from './told';

/** Without what all controls have in common. */
type Own<Name extends keyof Made, Options, Like extends string = never> = Told<
  Options,
  Omit<Made[Name], 'options' | 'init' | 'parseOptions'>,
  Like
>;

/** What scripts may call on any field. */
type Shared = Pick<Made['refval'], 'getValue' | 'setValue' | 'clear' | 'readonly' | 'enable' | 'disable' | 'validate' | 'resize'>;

/** Only plain texts are typed where scripts may listen. */
type Field<Name extends keyof Made, Options, Like extends string = 'fields'> = Told<
  Options,
  Omit<Made[Name], 'options' | 'init' | 'parseOptions' | 'textbox' | 'getText'>,
  Like
>;

/**
 * These pages are for people at a desk, who have them in tabs of the main page, `/main`. They are markup.
 *
 * - A class makes an element a control, and its `data-options` configure it: `name:value`, parted by commas. Texts stand in single quotes, and a
 *   quote within them is written `\'`.
 * - A function of the page is named without quotes, `onLoad:showSum`. It is a global one, `function showSum(answer) {…}`, and `this` is the control.
 * - Scripts run the operations of a control by their names, with one argument at most: `$('#orders').datagrid('load',{page:2})`. The operation `options`
 *   gives the options, which may be changed. Called with a record, a control takes other options: `$('#orders').datagrid({striped:true})`.
 * - The tag of `scripts/page.js` stands for all scripts that the markup needs. It names the script of a control that only a script of yours makes:
 *   `data-with="desktoptree"`. `data-page="desktop-flow"` is for pages with work items.
 * - Signs are classes, `iconCls:'icon-add'`. `/client/kit.html` shows them all, and every control in every state.
 * - `captions.js` has the words of the sample pages in Chinese. A page without it says `setLocale(localStorage.langCode)`.
 * - "module.command" names a source of the server's. Those of the sample data stand in `server/data/commands.ts`, and their fields in
 *   `server/data/sample.ts`.
 *
 * This page has a list, a form with a lookup, a date and a check, and the form's details. Once you are logged on, it opens at `/client/sample.html`, and
 * a copy of it in `server/pages/client/` under its own name. `deskPage('myPage', ['My page', '我的頁面', '我的页面'], 'tags')` among the `deskPages` in
 * `server/data/menus.ts` puts it into the menu.
 */
export interface Controls {
  /**
   * A table of rows that users sort, search and edit: in a form, or in place. Its columns are the cells of the header.
   *
   * - Its buttons stand in an element that `toolbar` names. Each is a `linkbutton`, whose `onclick` names an operation of the grid, or a function of the
   *   page: `onclick:'insert_row'`.
   * - Ctrl+S presses the button that saves, which has `onclick:'submit'`.
   * - `onInit:withFilter` with `function withFilter() { $(this).datagrid('enableFilter'); return true; }` lets users search in each column.
   * - A value that follows from others is written as soon as its row has been edited, `onUpdated:sumUp`, with
   *   `function sumUp(row) { $(this).datagrid('updateRow', {index:$(this).datagrid('getRowIndex',row), row:{AMOUNT:row.QUANTITY*row.PRICE}}); }`.
   * - A total in the form around its details is written whenever these change, by `onUpdated` and `onDeleted`:
   *   `$('#order').form('load',{TOTAL:$('#lines').datagrid('getTotal').AMOUNT})`.
   */
  datagrid: Own<'datagrid', DataOptions>;
  /**
   * One record in fields, with its details below them. A grid opens it, as its `editForm`: beside the list, or with the class `desktop-dialog` over it,
   * and then it has the options of a `dialog`, too. It is also the query in which users say what they look for, as a grid's `queryObj`. A form that
   * nothing names reads the records of its `remoteName` itself, one at a time; it has the class `desktop-panel`, too.
   *
   * - The fields stand in a `<table class="form-table">`: in one cell the label, `<span class="form-field">`, and in the next one the field's control,
   *   with the name of the field: `<input class="desktop-textbox" name="CITY">`. `colspan` gives a field more room.
   * - Scripts read the record by `$('#order').form('getRow').CITY`, and write fields by `$('#order').form('load',{CITY:'York'})`.
   * - Buttons with the classes `form-submit` and `form-close` save and close the form; `button` and `button-main` give them their looks. A `toolbar` may have these instead: `onclick:'submit'` and "close",
   *   and in a form that nothing names "insert_row", "edit_row" and "delete_row".
   * - A grid whose `parentObject` is the form shows the record's details.
   * - A query has no `remoteName`. Its labels say how their fields are compared, `data-options="field:'ORDER_DATE',operator:'>='"`, and its buttons have
   *   the classes `form-query` and `form-clear`; their words are the system's, in the user's language. `server/pages/client/customers.html` has one in a dialog. One that is always in
   *   sight stands over its list: in the regions "north" and "center" of a `layout`, where the list keeps the room that is left.
   */
  form: Own<'form', FormOptions>;
  /**
   * What the fields of a form have in common. Cells of a grid are edited with the same ones, and their options stand in the column's `editor` then.
   *
   * A control of your own can be a field, too: `$.fn.form.defaults.fieldTypes.push('stars')`. It has the operations `getValue` and `setValue`, and its element
   * the field's name as `textboxname`; an input beside that, of the class `textbox-value` and with the same `name`, holds the value.
   */
  fields: Told<Omit<TextOptions, 'icons'>, Shared>;

  /** A text: `<input class="desktop-textbox" name="REMARK" data-options="multiline:true,height:80">` */
  textbox: Own<'textbox', TextboxOptions, 'fields'>;
  /** A number: `<input class="desktop-numberbox" name="PRICE" data-options="min:0,precision:2">` */
  numberbox: Field<'numberbox', NumberOptions>;
  /**
   * A date, which is picked, and with `editable:true` also typed: `<input class="desktop-datepicker" name="ORDER_DATE" data-options="editable:true">`.
   * That holds in a grid, too: `editor:'datepicker'` takes no typing, and `editor:{type:'datepicker',options:{editable:true}}` does.
   */
  datepicker: Field<'datepicker', Omit<PickerOptions, 'icons' | 'onSelect'>>;
  /**
   * A drop-down list.
   *
   * ```html
   * <input class="desktop-combobox" name="EMPLOYEE_ID" data-options="remoteName:'sBasic.Employees',valueField:'EmployeeID',textField:'LastName'">
   * ```
   */
  combobox: Field<'combobox', Omit<ListOptions, 'icons' | 'idField'>>;
  /**
   * A lookup, for lists that are too long to drop down: the user types a code, or picks a row in a dialog. The field shows the row's text.
   *
   * ```html
   * <input class="desktop-refval" name="CUSTOMER_ID" data-options="remoteName:'sBasic.Customers',valueField:'CustomerID',textField:'CompanyName',
   *   panelTitle:'Customers',editable:true">
   * ```
   */
  refval: Field<'refval', RefvalOptions>;
  /**
   * One of a few choices, or several of them, that are ticked in a dialog.
   *
   * ```html
   * <input class="desktop-selectoptions" name="STATUS" data-options="items:[{value:'new',text:'New'},{value:'paid',text:'Paid'}],panelTitle:'Status'">
   * ```
   */
  selectoptions: Field<'selectoptions', ChoiceOptions, 'refval'>;
  /** A box for yes and no: `<input class="desktop-checkbox" name="URGENT" data-options="on:'Y',off:'N'">` */
  checkbox: Own<'checkbox', BoxOptions>;
  /** A file on the server: the field holds its name. `<input class="desktop-fileupload" name="ATTACHMENT" data-options="folder:'orders'">` */
  fileupload: Field<'fileupload', Omit<UploadOptions, 'icons'>>;
  /**
   * A drop-down list with columns.
   *
   * ```html
   * <input class="desktop-combogrid" name="EMPLOYEE_ID" data-options="remoteName:'sBasic.Employees',idField:'EmployeeID',textField:'LastName',
   *   columns:[{field:'LastName',title:'Name'},{field:'Title',title:'Title',width:160}]">
   * ```
   */
  combogrid: Field<'combogrid', Omit<GridListOptions, 'icons' | 'valueField' | 'formatter' | 'items'>, 'combobox'>;
  /**
   * A choice from a tree, which drops down.
   *
   * ```html
   * <input class="desktop-combotree" name="UNIT" data-options="data:[{id:'all',text:'All',children:[{id:'kiel',text:'Kiel'},{id:'malmo',text:'Malmö'}]}]">
   * ```
   */
  combotree: Field<'combotree', Omit<ComboTreeOptions, 'icons'>>;
  /** A number that is set by a slider: `<input class="desktop-slider" name="RATING" data-options="min:0,max:10,showTip:true">` */
  slider: Own<'slider', SliderOptions>;
  /**
   * A date whose value is the text that the user reads. In records take a `datepicker`, which stores dates in one form, however they are shown.
   * `<input class="desktop-datebox" name="DAY">`
   */
  datebox: Field<'datebox', Omit<DateOptions, 'icons'>>;
  /** A text to search for: `<input class="desktop-searchbox" data-options="searcher:find,prompt:'Find a customer'">` */
  searchbox: Field<'searchbox', Omit<SearchOptions, 'icons'>>;
  /** A file that goes to the server with the form in which it stands, when that is posted by a script. In records take a `fileupload`. */
  filebox: Field<'filebox', Omit<FileOptions, 'icons'>>;

  /** A button: `<button class="desktop-linkbutton" data-options="iconCls:'icon-print',onclick:printIt">Print</button>` */
  linkbutton: Own<'linkbutton', ButtonOptions>;
  /** A part of the page with a heading: `<div class="desktop-panel" data-options="title:'Notes',collapsible:true,width:400">…</div>` */
  panel: Own<'panel', PanelOptions>;
  /**
   * A part of the page that opens over it: `$('#note').dialog('open')`.
   *
   * ```html
   * <div id="note" class="desktop-dialog" data-options="title:'Note',width:400,closed:true,modal:true">Call before you deliver.</div>
   * ```
   */
  dialog: Own<'dialog', DialogOptions, 'panel'>;
  /**
   * Parts of the page beside each other, around a centre that takes the room that is left.
   *
   * ```html
   * <div class="desktop-layout" data-options="fit:true">
   *   <div data-options="region:'center'">The list</div>
   *   <div data-options="region:'east',title:'Order',width:500,split:true,below:1000">The form</div>
   * </div>
   * ```
   */
  layout: Own<'layout', LayoutOptions>;
  /**
   * Tabs. Each element in it is what stands below one.
   *
   * ```html
   * <div class="desktop-tabs"><div data-options="title:'Lines'">…</div><div data-options="title:'Notes',iconCls:'icon-edit'">…</div></div>
   * ```
   */
  tabs: Own<'tabs', TabsOptions>;
  /**
   * A menu that a script opens.
   *
   * ```html
   * <div id="more" class="desktop-menu" data-options="onClick:choose">
   *   <div data-options="name:'copy',iconCls:'icon-copy'">Copy</div><hr>
   *   <div data-options="name:'print',iconCls:'icon-print'">Print</div>
   * </div>
   * ```
   */
  menu: Own<'menu', MenuOptions>;

  /**
   * A link in each row of a grid to a page with what belongs to that row. It stands beside the grid, out of sight, and the column that shows the links
   * has `format:'drilldown',formatter:'formatValue'`. Where there are several, the column names one by its id: `format:'drilldown,#toOrders'`.
   *
   * ```html
   * <div class="desktop-drilldown" data-options="page:'PVQOrders.html',targetRemoteName:'sOrders.ORDERS',textField:'CustomerID',
   *   columns:[{field:'CustomerID',targetField:'CUSTOMER_ID'}]"></div>
   * ```
   */
  drilldown: Told<DrillOptions>;
  /**
   * A report that the server makes, shown on the page. As a `layout` it can have a form that asks what it is to show, as `server/pages/client/report.html`
   * has it.
   *
   * ```html
   * <div class="desktop-reportviewer" data-options="remoteName:'sOrders.ORDERS',reportName:'orderBook',visible:true,preload:true"></div>
   * ```
   */
  reportviewer: Own<'reportviewer', Omit<ReportOptions, 'fit' | 'width' | 'height' | 'queryParams'>>;

  /**
   * Rows below each other that open and close, such as the parts of an organisation.
   *
   * ```html
   * <ul class="desktop-tree" data-options="data:[{text:'Sales',children:[{text:'Orders'},{text:'Customers'}]}]"></ul>
   * ```
   */
  tree: Own<'tree', TreeOptions>;
  /**
   * Names and values in groups, each value edited by an editor of its own. It is a grid, and has the other options and operations of that.
   *
   * ```html
   * <table class="desktop-propertygrid" data-options="width:320,data:[{name:'Paper',value:'A4',group:'Print',editor:'text'},
   *   {name:'Copies',value:1,group:'Print',editor:'numberbox'}]"></table>
   * ```
   */
  propertygrid: Told<
    Pick<PropertyOptions, 'data' | 'showGroup' | 'columns' | 'onAfterEdit'>,
    Pick<Made['propertygrid'], 'editValue' | 'loadData'>
  >;
  /** The pages of a list that the page itself shows; a grid has its own: `<div class="desktop-pager" data-options="total:120,pageSize:10,onSelectPage:turn"></div>` */
  pager: Own<'pager', PagerOptions>;
  /** How far something is, in per cent: `<div class="desktop-progressbar" data-options="value:30,width:240"></div>` */
  progressbar: Own<'progressbar', BarOptions>;
  /** An element that users can move: `<div class="desktop-draggable" data-options="proxy:'clone'">Order 24150</div>` */
  draggable: Own<'draggable', DragOptions>;
  /** An element on which others can be dropped: `<div class="desktop-droppable" data-options="onDrop:plan">Monday</div>` */
  droppable: Own<'droppable', DropOptions>;
  /** An element whose width users can change by its right edge: `<div class="desktop-resizable" data-options="minWidth:200">…</div>` */
  resizable: Own<'resizable', ResizeOptions>;
}

/** What has options of its own within a control. */
export interface Parts {
  /** A column of the grid: `<th data-options="field:'City',width:110,sortable:true">City</th>` */
  'datagrid column': DataColumn;
  /** The label of a field: `<span class="form-field" data-options="field:'CITY'">City</span>`. What the field must hold says its control. */
  'form label': Pick<FieldOptions, 'field' | 'title' | 'defaultValue' | 'queryName' | 'operator' | 'dataType' | 'isNvarChar'>;
  /** A region is a `panel`, and has the options of that as well: `<div data-options="region:'west',width:200">…</div>` */
  'layout region': Omit<RegionOptions, keyof PanelOptions>;
  /** A tab: `<div data-options="title:'Lines',closable:true">…</div>` */
  'tabs tab': TabOptions;
  /** An entry of the menu: `<div data-options="name:'copy',iconCls:'icon-copy'">Copy</div>` */
  'menu entry': MenuEntry;
}

/** What scripts of the page may call as `$.name`, and replace by functions of their own. */
export type Helpers = Page & Pick<JQueryStatic, 'createObj' | 'parseOptions'>;

interface Progress {
  /** Covers the page while something must end before the user goes on: `const box=$.messages.progress('1/3')`, then `box.close()`. */
  progress: typeof progress;
}

/** What scripts may call on objects of their own. */
export interface Objects {
  /** Messages and questions with promises: `$.messages.confirm('Delete it?').then(function(agrees){…})`. */
  '$.messages': Pick<typeof messages, 'alert' | 'confirm' | 'prompt'> & Progress;
  /**
   * Work items, on pages of the kind "desktop-flow". The item that a page was opened for is `$.getEncryptParameters()`; `done` runs with a result whose
   * `Status` is "Normal" or "Exception", and whose `Message` says why. Pages may put functions of their own in the place of these, which the buttons and
   * dialogs then run: `flow.formatStatus=myStatus`.
   */
  flow: Flow;
}

/** They stand in `defaultValue`, and give a new record its values: `defaultValue:'constant[\'N\']'`. */
export type Defaults = PageDefaults;

/** They stand in `validType`: `validType:'maxLength[200]'`. An empty value passes all of them; `required` asks for one. */
export type Checks = SharedRules;

/** They stand in the `format` of a grid's column, with `formatter:'formatValue'`, and scripts write a value by them with `$.getFormatValue(value,'N2')`. */
export type Formats = typeof cellFormats;

/** What several options take. */
export interface Records {
  /** One of the conditions that rows must meet. */
  condition: WhereItem;
  /** A node of a tree. */
  node: TreeNode;
  /** A button in the rows of a grid. */
  'row tool': RowTool;
  /** A sign that can be pressed. */
  sign: Tool;
}

/** A control that is missing above does not compile. */
export type Complete = Each<keyof Made, Controls>;
