// What pages made for phones alone may say in their markup.
import $ from 'jquery';
import type { Row } from '../data/records';
import { call, controlNamed, optionsOf, readMarkup } from '../mobile/control/registry';
import { isOnlyHere } from '../mobile/offline/keeping';
import { checkMarkup } from './advice/markup';
import { checkRows } from './advice/rows';
import { allUntold, untold, type Vocabulary } from './advice/vocabulary';

const SOURCE = 'remoteName tableName whereString';
const CACHE = 'cacheMode cacheGlobal cacheDateTimeField';
const LIST = `${SOURCE} displayMember valueMember pageNumber pageSize onSelect ${CACHE}`;
const FIELD = 'field defaultValue validate readOnly autoSeq queryField queryTable condition dataType isNvarChar';
const ROWS = `${SOURCE} ${CACHE} pageNumber pageSize alwaysClose title toolItemObjectID toolItemsPosition allowAdd allowUpdate allowDelete allowView editPage editMode detailObjectID parentObjectID parentRow parentTableName queryObjectID queryMode reportFileName gridViewType listColumnCount listCaptionWidth allowPopMenu columns onBeforeLoad onLoadSuccess onDelete onEdit onInsert onSelect`;
const DRAWN = 'width onClick renderObjectID onBeforeLoad title';
const CHART = `${SOURCE} ${DRAWN} whereItems alwaysClose legendShow legendLocation legendPlacement keyField`;

const CONTROLS: Record<string, string> = {
  datagrid: ROWS,
  datalist: ROWS,
  form: 'remoteName tableName duplicateCheck onApply onApplied onCancel onLoadSuccess',
  query: 'queryMode',
  selects: LIST,
  radiobuttons: LIST,
  checkboxes: LIST,
  refval: `${LIST} whereItems columnMatches columns queryObjectID`,
  datebox: 'format',
  time: '',
  flipswitch: '',
  file: 'filter directory fileSizeLimited',
  geolocation: 'geolocation',
  map: 'geolocation address',
  scan: 'onScan autoOpen',
  signature: 'format height',
  qrcode: 'width height render text',
  capture: '',
  place: 'geoFormat',
  call: '',
  contacts: '',
  rotator: `${SOURCE} menuID fieldName rotatorType imageFolder onBeforeLoad`,
  plotpiechart: `${CHART} valueField labelStyle labelShowField labelShow radius sliceMargin fill shadowDepth lineWidth`,
  plotlinechart: `${CHART} dataFields`,
  plotbarchart: `${CHART} dataFields barWidth stack pointLabels`,
  plotDashBoard: `${DRAWN} value ticks intervals intervalColors label labelColor labelPosition labelHeightAdjust background ringColor ringWidth tickColor`,
};

/** Elements are named by selectors: a page by its own, for what stands on it. */
function find(selector: string): Element | null {
  try {
    return document.querySelector(selector);
  } catch {
    return null;
  }
}

const words: Vocabulary = {
  marker: 'tarn-',
  attribute: 'tarnic-options',
  read: readMarkup,
  controls: allUntold(CONTROLS),
  any: untold(FIELD),
  parts: {
    datagrid: {
      find: 'th[tarnic-options]',
      called: 'column',
      options: untold('field caption format formatParameters whereItems formatter nowrap'),
    },
    form: {
      find: ':is(input, select, textarea, fieldset)[tarnic-options*="field:"]:not([tarnic-options*="queryField"])',
      called: 'field',
      options: untold(FIELD),
    },
  },
  links: {
    editPage: 'form',
    detailObjectID: 'datagrid',
    parentObjectID: 'datagrid',
    queryObjectID: 'query',
    toolItemObjectID: '',
  },
  find,
  fits: (found, sought) => found.matches(sought) || !!found.querySelector(sought),
  nameOf: (element) => `#${element.closest('[data-role=page], [data-role=dialog]')?.id ?? element.id}`,
  /** Charts look it up by its name. */
  named: ['onClick'],
  fields: /Member$|^keyField$|^valueField$/,
};

const seen = new Set<string>();

/** The first rows of a source tell what all of them hold, but for those that wait on the device. */
function look(set: JQuery, shown: readonly Row[] = []): void {
  const { remoteName } = optionsOf<{ remoteName?: string }>(set);
  const rows = shown.filter((row) => !isOnlyHere(row));
  if (!remoteName || !rows.length || seen.has(remoteName)) return;
  seen.add(remoteName);
  checkRows(words, remoteName, rows);
}

/** Rows that stand already, and those that come. */
function watchRows(): void {
  for (const grid of $('.tarn-datagrid').get()) look($(grid), call('datagrid', grid, 'getData') as Row[]);
  for (const name of ['datagrid', 'selects', 'radiobuttons', 'checkboxes', 'refval']) {
    const { methods } = controlNamed(name) ?? {};
    const load = methods?.loadData;
    if (!methods || !load) continue;
    methods.loadData = (set, rows, ...more) => {
      look(set, rows);
      return load(set, rows, ...more);
    };
  }
}

/** Pages that are fetched into the document come later. */
export function advise(): void {
  const check = (): void => checkMarkup(words);
  check();
  watchRows();
  $(document).on('pagecreated', check);
}
