// Runs in the measured pages: the same cells as a responsive data grid, as a plain table made of one string, and as the grid of desktop pages.
const COLUMNS = [
  { field: 'NO', title: 'No.' },
  { field: 'DAY', title: 'Date', format: 'yyyy/MM/dd' },
  { field: 'PRODUCT', title: 'Product' },
  { field: 'WAREHOUSE', title: 'Warehouse' },
  { field: 'DIRECTION', title: 'Direction' },
  { field: 'QUANTITY', title: 'Quantity', format: 'N0' },
  { field: 'PRICE', title: 'Price', format: 'N2' },
  { field: 'AMOUNT', title: 'Amount', format: 'N2' },
  { field: 'URGENT', title: 'Urgent', format: 'logic:Yes,No' },
  { field: 'NOTE', title: 'Note' },
];
const PRODUCTS = ['Task chair', 'Cordless drill 18 V', 'Shelf unit 5 × 80 cm', 'Wine box, 6 bottles', '"Fragile" labels'];

/**
 * Cell values come from the index i, not from the number, so rowsFrom(1, 100) and rowsFrom(101,
 * 100) differ in NO alone and the second page costs as much to draw as the first. Days stay valid
 * because i % 9 keeps both parts to one digit: i = 8 gives 2025-09-18, i = 9 starts again at
 * 2025-01-10. Prices are quarters, such as 37 / 4 = 9.25 for i = 1.
 */
const rowsFrom = (first, count) =>
  Array.from({ length: count }, (_, i) => ({
    NO: first + i,
    DAY: `2025-0${1 + (i % 9)}-1${i % 9}T00:00:00`,
    PRODUCT: PRODUCTS[i % 5],
    WAREHOUSE: ['Kiel', 'Malmö'][i % 2],
    DIRECTION: i % 3 ? 'in' : 'out',
    QUANTITY: 1 + ((i * 7) % 90),
    PRICE: ((i * 37) % 900) / 4,
    AMOUNT: (i * 311) % 9999,
    URGENT: i % 4 ? 'N' : 'Y',
    NOTE: i % 10 ? '' : 'Returned <damaged> & written off',
  }));

/**
 * The plain table is written as markup, so the note with "<damaged>" would turn into an element if
 * it were not escaped. Null and undefined become an empty text, while 0 stays "0".
 */
