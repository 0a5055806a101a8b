// Pages made for phones alone, as their authors meet them. What is said of an option, an operation or a rule stands where that does.
import type { Comparison } from '../data/conditions';
import type { calls } from '../kit/calls';
import type { SendOptions } from '../kit/pushMessages';
import type { BarField, BarOptions, LineField, LineOptions } from '../mobile/charts/axes';
import type { GaugeOptions } from '../mobile/charts/gauge';
import type { PieOptions } from '../mobile/charts/pie';
import type { Controls as Made } from '../mobile/control/registry';
import type { ContactsOptions } from '../mobile/devices/contacts';
import type { PlaceOptions } from '../mobile/devices/place';
import type { MapOptions, PositionOptions } from '../mobile/devices/position';
import type { QrOptions } from '../mobile/devices/qrcode';
import type { ScanOptions } from '../mobile/devices/scan';
import type { SignatureOptions } from '../mobile/devices/signature';
import type { DrillOptions } from '../mobile/drilldown';
import type { DisplayField } from '../mobile/drilldown/dialog';
import type { ListOptions } from '../mobile/fields/choices';
import type { DateboxOptions } from '../mobile/fields/dates';
import type { FileOptions } from '../mobile/fields/file';
import type { RefvalOptions } from '../mobile/fields/picker';
import type { FieldControl, FormFieldOptions, QueryFieldOptions } from '../mobile/form/fields';
import type { FormOptions } from '../mobile/form/state';
import type { Column, GridOptions } from '../mobile/grid/model';
import type { PageHelpers } from '../mobile/pages/helpers';
import type { RotatorOptions } from '../mobile/pages/rotator';
import type { QueryOptions } from '../mobile/query';
import type { Sequence } from '../mobile/server/requests';
import type * as drawn from '../mobile/values/elements';
import type { Codes } from '../mobile/values/formatter';
import type { RuleKinds, ValueRule, WhereValueItem } from '../mobile/values/named';
import type * as patterns from '../mobile/values/patterns';
import type { Check } from '../mobile/values/validation';
import type { Each, Told } from './told';

type Operations<Name extends keyof Made> = Omit<Made[Name]['methods'], 'options' | 'initialize'>;
/** What lists have alone. */
type OfLists = 'listColumnCount' | 'listCaptionWidth' | 'allowPopMenu';

/**
 * These pages are made for phones alone, with a log-on and a menu of their own, which stands at `/mobile/main.html`. They are markup.
 *
 * - One file holds several pages, of which one is shown: a list, the form for its rows, and whatever else belongs to them. Each is a
 *   `<div data-role="page">` with an `id`, a header and a content.
 * - A class makes an element a control, and its `tarnic-options` configure it: `name:value`, parted by commas. Texts stand in single quotes, and a
 *   quote within them is written `\'`. Lists and records are written `[…]` and `{name:value}`.
 * - Pages and elements are named by a selector, `editPage:'#order'`, where nothing else is said.
 * - A function of the page is named without quotes, `onLoadSuccess:showSum`. It is a global one, `function showSum() {…}`, and `this` is the element of
 *   the control. Rules name theirs in quotes: `{type:'client',value:['today']}`.
 * - Scripts run the operations of a control by their names: `$('#orderRows').datagrid('load')`. The operation `options` gives the options, which may be
 *   changed.
 * - The tag of `scripts/page.js` stands for all scripts that the markup needs. `site.js` is the sample site's own: it has the words of its pages in
 *   other languages, and the function `today`.
 * - "module.command" names a source of the server's. Those of the sample data stand in `server/data/commands.ts`, and their fields in
 *   `server/data/sample.ts`.
 * - Looks come from the page kit. A link with `data-role="button"` is a button; it leads to the page that its `href` names, back with
 *   `data-rel="back"`, and to another file with `rel="external"`. Its `data-icon` is "bars", "calendar", "camera", "carat-l", "carat-r", "check", "clock",
 *   "comment", "delete", "edit", "grid", "home", "lock", "mail", "phone", "plus", "power", "refresh", "search", "user" or "video", and
 *   `data-iconpos="notext"` shows that alone.
 *
 * This page has a list, a form with a lookup and a date, and the form's details, which have a form with a check. Once you are logged on, it opens at
 * `/mobile/sample.html`, and a copy of it in `server/pages/mobile/` under its own name. `phonePage('myPage', ['My page', '我的頁面', '我的页面'], 'page')`
 * among the `phoneMenus` in `server/data/menus.ts` puts it into the menu, after the next `npm start`.
 */
