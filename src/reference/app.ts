// The app's pages, as their authors meet them. What is said of an option, an operation or a rule stands where that does.
import type { CaptureOptions } from '../controls/capture';
import type { CardOptions } from '../controls/cards/state';
import type { ComboboxOptions } from '../controls/combobox';
import type { DateboxOptions } from '../controls/datebox';
import type { DateselectOptions } from '../controls/dateselect';
import type { GeolocationOptions } from '../controls/geolocation';
import type { GeomapOptions } from '../controls/geomap';
import type { MultiinputOptions } from '../controls/multiinput';
import type { PlaceOptions } from '../controls/place';
import type { QRcodeOptions } from '../controls/QRcode';
import type { RefvalOptions } from '../controls/refval';
import type { ScanOptions } from '../controls/scan';
import type { SelectoptionsOptions } from '../controls/selectoptions';
import type { SignatureOptions } from '../controls/signature';
import type { SliderOptions } from '../controls/slider';
import type { SwitchOptions } from '../controls/switch';
import type { TimeboxOptions } from '../controls/timebox';
import type { pageFormats } from '../core/adapter/formats';
import type { DEVICE_INPUTS } from '../core/adapter/start';
import type { CarouselOptions } from '../core/carousels';
import type { MoveOptions } from '../core/datagrid/moveDialog';
import type { ColumnOptions, GridOptions } from '../core/datagrid/types';
import type { ListOptions } from '../core/datalist/types';
import type { FormulaOptions } from '../core/fieldonblur';
import type { fieldTypes } from '../core/form';
import type { FieldOptions, FormOptions } from '../core/form/types';
import type { RemoteRules } from '../core/remoteRules';
import type { ReportOptions } from '../core/reportviewer/request';
import type { started } from '../core/responsive';
import type { PageRules } from '../core/rules';
import type { ScheduleOptions } from '../core/schedule/types';
import type { TreeOptions } from '../core/tree';
import type { UploadFieldOptions } from '../core/upload';
import type { WhereItem } from '../data/records';
import type { SharedRules } from '../data/rules/validation';
import type { calls } from '../kit/calls';
import type { FieldOps } from '../kit/control/registry';
import type { SendOptions } from '../kit/pushMessages';
import type { CarouselOptions as StripOptions } from '../variants/alternate/carousel';
import type { Options as QrCodeOptions } from '../variants/edition/tarnqrcode';
import type { FlowGridOptions } from '../workflow/lists/commands';
import type { Each, Told } from './told';

/** Without what all controls have in common, and without what is theirs alone. */
type Own<Options, Operations = object> = Told<Options, Omit<Operations, 'options' | 'init' | 'bindEvent'>>;
type Field<Options, Operations = object> = Own<Options, Omit<Operations, keyof FieldOps | 'loadData'>>;
/** Lists without masters, totals and an order of their own read fewer of the options that rows can have. */
type Simple<Options> = Omit<Options, 'parentTable' | 'parentRow' | 'relationKeys' | 'sort' | 'order' | 'totalColumns'>;

/**
 * These pages open in the app on phones, and in browsers. They are markup.
 *
 * - A class makes an element a control, and its `data-options` configure it: `name:value`, parted by commas. Texts stand in single quotes, and a
 *   quote within them is written `\'`.
 * - A function of the page is named without quotes, `onLoad:showSum`. It is a global one, `function showSum(answer) {…}`, and `this` is the control.
 * - Scripts run the operations of a control by their names, with one argument at most: `$('#dgOrders').datagrid('load',{page:2})`. The operation
 *   `options` gives the options, which may be changed.
 * - The tag of `scripts/page.js` stands for all scripts that the markup needs. It names the script of a control that only a script of yours makes:
 *   `data-with="schedule"`.
 * - Looks come from the page kit, Bootstrap 3: its classes, its icons and its twelve columns can be used all over the page.
 * - "module.command" names a source of the server's. Those of the sample data stand in `server/data/commands.ts`, and their fields in
 *   `server/data/sample.ts`.
 *
 * This page has a list, a form with a lookup, a date and a check, and the form's details. Once you are logged on, it opens at
 * `/PVQ/PVQSample.html`. A copy of it in `app/PVQ/` opens under its own name after the next `npm start`; `server/data/menus.ts` puts it into the menu.
 */