const escaped = (value) => `${value ?? ''}`.replace(/[&<>"]/g, (sign) => ({ '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' })[sign]);
/**
 * Columns with a format go through the formatter of the grids, so the plain table pays for the
 * same formatting and the comparison is left with the cost of the table itself.
 */
const shown = (row, { field, format }) => (format ? $.getFormatValue(row[field], row, format) : escaped(row[field]));
const button = (name, icon) => `<button type="button" class="datagrid-btn glyphicon glyphicon-${icon}" title="${name}" aria-label="${name}"></button>`;
const BUTTONS = `<td class="datagrid-command nowrap">${button('Edit', 'pencil')}${button('Delete', 'remove')}</td>`;
const head = (cells) => `<thead><tr>${cells.join('')}</tr></thead>`;
/**
 * Read once, when the page loads. It decides the table's classes, the markup of the cells and
 * whether measure stops before widening and scrolling, so the viewport must have its width before
 * the page is opened.
 */
const isPhone = window.innerWidth < 768;
const classes = `table table-hover table-condensed${isPhone ? ' table-xsblock' : ''}`;
/** On a phone every value has its column's title before it. */
const cellOf = (row, column) =>
  isPhone
    ? `<td data-field="${column.field}"><b class="table-cell-label">${column.title}</b>${shown(row, column)}</td>`
    : `<td>${shown(row, column)}</td>`;

/** Calls back when what was done has been painted. */
const painted = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

/**
 * Waits for a paint and 30 ms more before it reads the clock, so that work left over from the step
 * before is not counted here. The work may return a promise or nothing; what it awaits is part of
 * the time.
 */
async function timed(work) {
  await painted();
  await new Promise((done) => setTimeout(done, 30));
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** Runs over the rows, a third of a screen at a time, and back from their end: a step that moves nothing would time the wait for a frame. */
async function scroll(element) {
  let way = 300;
  for (let step = 0; step < 20; step += 1) {
    const { scrollTop } = element;
    element.scrollTop += way;
    // An unchanged position means that the end is reached. With 1000 px to scroll the positions
    // are 300, 600, 900, 1000; the next step moves nothing, so the direction turns and the same
    // step goes to 700.
    if (element.scrollTop === scrollTop) {
      way = -way;
      element.scrollTop += way;
    }
    await painted();
  }
}

/** The first column with a value gets wider, a little at a time, as by a pointer. */
async function widen(set) {
  for (let step = 1; step <= 5; step += 1) {
    // The widths run from 124 to 140 px. Each differs from the one before, so no step is without a
    // change to lay out.
    set(120 + step * 4);
    await painted();
  }
}

/**
 * Replaces the whole body, which removes the table of the round before and frees the id "t" that
 * the grids are looked up by.
 */
const place = (markup) => {
  document.body.innerHTML = `<div class="container-fluid"><div class="table-responsive">${markup}</div><div><ul class="pagination"></ul></div></div>`;
};

/**
 * The yardstick, and the shape that measure expects of a kind: start, show, whole, select and
 * edit. Scroll and widen are optional; without a scroll, measure returns after the edit.
 */
const plain = {
  start: () => place(`<table id="t" class="bootstrap-datagrid ${classes}">${head(['<th></th>', ...COLUMNS.map(({ title }) => `<th>${title}</th>`)])}<tbody></tbody></table>`),
  async show(rows) {
    // All rows become one string and are parsed in one go, which also replaces the rows of the
    // page before.
    document.querySelector('tbody').innerHTML = rows.map((row) => `<tr>${BUTTONS}${COLUMNS.map((column) => cellOf(row, column)).join('')}</tr>`).join('');
    await painted();
  },
  // After show no row is outstanding, so only a paint is awaited.
  whole: () => painted(),
  async select(index) {
    const { rows } = document.querySelector('tbody');
    document.querySelector('.selected')?.classList.remove('selected', 'info');
    rows[index].classList.add('selected', 'info');
    await painted();
  },
  async edit(index) {
    // The first cell holds the buttons and takes no input.
    const cells = [...document.querySelector('tbody').rows[index].cells].slice(1);
    const before = cells.map((cell) => cell.innerHTML);
    for (const cell of cells) {
      // Fixes the width that the cell has now, before its text gives way to an input that would
      // otherwise set the column's width.
      cell.style.width = `${cell.offsetWidth}px`;
      cell.innerHTML = '<input type="text" class="form-control">';
    }
    await painted();
    cells.forEach((cell, i) => {
      cell.innerHTML = before[i];
      cell.style.width = '';
    });
    await painted();
  },
};

/**
 * Turns an object into the text of a data-options attribute: the braces go and double quotes
 * become single ones, so a column begins 'field':'NO','title':'No.' and fits between the
 * attribute's double quotes. Names and values must therefore hold no quotes of either sort.
 */
const options = (column) => JSON.stringify(column).slice(1, -1).replace(/"/g, "'");
const grid = {
  answer: [],
  start() {
    // Answers from grid.answer at once, without a server, so that the figures hold rendering and
    // no network. The rows are read at each call, which is how show hands over new ones. The
    // replacement lasts as long as the page does, so measureOrders, which needs the real function,
    // has to run in a page where start was not called.
    $.loadData = (_name, _params, success, _failure, completion) => {
      success({ rows: grid.answer, total: grid.answer.length, keys: 'NO' });
      completion();
    };
    // The formatter is added after the quoted options because it must remain the name of a
    // function and not become a text.
    const cell = (column) => `<th data-options="${options(column)}${column.format ? ',formatter:$.fn.datagrid.methods.formatValue' : ''}">${column.title}</th>`;
    // Emptied before the grid is set up, so that a load during init finds no rows of the round
    // before.
    grid.answer = [];
    place(`<table id="t" class="${classes}" data-options="remoteName:'M.T',editCommandVisible:true,deleteCommandVisible:true">${head(COLUMNS.map(cell))}<tbody></tbody></table>`);
    $('#t').addClass('bootstrap-datagrid').datagrid('init');
  },
  async show(rows) {
    grid.answer = rows;
    $('#t').datagrid('load');
    await painted();
  },
  async whole(count) {
    // Show returns at the first paint, when rows may still be missing; this polls until all of
    // them are in the body. A count above the number of rows would never end.
    while (document.querySelector('tbody').rows.length < count) await new Promise((done) => setTimeout(done));
    await painted();
  },
  async select(index) {
    document.querySelector('tbody').rows[index].cells[1].click();
    await painted();
  },
  // The desktop kinds borrow these steps: their grid also sits at #t and takes the same two
  // commands.
  async edit(index) {
    $('#t').datagrid('beginEdit', index);
    await painted();
    $('#t').datagrid('cancelEdit');
    await painted();
  },
  scroll: () => scroll(document.querySelector('.table-responsive')),
  widen: () =>
    widen((width) => {
      const table = document.getElementById('t');
      // Splits at spaces outside brackets: "40px minmax(80px, 1fr) 90px" gives three tracks, not
      // four. The second track is then replaced and the others are put back as they were.
      const tracks = table.style.getPropertyValue('--columns').split(/ (?![^(]*\))/);
      // A long table takes its widths from the --columns property; otherwise the heading's minimum
      // width does the work. Both ways change the second column.
      if (table.classList.contains('long-table')) table.style.setProperty('--columns', [tracks[0], `${width}px`, ...tracks.slice(2)].join(' '));
      else document.querySelector('th:nth-child(2)').style.minWidth = `${width}px`;
    }),
};

/** The grid of desktop pages, with so many frozen columns. */
const desktop = (frozen) => ({
  start() {
    document.body.innerHTML = '<div style="height:100%"><table id="t"></table></div>';
    // Must stay a function expression: it reads the column's format through "this", which an arrow
    // function would not take from its caller.
    const formatter = function (value, row) {
      return $.getFormatValue(value, row, this.format);
    };
    // With frozen = 2 the columns NO and DAY are frozen, with 0 none. Columns without a format get
    // no formatter, as spreading undefined adds nothing.
    const columns = COLUMNS.map((column, i) => ({ ...column, editor: 'text', width: 120, frozen: i < frozen, ...(column.format && { formatter }) }));
    const tools = { view: $.fn.datagrid.defaults.views.rowTools, rowToolItems: [{ iconCls: 'icon-edit' }, { iconCls: 'icon-remove' }] };
    $('#t').datagrid({ columns, fit: true, ...tools });
  },
  async show(rows) {
    $('#t').datagrid('loadData', rows);
    await painted();
  },
  async whole(count) {
    // The rows may be spread over several table bodies, so their counts are added up before they
    // are compared.
    while ([...document.getElementById('t').tBodies].reduce((sum, { rows }) => sum + rows.length, 0) < count) await new Promise((done) => setTimeout(done));
    await painted();
  },
  async select(index) {
    document.getElementById('t').tBodies[0].rows[index].cells[3].click();
    await painted();
  },
  edit: grid.edit,
  scroll: () => scroll(document.querySelector('.datagrid-view')),
  widen: () => widen((width) => $('#t').datagrid('resizeColumn', { field: 'NO', width })),
});

/**
 * The keys are the names that bench/run.ts passes to measure; its type Kind has to list the same
 * ones.
 */
const KINDS = { grid, plain, desktop: desktop(0), frozen: desktop(2) };

const ORDERS = ['ORDER_NO', 'CUSTOMER_ID', 'EMPLOYEE_ID', 'ORDER_DATE', 'TOTAL'];
const NAMES = {
  CUSTOMER_ID: { remoteName: 'sBasic.Customers', valueField: 'CustomerID', textField: 'CompanyName' },
  EMPLOYEE_ID: { remoteName: 'sBasic.Employees', valueField: 'EmployeeID', textField: 'LastName' },
};

/** Orders of the server until they stand: with the names of their customers and sellers, or as they are. */
window.measureOrders = (hasNames) => {
  // Adds the lookup to a column only if names are wanted and NAMES has an entry for it. Of the
  // five columns two qualify.
  const lookup = (field) => (hasNames && NAMES[field] ? `,formatter:$.fn.datagrid.methods.formatDisplay,relation:{options:{${options(NAMES[field])}}}` : '');
  place(`<table id="t" class="${classes}" data-options="remoteName:'sOrders.ORDERS',pagination:true,pageSize:50">
    ${head(ORDERS.map((field) => `<th data-options="field:'${field}'${lookup(field)}">${field}</th>`))}<tbody></tbody></table>`);
  // Whole means a full page of 50 rows, as pageSize says, and no span still waiting for its name.
  // With fewer than 50 orders on the server the loop below would not end.
  const isWhole = () => {
    const { rows } = document.querySelector('tbody');
    return rows.length === 50 && ![...document.querySelectorAll('tbody span')].some((name) => !name.textContent);
  };
  return timed(async () => {
    $('#t').addClass('bootstrap-datagrid').datagrid('init');
    while (!isWhole()) await new Promise((done) => setTimeout(done));
    await painted();
  });
};

/** One round with one kind of table; every figure in milliseconds. */
window.measure = async (kind, count) => {
  const table = KINDS[kind];
  // Made before any clock starts, so building the rows is in none of the figures.
  const [first, next] = [rowsFrom(1, count), rowsFrom(count + 1, count)];
  table.start();
  const result = {};
  let begun = 0;
  result.first = await timed(() => {
    // Taken inside the timed work, after its waiting, so that "first" and "whole" count from the
    // same moment.
    begun = performance.now();
    return table.show(first);
  });
  await table.whole(count);
  result.whole = performance.now() - begun;
  result.next = await timed(() => table.show(next));
  // Waits outside the clock: rows that are still being added would otherwise slow the selection
  // that is timed next.
  await table.whole(count);
  result.select = await timed(() => table.select(5));
  result.edit = await timed(() => table.edit(7));
  if (!table.scroll || isPhone) return result;
  result.widen = await timed(() => table.widen());
  result.scroll = await timed(() => table.scroll());
  return result;
};
