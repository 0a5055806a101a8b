// Data list, tree, carousel and report viewer over a server whose answers the test gives itself, also in the wrong order.
import $ from 'jquery';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { DatasetResult, LoadParams, Row } from '../data/records';
import './model';
import './dialogs';
import './files';
import './formats';
import './mainEndpoint';
import './form';
import './datagrid';
import './datalist';
import './carousels';
import './fieldonblur';
import './reportviewer';
import './tree';

/**
 * One call of $.loadData that is held open. The test settles it by hand, which lets it answer two
 * reads in the wrong order or fail one of them.
 */
interface Read {
  params: LoadParams;
  answer(data: unknown): void;
  fail(): void;
}
let reads: Read[];
/**
 * The server's table. Tests change it between two reads, and page() cuts its pages from whatever
 * it holds when the answer is given, not when the read was asked.
 */
let stored: Row[];

/** What the server would answer to a read now. */
const page = ({ rows = 2, page: number = 1 }: LoadParams): DatasetResult => ({
  rows: stored.slice((number - 1) * rows, number * rows).map((row) => ({ ...row })),
  total: stored.length,
  keys: 'ID',
});
/**
 * Takes the waiting reads out before it answers them. A read that an answer sets off therefore
 * stays in `reads` for the next call. With total false the caller gets the bare array of all rows,
 * otherwise one page with total and keys.
 */
const answerAll = (): void => {
  for (const read of reads.splice(0)) read.answer(read.params.total === false ? stored : page(read.params));
};

const place = (markup: string): JQuery => $(markup).appendTo(document.body);
const ids = (list: JQuery): unknown[] => list.datalist('getRows').map(({ ID }) => ID);
/**
 * A native click, so that listeners added without jQuery run too. If nothing matches, it throws,
 * and the test fails at this point.
 */
const click = (where: JQuery, selector: string): void => (where.find(selector).get(0) as HTMLElement).click();

beforeEach(() => {
  reads = [];
  stored = Array.from({ length: 7 }, (_, i) => ({ ID: i + 1, NAME: `Row ${i + 1}` }));
  Object.assign(window, {
    locale: {
      view: 'View ',
      edit: 'Edit ',
      remove: 'Delete ',
      confirm: 'Confirm to ',
      loading: 'Loading...',
      reportNotFound: 'No report',
      noRows: 'No rows',
    },
  });
  vi.spyOn($, 'loadData').mockImplementation((_name, params, success, failure, end) => {
    // The order matters: success or failure comes first, then end, and end runs after both kinds
    // of outcome.
    const finish = (step?: () => void): void => {
      step?.();
      end?.();
    };
    reads.push({
      params,
      answer: (data) => finish(() => success?.(data as never)),
      fail: () => finish(() => failure?.({ responseText: 'down' })),
    });
  });
});
// Puts back the methods of $ that a test has spied on, and empties the body so that fixed ids such
// as 'dl' and 'df' do not occur twice.
afterEach(() => {
  vi.restoreAllMocks();
  document.body.textContent = '';
});

