/*
 * Runs the steps of the report wizard without its dialog. newReport makes an empty report,
 * fillTable writes columns into its tables, and placeDetail and the functions for labels finish
 * it, all changing the same objects. The first test takes that whole path and compares JSON, so
 * the order of members counts too. The others each take a rule by itself: pairs and totals, a
 * missing table or groups, the place of labels, and the room on paper.
 */
import { expect, it, test } from 'vitest';
import { widestFor } from '../../data/report/paper';
import type { StoredItem, StoredTable } from '../../data/report/types';
import type { Control } from '../definition';
import { addLabels, alignLabels, fillTable, lineWidth, newReport, placeDetail, type ReportColumn, reportColumn } from './reportPage';

/**
 * The title is the name in lower case, so a caption can be told from a value in the results. What
 * is given in more comes last and wins.
 */
const column = (field: string, dataType = 'nvarchar', more: Partial<ReportColumn> = {}): ReportColumn => ({
  ...reportColumn({ value: field, text: field.toLowerCase(), dataType }),
  ...more,
});
/** As the server gets them: the order of members counts. */
const sent = (items: readonly object[]): string[] => items.map((item) => JSON.stringify(item));
const lines = (text: string): string[] => text.trim().split(/\n\s*/);

it('a report of orders with their lines is written whole', () => {
  const report = newReport('portrait', true);
  // The list holds the report itself and not a copy, so what is done to controls shows in report.
  const controls = [report] as Control[];
  report.name = 'Orders';
  // CUSTOMER is grouped by but not printed: it is named in the field of the group, yet takes no
  // column. So NO stands in column 0, and the width is 3 * 100 = 300.
  const orders = [
    column('CUSTOMER', 'nvarchar', { group: true, checked: false }),
    column('NO', 'nvarchar', { total: 'Count' }),
    column('DATE', 'datetime', { group: true }),
    column('TOTAL', 'money', { total: 'Sum', groupTotal: true }),
  ];
  // No column is grouped here, so the groupTotal of PIECES has nowhere to go and groups stays
  // empty.
  const parts = [column('PART'), column('PIECES', 'int', { total: 'Sum', groupTotal: true }), column('PRICE', 'decimal', { total: 'Max' })];
  const width = fillTable(controls, 'Master', { remoteName: 'sOrders.ORDERS', columns: orders, pairs: 0 });
  // One pair is 100 for the caption and 150 for the value, so the detail is 250 wide however many
  // lines it has.
  expect([width, fillTable(controls, 'Detail', { remoteName: 'sOrders.PARTS', columns: parts, pairs: 1 })]).toEqual([300, 250]);
  // The master has a line each of header, body and footer and one group, 4 in all. That gives 10 +
  // (4 + 1) * 30 = 160, which is more than the 100 the detail starts with.
  placeDetail(controls);
  // A width of 300 counts as 570, the least for labels. The centred name stands at (570 - 550) / 2
  // = 10, those on the right at 570 - 200 = 370, and those aligned left at 0.
  addLabels(report, ['reportName', 'reportDate', 'reportID', 'reportPage', 'reportDatetime', 'reportUserName'], 300);
  const { header, body, footer, ...own } = report;
  expect(JSON.stringify(own)).toBe('{"type":"report","layout":"portrait","name":"Orders"}');
  expect(sent(header)).toEqual(
    lines(`
      {"type":"label","value":"=$reportName","width":550,"font":"14px","align":"center","top":0,"left":10}
      {"type":"label","value":"=\\"印表日期: \\"+$(\\"today\\",\\"yyyy/MM/dd\\")","width":200,"align":"right","top":40,"left":370}
      {"type":"label","value":"=\\"報表編號: \\"+$reportId","align":"left","top":80,"left":0}
      {"type":"label","value":"=\\"页次: \\"+$page+\\"/\\"+$pageCount","width":200,"align":"right","top":80,"left":370}`),
  );
  expect(sent(footer)).toEqual(
    lines(`
      {"type":"label","value":"=\\"印表时间: \\"+$(\\"today\\",\\"yyyy/MM/dd hh:mm:ss\\")","align":"left","top":0,"left":0}
      {"type":"label","value":"=\\"用户名: \\"+$userName","width":200,"align":"right","top":0,"left":370}`),
  );
  const [master, detail] = body as StoredTable[];
  const { header: head, body: rows, footer: foot, groups, ...table } = master;
  expect(JSON.stringify(table)).toBe(
    '{"id":"Master","type":"table","border":"cell","top":10,"left":0,"remoteName":"sOrders.ORDERS","showHeader":true,"showFooter":true}',
  );
  // Only the number type is aligned right, and the date gets its format. The two totals stand in
  // different columns, so they share row 0 of the footer.
  expect(sent([...head, ...rows, ...foot])).toEqual(
    lines(`
      {"type":"label","width":100,"value":"no","row":0,"column":0}
      {"type":"label","width":100,"value":"date","row":0,"column":1}
      {"type":"label","width":100,"value":"total","row":0,"column":2}
      {"type":"label","width":100,"value":"=#NO","row":0,"column":0,"align":""}
      {"type":"label","width":100,"value":"=#(\\"DATE\\",\\"yyyy/MM/dd\\")","row":0,"column":1,"align":""}
      {"type":"label","width":100,"value":"=#TOTAL","row":0,"column":2,"align":"right"}
      {"type":"label","width":100,"value":"=Count(\\"NO\\")","row":0,"column":0}
      {"type":"label","width":100,"value":"=Sum(\\"TOTAL\\")","row":0,"column":2}`),
  );
  // The count of NO is missing here, as only TOTAL asks for a total below each group.
  expect(sent(groups)).toEqual([
    '{"field":"CUSTOMER,DATE","afterGroup":"addRow","row":[{"type":"label","width":100,"value":"=Sum(\\"TOTAL\\")","row":0,"column":2}]}',
  ]);
  // With one pair each column has a line of its own. Both totals belong in column 1, so the second
  // moves down to row 1 of the footer.
  expect(JSON.stringify(detail)).toBe(
    `{"id":"Detail","type":"table","border":"row","parentObject":"Master","header":[],"body":[${lines(`
      {"type":"label","width":100,"value":"part","row":0,"column":0}
      {"type":"label","width":150,"value":"=#PART","row":0,"column":1,"align":""}
      {"type":"label","width":100,"value":"pieces","row":1,"column":0}
      {"type":"label","width":150,"value":"=#PIECES","row":1,"column":1,"align":"right"}
      {"type":"label","width":100,"value":"price","row":2,"column":0}
      {"type":"label","width":150,"value":"=#PRICE","row":2,"column":1,"align":"right"}`).join()}],"footer":[${lines(`
      {"type":"label","width":150,"value":"=Sum(\\"PIECES\\")","row":0,"column":1}
      {"type":"label","width":150,"value":"=Max(\\"PRICE\\")","row":1,"column":1}`).join()}],"groups":[],"top":160,"left":0,"remoteName":"sOrders.PARTS","showHeader":false,"showFooter":true}`,
  );
});