export interface Controls {
  /**
   * Rows of the server, page by page: a table, whose rows are cards on a phone. Its columns are the cells of the header. Users look at a row, add and
   * change one in a form, on the page that `editPage` names.
   *
   * - The buttons of its bar are links in the element that `toolItemObjectID` names, `<a class="grid-insert" data-icon="plus"></a>`. Their classes say what
   *   they do: `grid-insert`, `grid-previous`, `grid-next`, `grid-query`, `grid-refresh`, `grid-export`, `grid-exportreport`, `grid-return`, which leads
   *   from details back to their master, and `grid-offlineSend`, which sends what waits.
   * - The grid of a row's details stands on the `editPage`, and names the page of the row's own grid: `parentObjectID:'#orders'`. Details can be added as
   *   soon as their row is saved.
   * - A sum below the rows is right after a deletion, too, when it is written each time that the page has drawn or taken away rows:
   *   `$(function () { new MutationObserver(sumUp).observe($('#lineRows')[0],{childList:true,subtree:true}); })`, with
   *   `function sumUp() { $('#sum').text($('#lineRows').datagrid('getData').reduce(function (sum,row) { return sum+Number(row.QUANTITY); },0)); }`.
   * - The class `table-stripe` shades every second row on wide screens.
   */
  datagrid: Told<Omit<GridOptions, OfLists>, Operations<'datagrid'>>;
  /**
   * The same rows as a list, with a few captions and values in each line. The grid has this class beside its own: `class="tarn-datagrid tarn-datalist"`.
   *
   * With `allowPopMenu` a press on an entry opens this menu, which has the `id` of its page and "_listpopup":
   *
   * ```html
   * <div data-role="popup" id="orders_listpopup"><ul data-role="listview">
   *   <li><a class="view" href="#"></a></li><li><a class="edit" href="#"></a></li><li><a class="delete" href="#"></a></li>
   * </ul></div>
   * ```
   */
  datalist: Told<Pick<GridOptions, OfLists>, Operations<'datalist'>>;
  /**
   * One record in fields, on the page that a grid names as its `editPage`. The buttons "OK" and "Cancel" come by themselves.
   *
   * - A field is a `<div data-role="fieldcontain">` with a `<label>` and its control: an input, a list or a text area, or one of the controls below. The
   *   label names the `id` of the control, which no other element of the whole file may have.
   * - Scripts read the fields by `$('#order .tarn-form').form('getRow').CITY`, and write them by `$('#order .tarn-form').form('updateRow',{CITY:'York'})`.
   */
  form: Told<FormOptions, Operations<'form'>>;
  /**
   * The fields in which users say what they look for. A grid names it, or the page around it, as its `queryObjectID`, and says by its `queryMode` where
   * it stands.
   *
   * With the mode "fuzzy" one text is looked for in all its fields, that of an `<input type="search" class="header-query">`. This must stand within the
   * query, or Enter doesn't search. The fields can be hidden then, as in `server/pages/mobile/products.html`.
   *
   * ```html
   * <div class="tarn-query">
   *   <div data-role="fieldcontain"><label for="findCity">City</label><input id="findCity" tarnic-options="queryField:'City',condition:'%'"></div>
   * </div>
   * ```
   */
  query: Told<QueryOptions, Operations<'query'>>;