describe('data list', () => {
  const options = `remoteName:'sA.ROWS',pageSize:2,pagination:true,deleteCommandVisible:true,columns:[{field:'NAME'}]`;
  // `more` goes behind the common options, and tests count on the later of two equal keys to win,
  // as with ',pagination:false'. The first page is already answered on return.
  const start = (more = ''): JQuery => {
    const list = place('<div id="dl" class="bootstrap-datalist"></div>').attr('data-options', options + more);
    list.datalist('init');
    answerAll();
    return list;
  };
  const remove = (list: JQuery, index: number): void => {
    vi.spyOn($, 'confirm').mockImplementation((_text, then) => then?.(true));
    // Takes the row out of `stored` before success runs, so the pages of later reads have already
    // moved up by one.
    const updateData = vi.spyOn($, 'updateData').mockImplementation((_name, [{ deleted = [] }], _check, success, _failure, end) => {
      stored = stored.filter(({ ID }) => !deleted.some((row) => row.ID === ID));
      success?.([]);
      end?.();
    });
    list.datalist('delete_row', index);
    expect(updateData.mock.lastCall?.[1]).toEqual([{ table: 'ROWS', inserted: [], updated: [], deleted: [expect.anything()] }]);
    expect(updateData.mock.lastCall?.[2]).toBeFalsy();
  };

  // Rows 1 to 4 are shown, then 1 and 3 are deleted, which leaves 2, 4, 5, 6, 7 on the server. Two
  // rows shown at two a page make page 2 the next one, and it holds 5 and 6. Counting on to page 3
  // would give 7 and skip those two.
  it('reads on where the next row stands, also after deletions, and shows no row twice', () => {
    const list = start();
    expect(reads).toHaveLength(0);
    click(list, '.datalist-next');
    answerAll();
    remove(list, 0);
    remove(list, 1);
    expect(ids(list)).toEqual([2, 4]);
    click(list, '.datalist-next');
    expect(reads[0].params).toMatchObject({ rows: 2, page: 2, whereItems: null });
    answerAll();
    expect(ids(list)).toEqual([2, 4, 5, 6]);
    click(list, '.datalist-next');
    answerAll();
    expect(ids(list)).toEqual([2, 4, 5, 6, 7]);
    expect(list.find('.datalist-next')).toHaveLength(0);
  });

  it('says so when its last row has gone', async () => {
    stored = [{ ID: 1 }];
    const list = start();
    remove(list, 0);
    await vi.waitFor(() => expect(list.find('[role=status]').text()).toBe('No rows'));
    list.datalist('loadData', { rows: [{ ID: 2 }], total: 1 });
    expect([ids(list), list.children().length]).toEqual([[2], 1]);
  });

  // With two rows added in front, page 2 holds rows 1 and 2, which are shown already. The list
  // then reads on by itself, and the second answerAll settles that read with rows 3 and 4.
  it('finds new rows although others have added some in front', () => {
    const list = start();
    stored.unshift({ ID: -1 }, { ID: -2 });
    click(list, '.datalist-next');
    answerAll();
    answerAll();
    expect(ids(list)).toEqual([1, 2, 3, 4]);
  });

  // The first NAME is the six characters '&nbsp;' and has to appear as such. The missing one
  // becomes a real no-break space. Both must hold with and without formatValue.
  it('shows a missing value as a blank, and a text as it is written', () => {
    stored = [{ ID: 1, NAME: '&nbsp;' }, { ID: 2 }];
    const list = start(",columns:[{field:'NAME'},{field:'NAME',formatter:$.fn.datagrid.methods.formatValue}]");
    const cells = list.find('.row > div:not(.list-item-menu)').get();
    expect(cells.map(({ textContent }) => textContent)).toEqual(['&nbsp;', '&nbsp;', '\u00a0', '\u00a0']);
  });

  it('stays at its first page without pagination, however often it is read', () => {
    const list = start(',pagination:false');
    list.datalist('load');
    answerAll();
    expect([reads.length, ids(list)]).toEqual([0, [1, 2]]);
  });

  it('gives the button and the page number back after a failure', () => {
    const showError = vi.spyOn($, 'showError').mockImplementation(() => undefined);
    const list = start();
    click(list, '.datalist-next');
    reads.splice(0)[0].fail();
    expect(showError).toHaveBeenCalledTimes(1);
    expect(list.datalist('options').page).toBe(1);
    // The button is freed a little later than the failure is reported, hence the wait.
    return vi.waitFor(() => expect(list.find('.datalist-next').prop('disabled')).toBe(false));
  });

  // Without pagination there is normally no button for more rows. After a failed first read it
  // appears as the way to repeat that read, and it goes once rows have come.
  it('offers to try again when nothing could be read', () => {
    vi.spyOn($, 'showError').mockImplementation(() => undefined);
    const list = place('<div id="dl" class="bootstrap-datalist"></div>').attr('data-options', `${options},pagination:false`);
    list.datalist('init');
    reads.splice(0)[0].fail();
    click(list, '.datalist-next');
    answerAll();
    expect([ids(list), list.children('.datalist-next').length]).toEqual([[1, 2], 0]);
  });

  // Both reads are open when the newer one is answered. The older answer, rows 1 and 2, arrives
  // last and must not replace row 3.
  it('shows only the answer of the newest read', () => {
    const list = place(`<div id="dl" data-options="${options}"></div>`);
    list.datalist('init');
    list.datalist('setWhere', [{ field: 'ID', operator: '=', value: 3 }]);
    const [old, wanted] = reads.splice(0);
    expect(wanted.params.whereItems).toBe('[{"field":"ID","operator":"=","value":3}]');
    wanted.answer({ rows: [{ ID: 3 }], total: 1, keys: 'ID' });
    old.answer(page(old.params));
    expect(ids(list)).toEqual([3]);
  });

  // Both deletions are asked for before either is confirmed by the server. Once the first item has
  // gone, the second stands at index 0, so removing by the remembered index 1 would miss it.
  it('removes the deleted item, not the one that stands in its place by then', () => {
    const list = start();
    const waiting: (() => void)[] = [];
    vi.spyOn($, 'confirm').mockImplementation((_text, then) => then?.(true));
    vi.spyOn($, 'updateData').mockImplementation((...[, , , success]) => void waiting.push(() => success?.([])));
    list.datalist('delete_row', 0);
    list.datalist('delete_row', 1);
    for (const finish of waiting) finish();
    expect(ids(list)).toEqual([]);
  });

  // An ID of 0 is a value and shows as '0', while null shows as a blank. A formatter's result goes
  // in as HTML, and for null it is handed '&nbsp;', hence '<b>&nbsp;1</b>' in row 1. Plain values
  // are escaped, so the img stays text.
  it('shows values as text, and nothing for none', () => {
    stored = [{ ID: 0, NAME: '<img src=x onerror=alert(1)>' }, { ID: null }];
    Object.assign(window, { upper: (value: unknown, _row: Row, index: number) => `<b>${value}${index}</b>` });
    const list = start(`,columns:[{field:'NAME',columnCls:'a'},{field:'ID',columnCls:'b'},{field:'ID',columnCls:'c',formatter:upper},
      {field:'ID',columnCls:'d',formatter:$.fn.datagrid.methods.formatValue}]`);
    const cells = (name: string): string[] =>
      list
        .find(`.${name}`)
        .get()
        .map((cell) => cell.innerHTML);
    expect(cells('a')).toEqual(['&lt;img src=x onerror=alert(1)&gt;', '&nbsp;']);
    expect(cells('b')).toEqual(['0', '&nbsp;']);
    expect(cells('c')).toEqual(['<b>00</b>', '<b>&nbsp;1</b>']);
    expect(cells('d')).toEqual(['0', '&nbsp;']);
  });

  it('leaves what was typed in the form beside it when another item is to be opened', () => {
    const form = place(
      `<div id="df" class="bootstrap-form" data-options="remoteName:'sA.ROWS'"><input class="form-control" name="ID"></div>`,
    );
    form.form('init');
    const list = start(",editForm:'df'");
    const opened = (index: number): unknown => {
      list.datalist('edit_row', index);
      return form.find('input').val();
    };
    expect([opened(0), opened(1)]).toEqual(['1', '2']);
    // Stands for typing that has not been saved. The next edit_row must keep the 7 and raise one
    // alert instead of loading item 0.
    form.find('input').val('7');
    const alert = vi.spyOn($, 'alert').mockReturnValue();
    expect([opened(0), alert.mock.calls.length]).toEqual(['7', 1]);
  });

  it('opens the form on the selected item when the page agrees', () => {
    const open = vi.fn();
    vi.spyOn($.fn.form.methods, 'open').mockImplementation((_form, request) => open(request));
    vi.spyOn($.fn.form.methods, 'getDefaultValues').mockReturnValue({ ID: 9 });
    place('<div id="df"></div>');
    const [onSelect, onUpdate] = [vi.fn(), vi.fn()];
    Object.assign(window, { onSelect, onUpdate, onInsert: () => true });
    const list = start(`,editForm:'df',editCommandVisible:true,onSelect:onSelect,onUpdate:onUpdate,onInsert:onInsert`);
    // Nothing is selected yet, so this ends before the page is asked.
    list.datalist('edit_row');
    expect(onUpdate).not.toHaveBeenCalled();
    click(list, '.list-item:nth-child(2) [command=showCommand]');
    expect(onSelect).toHaveBeenCalledWith(1, stored[1]);
    // The menu is searched for in the whole document. It offers the two commands that the options
    // make visible; View is not among them.
    expect($('.command-menu').text()).toBe('EditDelete');
    click($('.command-menu'), 'button');
    expect(onUpdate).toHaveBeenCalledTimes(1);
    expect(open).not.toHaveBeenCalled();
    // Until here the mock answered undefined, which kept the form shut. True lets the same
    // selected row open.
    onUpdate.mockReturnValue(true);
    list.datalist('edit_row');
    expect(open).toHaveBeenLastCalledWith({ row: stored[1], status: 'updated', keys: 'ID' });
    list.datalist('insert_row');
    expect(open).toHaveBeenLastCalledWith({ row: { ID: 9 }, status: 'inserted', keys: 'ID' });
  });
});