it('two pairs stand in a line, and totals of one column in cells of their own', () => {
  const controls = [newReport('landscape', false)] as Control[];
  const columns = ['A', 'B', 'C'].map((name) => column(name, 'int', { total: 'Sum', groupTotal: true, group: name === 'A' }));
  expect(fillTable(controls, 'Master', { remoteName: 'm.T', columns, pairs: 2 })).toBe(500);
  const [{ body, footer, groups }] = controls[0].body as StoredTable[];
  const places = (items: readonly StoredItem[]): string => items.map(({ value, row, column: at }) => `${value} ${row}/${at}`).join(' ');
  // The third column has the index 2: row 2 / 2 = 1, and its value in column 0 * 2 + 1 = 1, right
  // after its caption.
  expect(places(body)).toBe('a 0/0 =#A 0/1 b 0/2 =#B 0/3 c 1/0 =#C 1/1');
  expect(places(footer)).toBe('=Sum("A") 0/1 =Sum("B") 0/3 =Sum("C") 1/1');
  // A and C both belong in column 1. The footer moves C down a row, whereas the row of a group
  // moves it sideways, to the free column 2.
  expect(places(groups[0].row ?? [])).toBe('=Sum("A") 0/1 =Sum("B") 0/3 =Sum("C") 0/2');
  // The report was made without a detail, so nothing is filled and the width is 0.
  expect(fillTable(controls, 'Detail', { remoteName: 'm.D', columns, pairs: 2 })).toBe(0);
});

it('details also find their place below a table of a template that knows no groups', () => {
  const controls = [newReport('portrait', true)] as Control[];
  const [master, detail] = controls[0].body as StoredTable[];
  // With no cells and no groups there are 0 lines, and one line of distance remains: 100 + 30 =
  // 130.
  Object.assign(master, { groups: undefined, top: 100 });
  placeDetail(controls);
  expect(detail.top).toBe(130);
});

// In turn: 570 - 200 = 370; (900 - 100) / 2 = 400; a label wider than the report would start at
// -65 and is held at 0. The last two keep their left, one for want of a width to reckon with, the
// other because it isn't aligned right or centred.
test.each([
  [{ align: 'right', width: 200, left: 1 }, 0, 370],
  [{ align: 'center', width: 100, left: 1 }, 900, 400],
  [{ align: 'center', width: 700, left: 1 }, 300, 0],
  [{ align: 'right', left: 1 }, 900, 1],
  [{ align: 'left', width: 100, left: 1 }, 900, 1],
])('a label of a template, %j, follows the width %d', (label, width, left) => {
  // The label is copied because alignLabels writes into it, and the row of the table should stay
  // as it is.
  const report = { ...newReport('', false), footer: [{ ...label }] };
  alignLabels(report, width);
  expect(report.footer[0].left).toBe(left);
});

test.each([
  ['portrait', 12],
  ['landscape', 18],
])('paper that lies as %s has room for %d columns', (layout, columns) => {
  // This is the limit beyond which showPaper calls columns too wide, not the width of the paper.
  // Upright it lies from 1200 to below 1300, so 12 columns of 100 fit and 13 don't; turned round,
  // 18 fit and 19 don't.
  const widest = widestFor({ pageSize: 'A4', margin: 10, layout });
  expect([columns, columns + 1].map((count) => lineWidth(count, 0) <= widest)).toEqual([true, false]);
});
