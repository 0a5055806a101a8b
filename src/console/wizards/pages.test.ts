/*
 * Pins down, as literal JSON, the controls that the wizards write for server modules and for data
 * pages. The first suite hands tables with nested details to moduleControls, faultIn and
 * usualRelation. The second turns column records into rows with inOrder and pageColumn, lets
 * fillPart work them into a list of controls, and then compares that same list, since it is
 * changed in place. Whole lists go through sent, so a moved or additional member fails a test just
 * as a wrong value does. The fixtures are shared by the tests of a suite, which spread them into
 * new objects to vary them.
 */
import { describe, expect, it } from 'vitest';
import type { Control } from '../definition';
import { type ColumnRecord, createEditor, inOrder, pageColumn } from './columns';
import { fillPart } from './dataPage';
import { faultIn, moduleControls, type PickedTable, usualRelation } from './serverPage';

/** As the server gets them: members without a value are left out, and the order of the others counts. */
const sent = (controls: unknown): string[] => JSON.parse(JSON.stringify(controls)).map((control: unknown) => JSON.stringify(control));
/**
 * The indent after a break goes with it, so expected controls can be indented like the code. A
 * control must stay on one line, or it would count as two.
 */
const lines = (text: string): string[] => text.trim().split(/\n\s*/);

describe('modules', () => {
  const column = (id: string, checked = true, key = false) => ({ id, checked, key });
  // The third level. LINE is not ticked, but it ties the table to its master, and the expected
  // SELECT holds it all the same. Without a key, keys comes out as an empty string.
  const parts: PickedTable = {
    id: 'PARTS',
    columns: [column('LINE', false), column('PART')],
    relation: { master: 'LINE', detail: 'LINE' },
  };
  // NO is not ticked but is a key, so it is selected; NOTE is neither and is left out. The other
  // names try the quoting: a space or a word of SQL such as Order asks for brackets, and a name
  // that itself holds a closing bracket gets double quotes.
  const orders: PickedTable = {
    id: 'ORDER HEADS',
    columns: [column('NO', false, true), column('ship to'), column('a]b-c'), column('Order'), column('NOTE', false)],
    details: [
      {
        id: 'LINES',
        columns: [column('NO', true, true), column('LINE', true, true), column('數量')],
        relation: { master: 'NO', detail: 'NO' },
        details: [parts],
      },
    ],
  };

  // The order counts: a command, its update, then the tie to its master, and a whole tree of
  // details before the next table of the list.
  it('have a command and an update for each table, and a tie for each detail', () => {
    // The dot of old.UNITS becomes an underscore in the ids, while the SELECT keeps it inside the
    // brackets as part of one name. The space of ORDER HEADS stays in both.
    expect(sent(moduleControls([orders, { id: 'old.UNITS', columns: [column('UNIT')] }]))).toEqual(
      lines(`
        {"id":"ORDER HEADS","commandText":"SELECT NO,[ship to],\\"a]b-c\\",[Order] FROM [ORDER HEADS]","keys":"NO","type":"tarncommand"}
        {"id":"ucORDER HEADS","tarncommand":"ORDER HEADS","type":"updatecomponent"}
        {"id":"LINES","commandText":"SELECT NO,LINE,數量 FROM LINES","keys":"NO,LINE","type":"tarncommand"}
        {"id":"ucLINES","tarncommand":"LINES","type":"updatecomponent"}
        {"id":"tdsLINES","masterCommand":"ORDER HEADS","detailCommand":"LINES","masterColumns":"NO","detailColumns":"NO","type":"tarndatasource"}
        {"id":"PARTS","commandText":"SELECT LINE,PART FROM PARTS","keys":"","type":"tarncommand"}
        {"id":"ucPARTS","tarncommand":"PARTS","type":"updatecomponent"}
        {"id":"tdsPARTS","masterCommand":"LINES","detailCommand":"PARTS","masterColumns":"LINE","detailColumns":"LINE","type":"tarndatasource"}
        {"id":"old_UNITS","commandText":"SELECT UNIT FROM [old.UNITS]","keys":"","type":"tarncommand"}
        {"id":"ucold_UNITS","tarncommand":"old_UNITS","type":"updatecomponent"}`),
    );
  });

  // LINES, which the cases below spoil in copies; the empty list only stands in for the optional
  // member.
  const [below] = orders.details ?? [];
  // The first case is sound, and the others spoil a detail, so the check has to go below the top
  // table. Keys are written joined by commas, so a key named "a,b" would read as two. A relation
  // is faulty when it is empty, and also when one column faces two.
  it.each<[PickedTable, string | undefined]>([
    [orders, undefined],
    [{ ...orders, details: [{ ...parts, columns: [column('PART', false)] }] }, 'columns PARTS'],
    [{ ...orders, details: [{ ...below, columns: [...below.columns, column('a,b', true, true)] }] }, 'key a,b'],
    [{ ...orders, details: [{ ...below, relation: {} }] }, 'relation ORDER HEADS LINES'],
    [{ ...orders, details: [{ ...below, relation: { master: 'NO', detail: 'NO,LINE' } }] }, 'relation ORDER HEADS LINES'],
  ])('name what would not work %#', (table, fault) => {
    // Sound tables give no fault at all, and the optional call passes that on as undefined, which
    // toBe tells from an empty text.
    expect(faultIn([table])?.join(' ')).toBe(fault);
  });

  // Keys of the master are looked up by name in the detail, whatever their case: NO finds no, and
  // each side keeps its spelling. Where no key is found there, the key is tied to the first
  // column, NO to FIRM. Without a key the first columns are tied, DAY to NO, although both sides
  // have a NO.
  it.each([
    ['NO*,DAY', 'LINE,no', 'NO/no'],
    ['NO*,LINE*', 'NO,LINE,PART', 'NO,LINE/NO,LINE'],
    ['DAY,NO*', 'FIRM,LINE', 'NO/FIRM'],
    ['DAY,NO', 'NO', 'DAY/NO'],
  ])('%s and %s are tied by %s unless their developer says otherwise', (master, detail, tie) => {
    // A star marks a key and is cut from the name.
    const columns = (list: string) => list.split(',').map((name) => column(name.replace('*', ''), true, name.endsWith('*')));
    // Object.values follows the order of members, so the answer has to name the master before the
    // detail.
    expect(Object.values(usualRelation(columns(master), columns(detail))).join('/')).toBe(tie);
  });
});