// The read asks with total false and so gets a bare array. A caption of 0 counts as empty here,
// which leaves one caption for two slides. The blank in 'a b.png' has to be encoded in the
// address.
it('shows slides with their pictures, and captions that are not empty', () => {
  const carousel = place(`<div id="ca" class="carousel" data-options="remoteName:'sA.ROWS',pageSize:3,imageField:'P',captionField:'C'">
    <ol class="carousel-indicators"></ol><div class="carousel-inner"></div></div>`);
  stored = [
    { P: 'a b.png', C: '<b>' },
    { P: 'c.png', C: 0 },
  ];
  carousel.carousels('init');
  expect(reads[0].params).toEqual({ rows: 3, page: 1, total: false });
  answerAll();
  expect(
    carousel
      .find('img')
      .get()
      .map((image) => image.getAttribute('src')?.split('/').pop()),
  ).toEqual(['file?q=a%20b.png', 'file?q=c.png']);
  expect(
    carousel
      .find('.carousel-caption')
      .get()
      .map((caption) => caption.textContent),
  ).toEqual(['<b>']);
  expect([carousel.find('.item.active').length, carousel.find('li.active').length, carousel.find('li').length]).toEqual([1, 1, 2]);
});

describe('tree', () => {
  const start = (more = ''): JQuery => {
    stored = [
      { ID: 1, NAME: '<i>Firm' },
      { ID: 2, UP: 1, NAME: 'Sales' },
      { ID: 3, UP: '2', NAME: 'Asia' },
      { ID: 4, NAME: 'Other' },
    ];
    const tree = place('<div id="tr"></div>').attr(
      'data-options',
      `remoteName:'sA.ROWS',idField:'ID',parentField:'UP',textField:'NAME'${more}`,
    );
    tree.tree('init');
    answerAll();
    return tree;
  };
  const shown = (tree: JQuery): string[] =>
    tree
      .find('.tree-text:visible')
      .get()
      .map(({ textContent }) => textContent ?? '');

  it('opens level by level, and tells which node was chosen', () => {
    const selected = vi.fn();
    Object.assign(window, { selected });
    // Closed branches stay in the document and are only marked by aria-expanded. Without this rule
    // ':visible' in shown() would count their nodes too.
    $('<style>li[aria-expanded=false] > ul { display: none }</style>').appendTo(document.body);
    const tree = start(',onNodeSelected:selected');
    expect(shown(tree)).toEqual(['<i>Firm', 'Sales', 'Other']);
    click(tree, '[aria-level="2"] .tree-toggle');
    expect(shown(tree)).toEqual(['<i>Firm', 'Sales', 'Asia', 'Other']);
    // Opening a branch is not choosing a node, so the toggle must not reach the page's handler.
    expect(selected).not.toHaveBeenCalled();
    click(tree, '[aria-level="3"] .tree-text');
    expect(selected.mock.lastCall?.[1]).toMatchObject({ text: 'Asia', row: stored[2], nodes: null });
    click(tree, '[aria-level="1"] .tree-toggle');
    expect(shown(tree)).toEqual(['<i>Firm', 'Other']);
  });

  it('is walked by keyboard', () => {
    const tree = start(',levels:1');
    const walk = (...keys: string[]): string => {
      // The focused element is looked up again for each key, because the key before may have moved
      // the focus.
      for (const key of keys) document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
      return $(document.activeElement ?? [])
        .find('.tree-text')
        .first()
        .text();
    };
    (tree.find('[tabindex=0]').get(0) as HTMLElement).focus();
    expect(walk('ArrowDown')).toBe('Other');
    // The first ArrowRight opens Firm, the second steps to its first child.
    expect(walk('Home', 'ArrowRight', 'ArrowRight')).toBe('Sales');
    expect(walk('ArrowRight', 'ArrowDown')).toBe('Asia');
    // From Asia the keys go up to Sales, close Sales, and go up to Firm. ArrowLeft closes an open
    // node before it leaves it.
    expect(walk('ArrowLeft', 'ArrowLeft', 'ArrowLeft')).toBe('<i>Firm');
    expect(walk('End', 'Enter')).toBe('Other');
    expect(tree.find('[aria-selected=true]').text()).toBe('Other');
  });
});

