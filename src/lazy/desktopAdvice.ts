// What desktop pages may say in their markup.
import { parseOptions } from '../kit/control/registry';
import { MARKER } from '../kit/desktop/names';
import { checkMarkup as check } from './advice/markup';
import { byId, type Part, type Vocabulary } from './advice/vocabulary';

const CONTENT = 'content href frame onLoad onLoadError';
const BOX = `${CONTENT} title iconCls width height border tools buttons`;
const OPENING = 'closed closable onOpen onBeforeClose onClose';
const PANEL = `${BOX} ${OPENING} fit collapsible collapsed`;

const TEXT = 'value required readonly disabled editable validType missingMessage maxLength prompt multiline icons novalidate onChange';
const LIST = 'valueField textField data url queryParams loadFilter onLoad onLoadError remoteName items';
const COMBO = `${TEXT} ${LIST} multiple separator freeText formatter panelWidth panelHeight onSelect`;
const LOOKED = `${TEXT} remoteName valueField textField whereItems panelTitle panelWidth panelHeight onSelect`;
const DATE = `${TEXT} formatter parser onSelect`;

/** The options of each control. */
const OPTIONS: Record<string, string> = {
  linkbutton: 'text iconCls onclick plain main disabled toggle selected width',
  panel: PANEL,
  dialog: `${BOX} ${OPENING} modal draggable left top`,
  menu: 'entries onClick',
  layout: 'width height fit',
  tabs: 'fit border position onSelect onContextMenu',
  progressbar: 'value width',
  textbox: `${TEXT} onBlur`,
  numberbox: `${TEXT} min max precision`,
  searchbox: `${TEXT} searcher`,
  datebox: DATE,
  combobox: COMBO,
  combogrid: `${COMBO} idField idTitle textTitle columns cols`,
  filebox: `${TEXT} accept buttonIcon`,
  slider: 'min max step value rule showTip readonly disabled onChange',
  refval: `${LOOKED} valueTitle textTitle columns columnMatchs row`,
  selectoptions: `${LOOKED} items multiple separator columnsCount`,
  datepicker: `${DATE} format rocYear`,
  checkbox: 'on off readonly disabled',
  fileupload: `${TEXT} showDialog folder`,
  drilldown: 'page targetRemoteName columns pageTitle mode textField onFormat onClick',
};

/** What the markup within some of them says of its parts. */
const part = (options: string): Part => ({ find: ':scope > [data-options], :scope > .region > [data-options]', called: 'part', options });
const PARTS: Record<string, Part> = {
  layout: part(`${PANEL} region split below`),
  tabs: part(`${CONTENT} title iconCls closable selected onClose`),
  menu: part('name text iconCls disabled onclick'),
};

const words: Vocabulary = {
  ...byId,
  marker: MARKER,
  attribute: 'data-options',
  read: parseOptions,
  controls: OPTIONS,
  any: 'width height left top minWidth maxWidth minHeight maxHeight',
  parts: PARTS,
  links: {},
  fields: /Field$/,
};

export const checkMarkup = (): void => check(words);