export interface Controls {
  /**
   * A table of rows that users page through, sort, search and edit: in a form of its own, or in place. Its columns are the cells of the header.
   *
   * - Buttons stand in a `<div class="datagrid-toolitem">` before the table. `data-options="onclick:'insert_row'"` names an operation of the grid,
   *   or a function of the page.
   * - The list of pages takes the `<ul class="pagination"></ul>` in the next `<div>` after the one around the table.
   * - Its looks are classes of the table: `table-bordered`, `table-hover`, `table-striped`, `table-condensed`, and `table-xsblock`, with which narrow
   *   screens show each row as a block.
   */
  datagrid: Own<GridOptions, GridOps>;
  /**
   * One record in fields, with its details below them. With the class `modal` it is a dialog that a grid or a list opens, as their `editForm`;
   * without it, it stands on the page. It is also the query in which users say what they look for, as a grid's `queryObj`. A form that nothing
   * names reads the records of its `remoteName` itself, one at a time.
   *
   * - A field is a `<label class="form-field">` in one `<div>`, and its control in the next one, `<div class="form-editor">`. The control has the
   *   class `form-control` and the field's name: `<input class="form-control" name="CITY">`, or one of the controls below.
   * - Scripts read and write a field by the operations of its control, `getValue`, `setValue` and `readonly`, and whichever control it has by
   *   `$('[name=CITY]').setValue('York')`.
   * - Buttons with the classes `form-submit` and `form-close` save and close the form.
   * - Fields stand side by side in a `<div class="row">`, each in a `<div class="form-group col-sm-6">`.
   * - A grid whose `parentObject` is the form shows the record's details.
   * - A query has no `remoteName`. Its labels say how their fields are compared, `data-options="field:'ORDER_DATE',operator:'>='"`, and its buttons have
   *   the classes `form-query` and `form-clear`; their words are the system's, in the user's language. `app/PVQ/PVQOrders.html` has one.
   * - A form that nothing names has its buttons in a `<div class="dataform-toolitem">`, as `app/PVQ/PVQFormEmployees.html` has them:
   *   `onclick:'edit_row'`, "insert_row", "delete_row", "submit" and "reload".
   */
  form: Own<FormOptions, FormOps>;