  /**
   * A drop-down list. Its entries come from the server, or stand in the markup.
   *
   * ```html
   * <select id="SELLER" class="tarn-selects" tarnic-options="field:'EMPLOYEE_ID',remoteName:'sBasic.Employees',tableName:'Employees',
   *   displayMember:'LastName',valueMember:'EmployeeID'"></select>
   * ```
   */
  selects: Told<ListOptions, Pick<Operations<'selects'>, 'load' | 'setWhere'>>;
  /**
   * A few choices that are all in sight, of which one is chosen. They come from the server, or stand in the markup.
   *
   * ```html
   * <fieldset data-role="controlgroup" id="PAYMENT" class="tarn-radiobuttons" tarnic-options="field:'PAYMENT'"><legend>Payment</legend>
   *   <input type="radio" name="payment" id="byInvoice" value="invoice"><label for="byInvoice">Invoice</label>
   *   <input type="radio" name="payment" id="byCard" value="card"><label for="byCard">Card</label>
   * </fieldset>
   * ```
   */
  radiobuttons: Told<ListOptions, Pick<Operations<'selects'>, 'load' | 'setWhere'>, 'selects'>;
  /**
   * A few choices of which several can be ticked. The field holds their values, joined by ",".
   *
   * ```html
   * <fieldset data-role="controlgroup" id="REGIONS" class="tarn-checkboxes" tarnic-options="field:'REGIONS',remoteName:'sBasic.Region',
   *   tableName:'Region',displayMember:'RegionDescription',valueMember:'RegionID'"><legend>Regions</legend></fieldset>
   * ```
   */
  checkboxes: Told<ListOptions, Pick<Operations<'selects'>, 'load' | 'setWhere'>, 'selects'>;
  /**
   * A lookup, for lists that are too long to drop down: the user picks a row in a pop-up, where he can search and turn pages. The field shows the row's
   * text. The page brings the pop-up, whose `id` is that of the field and "_popup". The one above can be copied; it may do without the search.
   */
  refval: Told<RefvalOptions, Pick<Operations<'refval'>, 'open' | 'setWhere'>>;
  /** A date, typed or picked: `<input id="ORDER_DATE" class="tarn-datebox" tarnic-options="field:'ORDER_DATE',format:'yyyy/mm/dd'">` */
  datebox: Told<DateboxOptions>;
  /** A time, typed or picked, stored as 09:30: `<input id="TIME_FROM" class="tarn-time" tarnic-options="field:'TIME_FROM'">` */
  time: Told<object>;
  /**
   * A switch. Of its two entries the first is what it stores for "off".
   *
   * ```html
   * <select id="URGENT" class="tarn-flipswitch" data-role="slider" tarnic-options="field:'URGENT'"><option value="N">No</option><option
   *   value="Y">Yes</option></select>
   * ```
   */
  flipswitch: Told<object>;
  /**
   * A file on the server: the field holds its name. It needs a `name`, and an element of its own around it.
   *
   * ```html
   * <div><input type="file" name="file" id="ATTACHMENT" class="tarn-file"
   *   tarnic-options="field:'ATTACHMENT',directory:'orders',filter:'jpg|png|pdf'"></div>
   * ```
   */
  file: Told<Omit<FileOptions, 'readOnly'>>;
  /**
   * A signature that is drawn with a finger or the mouse.
   *
   * ```html
   * <div id="SIGNATURE" class="tarn-signature" tarnic-options="field:'SIGNATURE',format:'svgbase64'"></div>
   * ```
   */
  signature: Told<SignatureOptions>;
  /**
   * A photo: the device's camera takes it, the server keeps it, and the field holds its name. Attributes say in which folder, and how many kilobytes it
   * may have: `<input id="PHOTO" class="tarn-capture" uploadFolder="visits" fileSizeLimited="8192" tarnic-options="field:'PHOTO'">`
   */
  capture: Told<object>;
  /** A text that the device reads from a barcode or QR code: `<input id="MACHINE" class="tarn-scan" tarnic-options="field:'MACHINE'">` */
  scan: Told<ScanOptions>;
  /**
   * A telephone number, with a button that calls it, or writes to it with `iconStyle="SMS"`.
   * `<input type="tel" id="Phone" class="tarn-call" iconStyle="Phone" tarnic-options="field:'Phone'">`
   */
  call: Told<object>;
  /**
   * Somebody from the phone's own address book. `valueMemberType` says what the field holds: "PhoneNumber", "ContactName", or "All" for both.
   *
   * ```html
   * <input id="CONTACT" class="tarn-contacts" valueMemberType="PhoneNumber" tarnic-options="field:'CONTACT'">
   * <div data-role="popup" id="CONTACT_popup"><ul data-role="listview"></ul></div>
   * ```
   */
  contacts: Told<ContactsOptions>;
  /**
   * Where the device is when the record is entered.
   * `<input id="POSITION" class="tarn-geolocation" tarnic-options="field:'POSITION',geolocation:true">`
   */
  geolocation: Told<PositionOptions>;
  /**
   * A place near by, chosen on a map, in a list or by a search. The page loads the script of Google's or Baidu's maps.
   *
   * ```html
   * <input id="PLACE" class="tarn-place" tarnic-options="field:'PLACE'">
   * <div data-role="popup" id="PLACE_popup"><input type="search" id="PLACE_search"><div id="PLACE_map" style="height:200px"></div><ul
   *   data-role="listview"></ul></div>
   * ```
   */
  place: Told<PlaceOptions>;
  /**
   * A place on a small map, to look at, or where the device is. The page loads the script of Google's or Baidu's maps; without it the place is text.
   * `<div id="Address" class="tarn-map" tarnic-options="field:'Address',address:true"></div>`
   */
  map: Told<MapOptions>;
  /** A value as a QR code, to look at: `<div id="CODE" class="tarn-qrcode" tarnic-options="field:'VISIT_NO'"></div>` */
  qrcode: Told<QrOptions>;