describe('report viewer', () => {
  const asked: { request: object; answer(text: string): void; fail(text: string): void }[] = [];
  const start = (more = ''): JQuery => {
    // The array is shared by the tests of this group, so each start empties it and asked[0] is the
    // new viewer's first request.
    asked.length = 0;
    vi.spyOn($, 'exportFile').mockImplementation((_type, _id, request, success, failure) => {
      asked.push({ request, answer: (text) => success?.(text), fail: (responseText) => failure?.({ responseText }) });
    });
    const viewer = place('<div id="rv"><div class="report"></div></div>');
    viewer.attr('data-options', `remoteName:'sA.ROWS',reportName:'all&more',sortName:'ID',visible:true,preload:true${more}`);
    viewer.reportviewer('init');
    return viewer;
  };
  // The last part of each frame's address, without the server's path. It shows which file is asked
  // for and whether its name was encoded.
  const frames = (viewer: JQuery): string[] =>
    viewer
      .find('iframe')
      .get()
      .map((frame) => (frame as HTMLIFrameElement).src.split('/').pop() ?? '');

  it('asks for its tables and parameters, and shows the newest report alone', () => {
    const viewer = start(`,datasources:[{datasourceName:'D',remoteName:'sA.LINES'}],parameters:[{parameterName:'a',value:1}]`);
    expect(asked[0].request).toEqual({
      tables: [
        { id: 'Master', remoteName: 'sA.ROWS', sort: 'ID', order: undefined },
        { id: 'D', remoteName: 'sA.LINES' },
      ],
      parameters: { a: 1 },
    });
    viewer.reportviewer('setWhere', 'ID=1');
    expect(asked[1].request).toMatchObject({ tables: [{ whereStr: 'ID=1', whereItems: null }, {}] });
    // The request made by setWhere is answered first and the original one after it. The late 'old'
    // must add no frame. The & in the file's name becomes %26, or it would end the q parameter.
    asked[1].answer('new&file');
    asked[0].answer('old');
    expect(frames(viewer)).toEqual(['file?q=new%26file&n=ROWS&t=inline']);
    expect(viewer.find('.datagrid-mask')).toHaveLength(0);
  });

  it('follows a print job, and leaves nothing behind after a failure', () => {
    const showError = vi.spyOn($, 'showError').mockImplementation(() => undefined);
    // Reports the job as finished at once. The viewer passes on the whole answer 'print:job1', but
    // the frame asks for the name that the finished job hands back, 'job1'.
    const progress = vi.spyOn($, 'showProgressInfo').mockImplementation((_area, _id, done) => done('job1'));
    const viewer = start();
    asked[0].answer('print:job1');
    expect(progress.mock.lastCall?.[1]).toBe('print:job1');
    expect(frames(viewer)).toEqual(['file?q=job1&n=ROWS&t=inline']);
    viewer.reportviewer('load');
    asked[1].fail('reportNotFound');
    // The failure's text is a key of window.locale: 'reportNotFound' turns into 'No report',
    // followed by the report's name. The frame of the former report has to go as well.
    expect(showError).toHaveBeenLastCalledWith({ responseText: 'No report:all&more' });
    expect(viewer.find('.report').children()).toHaveLength(0);
  });

  it('stays hidden unless the page was opened for it', () => {
    expect(start(',visible:false').is(':visible')).toBe(false);
    // The second viewer has the same id, so the first one must leave the page before it is built.
    document.body.textContent = '';
    // REPORT_ID may name several viewers, separated by commas; this one is shown because its id
    // 'rv' is among them.
    vi.spyOn($, 'getEncryptParameters').mockReturnValue({ REPORT_ID: 'x,rv' });
    expect(start(',visible:false').is(':visible')).toBe(true);
    expect(asked).toHaveLength(1);
  });
});