  /**
   * A drop-down list.
   *
   * ```html
   * <select class="form-control bootstrap-combobox" name="EMPLOYEE_ID"
   *   data-options="remoteName:'sBasic.Employees',valueField:'EmployeeID',textField:'LastName'"></select>
   * ```
   */
  combobox: Field<ComboboxOptions, ComboboxOps>;
  /**
   * A lookup, for lists that are too long to drop down: the user types a code, or picks a row in a dialog. The field shows the row's text.
   *
   * ```html
   * <input class="form-control bootstrap-refval" name="CUSTOMER_ID" data-options="remoteName:'sBasic.Customers',valueField:'CustomerID',
   *   textField:'CompanyName',panelTitle:'Customers',pageSize:10,queryMode:'fuzzy'">
   * ```
   */
  refval: Field<RefvalOptions, Pick<RefvalOps, 'setWhere'>>;
  /**
   * A few choices that are all in sight, of which one or several can be ticked.
   *
   * ```html
   * <input class="form-control bootstrap-selectoptions" name="DIRECTION"
   *   data-options="mode:'button',items:[{value:'in',text:'In'},{value:'out',text:'Out'}]">
   * ```
   */
  selectoptions: Field<SelectoptionsOptions, Omit<SelectoptionsOps, 'modal' | 'div' | 'textbox'>>;
  /** A date, typed or picked: `<input class="form-control bootstrap-datebox" name="ORDER_DATE">` */
  datebox: Field<DateboxOptions, Omit<DateboxOps, 'dateToChar8' | 'char8ToDate'>>;
  /** A time, typed or picked, stored as 09:30: `<input class="form-control bootstrap-timebox" name="TIME_FROM">` */
  timebox: Field<TimeboxOptions, TimeboxOps>;
  /**
   * A date that is chosen in lists of its year, month and day, for dates that lie far back. It always has a value.
   * `<input class="form-control bootstrap-dateselect" name="BirthDate" data-options="format:'yyyy-mm-dd',yearRangeFrom:-90,yearRangeTo:-15">`
   */
  dateselect: Field<DateselectOptions>;
  /**
   * A switch for yes and no.
   *
   * ```html
   * <input type="checkbox" class="form-control bootstrap-switch" name="URGENT"
   *   data-options="onText:'Yes',offText:'No',onValue:'Y',offValue:'N'">
   * ```
   */
  switch: Field<SwitchOptions, SwitchOps>;
  /** A number that is set by a slider: `<input class="form-control bootstrap-slider" name="RATING" data-options="min:0,max:10">` */
  slider: Field<SliderOptions, SliderOps>;
  /** One text in several boxes: `<input class="form-control bootstrap-multiinput" name="MACHINE" data-options="count:3,separator:'-'">` */
  multiinput: Field<MultiinputOptions, MultiinputOps>;
  /**
   * A file on the server: the field holds its name. Where nobody can change the field it shows the picture, or a link to the file.
   * `<input class="form-control bootstrap-fileupload" name="ATTACHMENT" data-options="folder:'orders',filter:'jpg|png|pdf',isAutoNum:true">`
   */
  fileupload: Field<UploadFieldOptions, FileuploadOps>;
  /** A signature that is drawn with a finger or the mouse: `<input class="form-control bootstrap-signature" name="SIGNATURE">` */
  signature: Field<SignatureOptions, SignatureOps>;
  /**
   * A photo: the device's camera takes it, the server keeps it, and the field holds its name.
   * `<input class="form-control bootstrap-capture" name="Photo" data-options="uploadFolder:'products'">`
   */
  capture: Field<CaptureOptions, CaptureOps>;
  /** A text that the device reads from a barcode or QR code: `<input class="form-control bootstrap-scan" name="Barcode">` */
  scan: Field<ScanOptions, ScanOps>;
  /**
   * A telephone number, with a button that calls it, or writes to it with `iconStyle="SMS"`.
   * `<input class="form-control bootstrap-call" name="Phone" iconStyle="Phone">`
   */
  call: Field<object>;
  /** Where the device is when the record is entered: `<input class="form-control bootstrap-geolocation" name="PLACE" data-options="geolocation:true">` */
  geolocation: Field<GeolocationOptions, Pick<GeolocationOps, 'load'>>;
  /** A place, with a button that enters where the device is: `<input class="form-control bootstrap-place" name="Address">` */
  place: Field<PlaceOptions, Pick<PlaceOps, 'open'>>;
  /**
   * A place on a small map, to look at. `settings.js` names the map service.
   * `<div class="form-control bootstrap-geomap" name="Position" data-options="height:180,level:13"></div>`
   */
  geomap: Field<GeomapOptions>;
  /** A value as a QR code, to look at: `<input class="form-control bootstrap-QRcode" name="VISIT_NO">` */
  QRcode: Field<QRcodeOptions>;