  /**
   * What a link in a row leads to: a page, or a dialog with the rows that belong to it. Columns make such links by the format `W-…`, which names this
   * element by its `id`. It has no class, and can't be seen.
   *
   * ```html
   * <i id="orderLines" hidden tarnic-options="drillStyle:'command',remoteName:'sOrders.ORDER_LINES',tableName:'ORDER_LINES',
   *   keyFields:[{field:'ORDER_NO'}],formCaption:'Order lines',displayFields:[{field:'QUANTITY',caption:'Quantity'}]"></i>
   * ```
   */
  drilldown: Told<DrillOptions>;
  /**
   * Rows as the slices of a pie. `server/pages/mobile/overview.html` has all charts, which follow each other there.
   *
   * ```html
   * <div id="regions" class="tarn-plotpiechart" tarnic-options="remoteName:'sSales.REGIONS',tableName:'REGIONS',title:'Orders by region',
   *   keyField:'REGION',valueField:'AMOUNT',labelShow:true"></div>
   * ```
   */
  plotpiechart: Told<PieOptions, Operations<'plotpiechart'>>;
  /**
   * Rows as lines, which have a point for each.
   *
   * ```html
   * <div id="months" class="tarn-plotlinechart" tarnic-options="remoteName:'sSales.MONTHS',tableName:'MONTHS',title:'Sales by month',
   *   keyField:'MONTH',dataFields:[{fieldName:'AMOUNT',caption:'Ordered',captionFieldName:''}]"></div>
   * ```
   */
  plotlinechart: Told<LineOptions, Operations<'plotlinechart'>>;
  /**
   * Rows as bars.
   *
   * ```html
   * <div id="categories" class="tarn-plotbarchart" tarnic-options="remoteName:'sSales.CATEGORIES',tableName:'CATEGORIES',keyField:'CATEGORY',
   *   stack:true,dataFields:[{fieldName:'PAID',caption:'Paid',captionFieldName:''},{fieldName:'OPEN',caption:'Open',captionFieldName:''}]"></div>
   * ```
   */
  plotbarchart: Told<BarOptions, Operations<'plotbarchart'>>;
  /**
   * A number on a dial: `<div id="aim" class="tarn-plotDashBoard" style="height:230px" tarnic-options="value:72,label:'% of the aim'"></div>`
   */
  plotDashBoard: Told<GaugeOptions, Operations<'plotDashBoard'>>;
  /**
   * Feeds a tile, which shows one row after the other.
   *
   * ```html
   * <div id="MenuNEWS" class="ui-tile"></div>
   * <div class="tarn-rotator" hidden tarnic-options="menuID:'NEWS',remoteName:'sBasic.Products',tableName:'Products',fieldName:'ProductName',
   *   rotatorType:'text'"></div>
   * ```
   */
  rotator: Told<RotatorOptions>;

