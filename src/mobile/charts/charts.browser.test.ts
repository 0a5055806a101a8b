// Charts of phone pages, over the development server.
import $ from 'jquery';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import '../../../app/styles/mobile.css';
import { answered, hold, release, tell } from '../../../test/support/tell';
import { POINT_CLICKED } from '../../kit/charts';
import * as pageKit from '../../kit/mobile';
import '../grid';
import { setKit } from '../control/kit';
import { call, optionsOf, start } from '../control/registry';
import '.';
import type { ChartName, RowChart } from './drawing';

// Charts with a `renderObjectID` enhance their new place through this kit, so it is set before any
// test starts one.
setKit(pageKit);

const globals = window as unknown as Record<string, unknown>;
const SALES = "remoteName:'sSales.REGIONS',tableName:'REGIONS',keyField:'REGION',valueField:'AMOUNT'";

/**
 * `fitWidths` finds charts by this class, and the attribute holds the options as a page's markup
 * does. The element joins the page before it starts, because starting already loads it.
 */
function put(name: ChartName, options: string, style = 'width:400px;height:300px'): JQuery {
  const chart = $('<div id="chart"></div>').addClass(`tarn-${name}`).attr({ 'tarnic-options': options, style });
  $('#here').append(chart);
  start(name, chart);
  return chart;
}
const texts = (): string[] => $('#chart text').get().map(({ textContent }) => textContent); // biome-ignore format: a chain
const isDrawn = (text: string): Promise<void> => vi.waitFor(() => expect(texts()).toContain(text));
const isEmpty = (): Promise<void> => vi.waitFor(() => expect($('#chart').children()).toHaveLength(0));
/**
 * Reads of rows carry `queryWord` and calls of the server's methods carry `method`; other logged
 * requests are left out.
 */
const sent = async (): Promise<(string | undefined)[]> =>
  (await tell<{ fields: [string, string][] }[]>('log')).flatMap(({ fields }) => {
    const { queryWord, method } = Object.fromEntries(fields);
    return queryWord || method ? [queryWord ?? method] : [];
  });
const rows = (...all: object[]): string => JSON.stringify({ rows: all });

beforeEach(async () => {
  await tell('reset', { user: 'demo' });
  document.body.innerHTML =
    '<div data-role="page" id="page" class="ui-page-active ui-page"><div id="here"></div><div id="page_popup" data-role="popup"><p></p></div></div>';
});
afterEach(() => {
  vi.restoreAllMocks();
  $('#page').remove();
  // An address left here would win over the page's own in later tests that ask the server for
  // values.
  delete globals.currentUrl;
});