  /**
   * Fields that are computed from others. An expression knows the fields by their names, the totals of a grid (`dgLines.Total.AMOUNT`), numbers, texts,
   * `+ - * / %`, comparisons, `a ? b : c`, and the functions of `Math`. A total is there when its column has `total:'sum'` and the grid
   * `totalMode:'page'`.
   *
   * ```html
   * <table id="dgLines" class="bootstrap-datagrid table" data-options="remoteName:'sOrders.ORDER_LINES',parentObject:'dfOrder',totalMode:'page'">
   *   <thead><tr>
   *     <th data-options="field:'QUANTITY'">Quantity</th>
   *     <th data-options="field:'PRICE'">Price</th>
   *     <th data-options="field:'AMOUNT',total:'sum'">Amount</th>
   *   </tr></thead>
   * </table>
   * <div class="bootstrap-fieldonblur" data-options="bindingObject:'dgLines',columns:[{targetField:'AMOUNT',expression:'QUANTITY*PRICE'}]"></div>
   * <div class="bootstrap-fieldonblur" data-options="bindingObject:'dfOrder',columns:[{targetField:'TOTAL',expression:'dgLines.Total.AMOUNT'}]"></div>
   * ```
   */
  fieldonblur: Own<FormulaOptions, FormulaOps>;
  /**
   * A dialog in which rows of another source are ticked and added to a grid. The grid's operation `openMove` opens it.
   *
   * ```html
   * <div class="bootstrap-clientmove" data-options="remoteName:'sBasic.Products',title:'Products',targetDataGrid:'dgLines',
   *   columns:[{field:'ProductName',title:'Product'}],keyFields:[{sourceField:'ProductID',targetField:'PRODUCT_ID'}]"></div>
   * ```
   */
  clientmove: Own<MoveOptions, MoveOps>;
  /**
   * Rows below each other, for phones: each shows a few values, and a button below reads more.
   *
   * ```html
   * <div id="dlCustomers" class="bootstrap-datalist" data-options="remoteName:'sBasic.Customers',pageSize:20,pagination:true,
   *   columns:[{field:'CompanyName',columnCls:'col-xs-8'},{field:'City',columnCls:'col-xs-4'}]"></div>
   * ```
   */
  datalist: Own<Simple<ListOptions>, ListOps>;
  /**
   * The pictures of a few rows, one after another.
   *
   * ```html
   * <div id="caProducts" class="carousel slide bootstrap-carousels" data-options="remoteName:'sBasic.Products',pageSize:5,imageField:'Photo',
   *   imageFolder:'products',captionField:'ProductName'">
   *   <ol class="carousel-indicators"></ol><div class="carousel-inner"></div>
   * </div>
   * ```
   */
  carousels: Own<CarouselOptions, CarouselOps>;
  /**
   * Rows that stand below each other, such as the parts of an organisation.
   *
   * ```html
   * <div class="bootstrap-tree" data-options="remoteName:'sOrders.UNITS',idField:'UNIT_ID',parentField:'PARENT_ID',textField:'UNIT_NAME'"></div>
   * ```
   */
  tree: Own<TreeOptions, TreeOps>;
  /**
   * Rows as appointments in a calendar.
   *
   * ```html
   * <div class="bootstrap-schedule" data-options="remoteName:'sOrders.APPOINTMENTS',titleField:'TITLE',dateField:'MEET_DATE',
   *   timeFromField:'TIME_FROM',timeToField:'TIME_TO'"></div>
   * ```
   */
  schedule: Told<Omit<Simple<ScheduleOptions>, 'keys' | 'pagination' | 'pageSize' | 'page'>, Pick<ScheduleOps, 'load' | 'setWhere'>>;
  /**
   * A report that the server makes, shown on the page. A form inside it can ask what it is to show.
   *
   * ```html
   * <div class="bootstrap-reportviewer" data-options="remoteName:'sOrders.ORDERS',reportName:'orderList',visible:true,preload:true,fit:true">
   *   <div class="report"></div>
   * </div>
   * ```
   */
  reportviewer: Own<ReportOptions, ReportOps>;
  /**
   * A panel of a dashboard. Users move, hide and open the cards of a page, and find them as they have left them.
   *
   * ```html
   * <div id="cdNew" class="tarn-card" data-options="title:'New products',height:334,commands:'open,hide',url:'PVQNewProducts.html'">
   *   <div class="card-body"></div>
   * </div>
   * ```
   */
  card: Told<CardOptions, Pick<CardOps, 'open' | 'hide' | 'show' | 'moveTop' | 'moveBottom'>>;
  /**
   * Sends a push message to colleagues, `$('#msg').msgPush('send')`, and lists those that the user has got. What else its options say, such as to whom
   * the message goes, is for the server: `<div id="msg" class="bootstrap-msgPush" data-options="body:'A new order',userID:'anna'"></div>`
   */
  msgPush: Told<SendOptions, Pick<MsgPushOps, 'load' | 'send'>>;
  /** A list of work items: a grid with the class `flowgrid` beside its own. `app/worklist.html` shows the columns that it can have. */
  flowgrid: Told<Pick<FlowGridOptions, 'flowType'>>;
}

export interface Parts {
  /** A column of the grid: `<th data-options="field:'CITY',sortable:true">City</th>` */
  'datagrid column': ColumnOptions;
  /** A field of the form: `<label class="form-field" data-options="field:'CITY',required:true">City</label>` */
  'form field': FieldOptions;
}

/** What scripts of the page may call as `$.name`, and replace by functions of their own. */
export type Helpers = JQueryStatic;

/** What they may call by the bare name. */
export type Functions = typeof calls;

/** They stand in `defaultValue`, and give a new record its values: `defaultValue:'constant[\'N\']'`. */
export type Defaults = PageRules & RemoteRules['defaults'];