  /** The fields of the log-on, with its lists of databases and solutions. `server/pages/mobile/logon.html` has all that belongs to it. */
  logon: Told<object, Operations<'logon'>>;
  /** The menu. `server/pages/mobile/main.html` has all that belongs to it. */
  main: Told<object, Operations<'main'>>;
  /** The fields for a new password. Scripts call it `changePassword`, as `server/pages/mobile/password.html` does. */
  password: Told<object, Operations<'changePassword'>>;
  /**
   * Lists the push messages that the user has got, as in `server/pages/mobile/messages.html`, and sends them to colleagues. Scripts call it `msgPush`.
   * What else its options say, such as to whom a message goes, is for the server.
   */
  msgpush: Told<SendOptions, Operations<'msgPush'>>;
  /** A list of work items. `server/pages/mobile/mainflow.html` has all that belongs to it. */
  flow: Told<object, Operations<'flow'>>;
  /** Sends a work item on. The pages `submit`, `approve`, `return`, `plus`, `notify` and `hasten` beside that one have what each needs. */
  flowpage: Told<object, Operations<'flowpage'>>;
  /** The phone's own address book, from which somebody is called: `server/pages/InnerPages/FormCallout.html`. */
  callout: Told<object>;
}

export interface Parts {
  /** A column of the grid: `<th tarnic-options="field:'CITY'">City</th>` */
  'datagrid column': Column;
  /** What any field of the form may say, beside what its control reads: `<input id="CITY" tarnic-options="field:'CITY',validate:{required:true}">` */
  'form field': FormFieldOptions;
  /** What any field of the query says, beside what its control reads. `field` and `defaultValue` give it a value to begin with. */
  'query field': QueryFieldOptions;
  /** A column of the dialog. */
  'drilldown column': DisplayField;
  /** What the chart draws of each row. */
  'plotlinechart field': LineField;
  /** What the chart draws of each row. */
  'plotbarchart field': BarField;
}

/** What scripts of the page may call as `$.name`, and replace by functions of their own. */
export type Helpers = PageHelpers & {
  /** Asks the user: `$.messager.confirm('','Send the order?',function(agreed){…})`. `agreed` is `true` for OK, and missing for Cancel. */
  'messager.confirm'(title: string, message: string, callback: () => void): void;
};

/** What they may call by the bare name. */
export type Functions = typeof calls &
  typeof patterns & {
    /** Opens the page with the phone's own address book, from which somebody can be called. */
    callOutByPhoneBook(): void;
    /** A parameter of the page's own address, or "". */
    'Request.getQueryStringByName'(name: string): string;
  };

/** They are the `type` of a rule, in `defaultValue`, `whereValue` and `matchValue`. */
export type Defaults = RuleKinds;

/** They are the `type` of a check, in `validate`. */
export type Checks = Made['validate']['methods'];

/** They stand in the `format` of a grid's column. In one such as `I-products-60` no part can hold a hyphen. */
export type Formats = Codes & Pick<typeof drawn, 'call' | 'message' | 'video' | 'signature'>;

/** What several options take. */
export interface Records {
  /** What gives a value that is only known when it is needed: `{type:'constant',value:['N']}`. */
  rule: ValueRule;
  /** What a field must hold. */
  check: Check;
  /** Which rows are looked up. */
  condition: WhereValueItem;
  /** Which rows a chart shows. */
  comparison: Comparison;
  /** How records are numbered. */
  sequence: Sequence;
}

/** Controls that have another name in scripts than in markup. */
interface Classes {
  mdatebox: 'datebox';
  mtimebox: 'time';
  geomap: 'map';
  tarnqrcode: 'qrcode';
  changePassword: 'password';
  msgPush: 'msgpush';
}
type ClassOf<Name> = Name extends keyof Classes ? Classes[Name] : Name;
/** A control that is missing above does not compile. `validate` is a table of rules. */
export type Complete = Each<ClassOf<Exclude<keyof Made, 'validate'>>, Controls>;

/** Nor does a field that forms would neither fill nor store. Left out are a dial, and fields whose value is the text of their input. */
type FieldName = { [Name in keyof Made]: Made[Name]['methods'] extends { setValue: unknown } ? Name : never }[keyof Made];
export type Stored = Each<Exclude<FieldName, 'contacts' | 'place' | 'plotDashBoard'>, Record<FieldControl, unknown>>;