describe('a chart', () => {
  it('shows the newest condition, whichever answer comes first', async () => {
    // Answers to requests with this text are kept back, so the older condition is answered after
    // the newer one.
    await hold('REGION_ID');
    const chart = put('plotpiechart', `${SALES},labelShow:true,labelStyle:'key'`);
    call('plotpiechart', chart, 'setWhere', 'REGION_ID = 1');
    call('plotpiechart', chart, 'setWhere', "REGION = 'Americas'");
    await isDrawn('Americas');
    await release();
    await answered('REGION_ID = 1');
    expect(texts()).not.toContain('Northern Europe');
    // They reach the server in any order.
    expect(new Set(await sent())).toEqual(new Set(['{}', '{"whereString":"REGION_ID = 1"}', `{"whereString":"REGION = 'Americas'"}`]));
  });

  it('tells once which point was pressed, however often it was drawn', async () => {
    const pressed = vi.fn();
    Object.assign(window, { pressed });
    vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList); // nothing moves
    const chart = put('plotpiechart', `${SALES},legendShow:false,onClick:'pressed'`);
    // Nothing waits between these calls, so the answers for 1 and 2 are out of date when they
    // come, and the first slice to appear belongs to region 3.
    for (const region of [1, 2, 3]) call('plotpiechart', chart, 'setWhere', `REGION_ID = ${region}`);
    const slice = await vi.waitFor(() => {
      const [found] = chart.find('path[fill^="#"], path[fill^="rgb"]').get();
      expect(found).toBeTruthy();
      return found;
    });
    const { left, top, width, height } = slice.getBoundingClientRect();
    // One row makes one slice, the whole circle. In a box of 200 by 200 pixels the press lands 100
    // from the left and 50 from the top, halfway between rim and centre.
    const at = { clientX: left + width / 2, clientY: top + height / 4, bubbles: true };
    for (const type of ['mousemove', 'mousedown', 'mouseup', 'click']) slice.dispatchEvent(new MouseEvent(type, at));
    // The event is reduced to its type; then come series 0, point 0 and the pair of key and value.
    // A second entry would mean that a press reached the handler twice.
    expect(pressed.mock.calls.map(([{ type }, ...given]) => [type, ...given])).toEqual([
      [POINT_CLICKED, 0, 0, ['Southern Europe', expect.any(Number)]],
    ]);
  });

  it('waits for its size, follows it, and gets half its width on a phone', async () => {
    // Without a box in the layout the chart keeps its plot but draws no svg, and `fitWidths`
    // passes it by.
    $('#here').hide();
    const chart = put('plotpiechart', `${SALES},width:800,labelShow:true`, 'width:800px;height:300px;max-width:300px');
    await answered('queryWord');
    expect(chart.data('plot')).toBeTruthy();
    expect(chart.find('svg')).toHaveLength(0);
    $('#here').show();
    await vi.waitFor(() => expect(chart.find('svg').width()).toBe(300));
    // `givenWidth` lifts the `max-width` of 300 while it measures, so it finds 800. That is over
    // 700 and the window is under 560, so the chart is set to 800 / 2 = 400.
    vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(500);
    $(window).trigger('resize');
    expect(chart[0].style.width).toBe('400px');
    // At exactly 560 neither condition in `fitWidths` holds, so the half width stays.
    vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(560);
    (globals.fixgeometry as () => void)();
    expect(chart[0].style.width).toBe('400px');
    // Now 400 is under 700 and 600 is over 560, so the width from the options returns.
    vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(600);
    (globals.fixgeometry as () => void)();
    expect(chart[0].style.width).toBe('800px');
    chart.css('max-width', '250px');
    await vi.waitFor(() => expect(chart.find('svg').width()).toBe(250));
    // Drawing at a new size uses the points kept on the element; only the start has read.
    expect(await sent()).toHaveLength(1);
  });

  it('is empty after a read that fails, which says why, and after one without rows; then it goes on', async () => {
    const chart = put('plotpiechart', `${SALES},labelShow:true,labelStyle:'key'`);
    await isDrawn('Americas');
    const before = call('plotpiechart', chart, 'getData');
    await tell('next', { match: 'queryWord', title: '<b>Broken</b>' });
    call('plotpiechart', chart, 'load');
    await vi.waitFor(() => expect($('.ui-popup-active p').text()).toBe('<b>Broken</b>'));
    await isEmpty();
    // A failed read draws no points, but the last good answer stays on the element.
    expect(chart.data('data')).toBe(before);
    call('plotpiechart', chart, 'setWhere', '');
    await isDrawn('Americas');
    call('plotpiechart', chart, 'setWhere', '1=0');
    await isEmpty();
  });

  it('starts closed, in the place that it names, and finds its rows later', async () => {
    // The place must exist before the chart starts; otherwise `moveInto` leaves the chart where it
    // is.
    $('#page').append('<div id="there"></div>');
    const chart = put('plotbarchart', "remoteName:'sSales.REGIONS',tableName:'REGIONS',keyField:'REGION',renderObjectID:'there',alwaysClose:true,dataFields:[{fieldName:'AMOUNT',caption:'Sum',captionFieldName:''}]"); // biome-ignore format: one text
    expect(chart.parent().is('#there > [data-role="content"][data-theme="b"]')).toBe(true);
    // `alwaysClose` still asks the server, with a condition that no row meets.
    await answered('1=0');
    expect(chart.children()).toHaveLength(0);
    call('plotbarchart', chart, 'setWhere', 'REGION_ID > 3');
    await isDrawn('Sum');
    expect(call('plotbarchart', $(), 'getplotOptions')).toEqual([]);
  });
});