/** They stand in `validType`: `validType:'maxLength[200]'`. An empty value passes all of them but `function`; `required` asks for one. */
export type Checks = SharedRules & RemoteRules['checks'];

/** They stand in the `format` of a grid's column, and scripts write a value by them with `$.getFormatValue(value, row, 'N2')`. */
export type Formats = typeof pageFormats;

/** What several options take. */
export interface Records {
  /** One of the conditions that rows must meet. */
  condition: WhereItem;
}

/**
 * The application server delivers pages in formats of its own, too: its handler edition (`server/pages/edition/`), and an alternate style
 * (`server/pages/alternate/`), whose classes begin with `semantic-`. `orders.html` in the one and `products.html` in the other are there to be
 * copied. They are written with the same controls, though not with all of their options. Of the words that stand for a date in `defaultValue` the
 * edition has `today`, `firstday`, `lastday`, `firstdayLM` and `lastdayLM`, the alternate style none. This they have alone:
 */
export interface Editions {
  /** Edition: a value as a QR code. */
  tarnqrcode: Told<QrCodeOptions>;
  /** Alternate style: the pictures of a few rows as a strip. */
  carousel: Told<StripOptions>;
}

/**
 * Of the controls above the alternate style has `datagrid`, `form`, `datalist`, `combobox`, `refval`, `selectoptions`, `datebox` and `fileupload`. These
 * options have no effect on pages of the edition, or of the alternate style:
 */
export interface Unread {
  /** Edition */
  edition: {
    datagrid: 'totalColumns' | 'totalMode' | 'editOnEnter' | 'autoQueryColumn' | 'reportName' | 'sortName' | 'sortOrder' | 'onShowEditor';
    'datagrid column': 'sortable' | 'total' | 'editor' | 'required' | 'validType';
    form: 'whereStr' | 'whereItems';
    refval: 'columnMatchs';
    fileupload: 'isAutoNum' | 'onBeforeUpLoad';
  };
  /** Alternate style */
  alternate: {
    datagrid:
      | 'sort'
      | 'order'
      | 'totalColumns'
      | 'totalMode'
      | 'editOnEnter'
      | 'autoQueryColumn'
      | 'tableName'
      | 'reportFileName'
      | 'reportName'
      | 'sortName'
      | 'sortOrder'
      | 'onBeforeLoad'
      | 'onLoad'
      | 'onSelect'
      | 'onShowEditor';
    'datagrid column': 'sortable' | 'relation' | 'total' | 'editor' | 'required' | 'validType';
    form: 'isShowFlowIcon' | 'isAutoPageClose' | 'autoSubmit' | 'whereStr' | 'whereItems' | 'onApply';
    'form field': 'dataType' | 'isNvarChar';
    refval: 'whereItems' | 'columnMatchs' | 'valueCls' | 'textCls' | 'onSelect';
    fileupload: 'filter' | 'fileSizeLimited' | 'isAutoNum' | 'onBeforeUpLoad' | 'onSuccess';
    datalist:
      | 'viewCommandVisible'
      | 'editCommandVisible'
      | 'deleteCommandVisible'
      | 'editForm'
      | 'onSelect'
      | 'onInsert'
      | 'onUpdate'
      | 'onDelete';
  };
}

/** Fields of the workflow client's own dialogs. */
type OfDialogs = 'flowcombobox' | 'flowfileupload';

/** A control that is missing above does not compile. Those left out here are tables of rules. */
type ControlName = { [Name in keyof JQuery]: JQuery[Name] extends { methods: object; defaults: object } ? Name : never }[keyof JQuery];
export type Complete = Each<Exclude<ControlName, 'defaultValue' | 'validatebox' | OfDialogs>, Controls & Editions>;

/** Nor does one that no page would start. Cards and work lists start themselves. */
type Starting = (typeof started)[number] | (typeof DEVICE_INPUTS)[number];
export type Started = Each<Exclude<keyof Controls, 'card' | 'flowgrid'>, Record<Starting, unknown>>;

/** Nor does a field that forms would neither fill nor store. */
type FieldName = {
  [Name in ControlName]: JQuery[Name] extends { methods: Pick<FieldOps, 'getValue' | 'setValue' | 'readonly'> } ? Name : never;
}[ControlName];
export type Stored = Each<Exclude<FieldName, OfDialogs | keyof Editions>, Record<(typeof fieldTypes)[number], unknown>>;