describe('data pages', () => {
  // Out of order on purpose: by seq, ID comes before NAME. The default of NAME holds the
  // characters that need escaping, and the empty one of REGION must not lead to a default.
  const records: ColumnRecord[] = [
    { value: 'NAME', text: 'Name', seq: 2, validate: true, maxLength: 40, query: 'normal', default: `O'Neill "&" \\Co` },
    { value: 'ID', text: 'No.', seq: 1 },
    { value: 'SINCE', text: 'Since', seq: 3, editor: 'datebox', query: 'range' },
    { value: 'REGION', text: 'Region', seq: 4, editor: 'refval', default: '' },
  ];
  // In these rows ID has the index 0 and NAME the index 1, by which tests below pick them.
  const rows = (isMaster: boolean) => inOrder(records).map((record) => pageColumn(record, isMaster));
  const region = { remoteName: 'BASE.REGIONS', valueField: 'ID', valueTitle: 'No.', textField: 'NAME', textTitle: 'Name' };

  // Just the grid differs between the kinds: for client each new column has an editor, for
  // bootstrap only the lookup is kept, as a relation. A normal query gives one field with "=", a
  // range gives two, ">=" and then "<=". SINCE is asked for although the grid doesn't show it.
  it.each([
    [
      'client',
      `{"id":"dgMaster","type":"datagrid","columns":[{"field":"own"},{"field":"ID","title":"No.","width":80,"editor":{"type":"textbox","width":80}},{"field":"NAME","title":"Name","width":80,"editor":{"type":"textbox","width":80,"maxLength":40}},{"field":"REGION","title":"Region","width":80,"editor":{"type":"refval","width":80,"remoteName":"BASE.REGIONS","textField":"NAME","textTitle":"Name","valueField":"ID","valueTitle":"No."}}],"remoteName":"SHOP.CUSTOMERS","queryColumns":[{"field":"NAME","title":"Name","newRow":true,"span":1,"operator":"=","editor":{"type":"textbox","width":120,"maxLength":40}},{"field":"SINCE","title":"Since","newRow":true,"span":1,"operator":">=","editor":{"type":"datebox","width":120}},{"field":"SINCE","title":"Since","newRow":true,"span":1,"operator":"<=","editor":{"type":"datebox","width":120}}]}`,
    ],
    [
      'bootstrap',
      `{"id":"dgMaster","type":"datagrid","columns":[{"field":"own"},{"field":"ID","title":"No.","width":80},{"field":"NAME","title":"Name","width":80},{"field":"REGION","title":"Region","width":80,"relation":{"type":"refval","width":80,"remoteName":"BASE.REGIONS","textField":"NAME","textTitle":"Name","valueField":"ID","valueTitle":"No."}}],"remoteName":"SHOP.CUSTOMERS","queryColumns":[{"field":"NAME","title":"Name","newRow":true,"span":1,"operator":"=","editor":{"type":"textbox","width":120,"maxLength":40}},{"field":"SINCE","title":"Since","newRow":true,"span":1,"operator":">=","editor":{"type":"datebox","width":120}},{"field":"SINCE","title":"Since","newRow":true,"span":1,"operator":"<=","editor":{"type":"datebox","width":120}}]}`,
    ],
  ])('of the kind %s are whole', (kind, grid) => {
    // The column "own" shows that what a grid already has stays in front of the new columns. The
    // grid of the details stands inside the form, so it has to be found at that depth.
    const controls: Control[] = [
      { id: 'dgMaster', type: 'datagrid', columns: [{ field: 'own' }] },
      { id: 'dfMaster', type: 'dataform', columns: [], childrens: [{ id: 'dgDetail', type: 'datagrid', columns: [], queryColumns: [] }] },
    ];
    // SINCE is kept out of the grid and ID out of the form, so that each flag shows in the result.
    // For the other rows the spread of false adds nothing.
    const columns = rows(true).map((row) => ({
      ...row,
      ...(row.field === 'REGION' && region),
      grid: row.field !== 'SINCE',
      form: row.field !== 'ID',
    }));
    fillPart(controls, 'Master', { kind, remoteName: 'SHOP.CUSTOMERS', columns });
    // A default of "0" counts, unlike an empty one. ID needs no validation, so no vaDetail is
    // expected.
    fillPart(controls, 'Detail', { kind, remoteName: 'SHOP.VISITS', columns: [{ ...rows(false)[0], default: '0' }] });
    // Inside constant['...'] both kinds of quotes and the backslash get a backslash each. JSON
    // doubles that one and the template literal doubles it again, which makes four before the
    // apostrophe of O'Neill.
    expect(sent(controls)).toEqual([
      grid,
      ...lines(`
        {"id":"dfMaster","type":"dataform","columns":[{"field":"NAME","title":"Name","editor":{"type":"textbox","width":180,"maxLength":40}},{"field":"SINCE","title":"Since","editor":{"type":"datebox","width":180}},{"field":"REGION","title":"Region","editor":{"type":"refval","width":180,"remoteName":"BASE.REGIONS","textField":"NAME","textTitle":"Name","valueField":"ID","valueTitle":"No."}}],"childrens":[{"id":"dgDetail","type":"datagrid","columns":[{"field":"ID","title":"No.","width":80${kind === 'client' ? ',"editor":{"type":"textbox","width":80}' : ''}}],"queryColumns":[],"remoteName":"SHOP.VISITS"}],"remoteName":"SHOP.CUSTOMERS"}
        {"id":"deMaster","type":"default","bindingObject":"dfMaster","columns":[{"field":"NAME","defaultValue":"constant['O\\\\'Neill \\\\\\"&\\\\\\" \\\\\\\\Co']"}]}
        {"id":"vaMaster","type":"validate","bindingObject":"dfMaster","columns":[{"field":"NAME","required":true,"validType":""}]}
        {"id":"deDetail","type":"default","bindingObject":"dgDetail","columns":[{"field":"ID","defaultValue":"constant['0']"}]}`),
    ]);
  });

  // With form and panel present, the panel gets the columns and both get the remoteName.
  it('fill the panel of a form in place of the form', () => {
    const column = { ...rows(true)[1], default: '' };
    const withForm: Control[] = [
      { id: 'dfMaster', columns: [] },
      { id: 'dpMaster', columns: [] },
    ];
    const alone: Control[] = [{ id: 'dpMaster', columns: [] }];
    for (const controls of [withForm, alone]) fillPart(controls, 'Master', { kind: 'semantic', remoteName: 'A.B', columns: [column] });
    const check =
      '{"id":"vaMaster","type":"validate","bindingObject":"dpMaster","columns":[{"field":"NAME","required":true,"validType":""}]}';
    expect(sent(withForm)).toEqual([
      '{"id":"dfMaster","columns":[],"remoteName":"A.B"}',
      '{"id":"dpMaster","columns":[{"field":"NAME","title":"Name","editor":{"type":"textbox","width":180,"maxLength":40}}],"remoteName":"A.B"}',
      check,
    ]);
    // Without a form the panel stays as it was, but the validation is still added and bound to it.
    expect(sent(alone)).toEqual(['{"id":"dpMaster","columns":[]}', check]);
  });

  it('name the columns of a grid of lookups as that grid does', () => {
    const row = { ...pageColumn({ value: 'REGION', editor: 'combogrid' }, true), ...region };
    // A combogrid says idField and idTitle where the refval above has valueField and valueTitle.
    expect(JSON.stringify(createEditor(row, 80))).toBe(
      '{"type":"combogrid","width":80,"remoteName":"BASE.REGIONS","textField":"NAME","textTitle":"Name","idField":"ID","idTitle":"No."}',
    );
  });
});