describe('the points of a chart', () => {
  const answer = rows({ K: 'a', A: 1, B: 'x', T: 'one' }, { K: 'b', A: null, B: 2, T: 'two' });
  const source = "remoteName:'sSales.MONTHS',tableName:'MONTHS',alwaysClose:true,keyField:'K'";
  // Three ways to a label: `''` takes the caption "First", `T` takes the first row's value "one",
  // and a missing `captionFieldName` gives none, even beside the caption "No".
  const fields = "dataFields:[{fieldName:'A',caption:'First',captionFieldName:''},{fieldName:'B',captionFieldName:'T',lineWidth:3,markerStyle:'x',showPointLabels:true},{fieldName:'B',caption:'No'}]"; // biome-ignore format: one text
  const data = [[1, null], ['x', 2], ['x', 2]]; // biome-ignore format: a row
  const nothing = { data: [], ticks: [], series: [] };
  // `toMatchObject` checks just the keys that a case lists. Text that is not JSON, empty text and
  // an answer without rows all come to no points; labels are then not looked up, as there is no
  // first row.
  it.each([
    ['plotpiechart', "valueField:'A'", answer, { data: [['a', 1], ['b', null]], showFields: [] }], // biome-ignore format: a row
    ['plotpiechart', "valueField:'A',labelStyle:'labelshowfield',labelShowField:'T'", answer, { showFields: ['one', 'two'] }],
    ['plotpiechart', "valueField:'A'", 'no rows', { data: [], showFields: [] }],
    ['plotbarchart', fields, answer, { data, ticks: ['a', 'b'], series: [{ label: 'First' }, { label: 'one' }, { label: undefined }] }],
    [
      'plotlinechart',
      fields,
      answer,
      { data, series: [{ label: 'First' }, { label: 'one', lineWidth: 3, markerStyle: 'x', hasLabels: true }, {}] },
    ],
    ['plotlinechart', '', answer, { data: [], series: [] }],
    ['plotbarchart', fields, rows(), nothing],
    ['plotbarchart', fields, '', nothing],
  ] as [RowChart, string, string, object][])('of %s with %s', async (name, options, text, expected) => {
    const chart = put(name, `${source},${options}`);
    // The read from the start must be over first, or it could take the answer prepared for
    // `loadData`.
    await answered('1=0');
    await tell('next', { match: 'queryWord', text });
    expect(call(name, chart, 'loadData')).toMatchObject(expected);
  });
});

describe('a condition', () => {
  it('asks the page and its server for values; one that can’t be had lets no row through', async () => {
    Object.assign(window, { region: () => "O'Hara" });
    globals.currentUrl = '/mobile/overview.aspx';
    const items =
      "{field:'A',value:'client[region]'},{field:'B',condition:'>',value:'remote[currentUser]'},{field:'C',condition:'%%',value:'remote[none]'}";
    const chart = $('<div>').attr('tarnic-options', `whereItems:[${items}]`);
    expect(call('plotlinechart', chart, 'getWhereItem')).toBe("A = 'O''Hara' and B > 'demo' and C = ''");
    // The client's value costs no request. Names of methods add up by field, so the question for C
    // carries that for B again.
    expect(await sent()).toEqual(['{"B":"currentUser"}', '{"B":"currentUser","C":"none"}']);
    // An empty list gives an empty condition; without a list there is none.
    expect(call('plotpiechart', chart, 'getWhereItem', { whereItems: [] })).toBe('');
    expect(call('plotpiechart', chart, 'getWhereItem', {})).toBeUndefined();
  });
});

describe('a gauge', () => {
  it('shows what its page says, each time anew', async () => {
    const gauge = put('plotDashBoard', "label:'km',labelColor:'red'");
    await isDrawn('km');
    const marks = ['0', '20', '40', '60', '80', '100', '120'];
    expect(texts().filter((text) => text !== 'km')).toEqual(marks);
    // No value is set yet, so these are the shapes without a needle; the first value adds one
    // path.
    const shapes = gauge.find('path').length;
    call('plotDashBoard', gauge, 'setValue', 95);
    await vi.waitFor(() => expect(gauge.find('path').length).toBe(shapes + 1));
    expect(gauge.find('text').filter((_, { textContent }) => textContent === 'km').attr('fill')).toBe('red'); // biome-ignore format: a chain
    optionsOf<{ onBeforeLoad: unknown }>(gauge).onBeforeLoad = (options: { value: number }) => {
      // The handler runs after `setValue` has stored 50 and before the points are taken, so 7 is
      // drawn.
      options.value = 7;
    };
    call('plotDashBoard', gauge, 'setValue', 50);
    expect([gauge.data('plotdata'), call('plotDashBoard', gauge, 'getData')]).toEqual([[[7]], []]);
  });
});