describe('formula fields', () => {
  it('computes the fields of a form, and writes without a further notice', () => {
    const form = place(`<div id="df"><input class="form-control" name="QTY" value="2"><input class="form-control" name="PRICE" value="19.9">
      <input class="form-control" name="SUM"></div>`);
    // The quantity differs from the 2 in the input on purpose: 59.7 is 3 * 19.9, so the formula
    // has read getRow. Plain JavaScript gives 59.699999999999996, so the result is rounded too.
    vi.spyOn($.fn.form.methods, 'getRow').mockReturnValue({ QTY: '3', PRICE: '19.9' });
    const formula = place('<div class="bootstrap-fieldonblur"></div>');
    formula.fieldonblur({ bindingObject: 'df', columns: [{ targetField: 'SUM', expression: 'QTY*PRICE' }] });
    // A change in another container leaves the formula of 'df' alone.
    $.triggerValueChanged('other', 'QTY');
    expect(form.find('[name=SUM]').val()).toBe('');
    $.triggerValueChanged('df', 'QTY');
    expect(form.find('[name=SUM]').val()).toBe('59.7');
    // Somebody else has changed the price: that counts only for what the user's own changes lead to.
    form.find('[name=SUM]').val('60');
    // SUM does not depend on REMARK, so the 60 stays. With QTY as the user's own change, the same
    // notice computes SUM anew.
    $.triggerValueChanged('df', 'PRICE', { own: ['REMARK'] });
    expect(form.find('[name=SUM]').val()).toBe('60');
    $.triggerValueChanged('df', 'PRICE', { own: ['QTY'] });
    expect(form.find('[name=SUM]').val()).toBe('59.7');
    const showError = vi.spyOn($, 'showError').mockImplementation(() => undefined);
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    // The columns are replaced on the live options, and the next notice already uses them. The
    // expression names a function that formulas do not know: it is reported, not called, and the
    // 59.7 in the field gives way to a blank.
    formula.fieldonblur('options').columns = [{ targetField: 'SUM', expression: 'alert(QTY)' }];
    $.triggerValueChanged('', 'QTY');
    expect(showError).toHaveBeenCalledWith({ responseText: 'alert is not a function of formulas' });
    expect(form.find('[name=SUM]').val()).toBe('');
  });
});
