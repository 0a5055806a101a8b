import $ from 'jquery';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import '../handlers';
import { installMenuPage } from './page';
import { closeCurrentTab } from './tabs';

beforeAll(installMenuPage);
afterEach(() => {
  document.body.innerHTML = '';
  sessionStorage.clear();
});

const parametersOf = (address?: string) => JSON.parse(sessionStorage.getItem(address?.split('?p=')[1] ?? '') ?? 'null');

test('a page entry carries its address, and its parameters wait under the key in it', () => {
  const item = { MENUID: 'M1', CAPTION: 'A <b>&', PACKAGE: 'PVQ', FORM: 'orders', ITEMPARAM: 'A=1&&B=%20x&C=1=2&D' };
  const link = $(window.createMenuItem(item, false)).find('a');
  expect(link.text()).toBe('A <b>&');
  expect(link.attr('mid')).toBe('menu_M1');
  expect(link.attr('url')).toMatch(/^PVQ\/orders\.html\?p=[0-9a-f]{8}$/);
  expect(parametersOf(link.attr('url'))).toEqual({ A: '1', B: '%20x' });
  const others: [object, string][] = [
    [{ ITEMPARAM: '' }, 'PVQ/orders.html'],
    [{ ITEMPARAM: 'class=glyphicon glyphicon-plane' }, 'PVQ/orders.html'],
    [{ PACKAGE: null, FORM: null, ITEMPARAM: null }, '/.html'],
    [{ FORM: 'https://erp.test/help?a=1' }, 'https://erp.test/help?a=1'],
    [{ FORM: 'app:com.maps;maps:///x' }, 'app:com.maps;maps:/x'],
    [{ FORM: 'approvals', ITEMPARAM: '' }, 'PVQ/approvals.html'],
  ];
  for (const [members, address] of others)
    expect(
      $(window.createMenuItem({ ...item, ...members }))
        .find('a')
        .attr('url'),
    ).toBe(address);
});

test('the accordion: one panel for each top entry, only the first open, folders to any depth, a tap opens the page', async () => {
  const entry = (MENUID: string, MENUTABLE1?: object[]) => ({ MENUID, CAPTION: `C${MENUID}`, PACKAGE: 'P', FORM: 'f', MENUTABLE1 });
  const menu = [entry('1', [entry('1.1', [entry('1.1.1')]), entry('1.2', [])]), entry('2')];
  const answer = vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(function (this: XMLHttpRequest) {
    Object.defineProperties(this, { status: { value: 200 }, responseText: { value: JSON.stringify(menu) } });
    this.onload?.(new ProgressEvent('load'));
  });
  const opened = vi.fn();
  vi.stubGlobal('addTab', opened);
  document.body.innerHTML = '<div id="menu"><div class="panel-group"></div></div>';
  window.loadMenu();
  answer.mockRestore();
  expect($('.panel').length).toBe(2);
  expect($('.panel-collapse.in').attr('id')).toBe('collapse_1');
  expect($('#menu_2').next().find('.list-group-item').length).toBe(0);
  expect($('[id="1.2_children"]').children().length).toBe(0);
  $('[mid="menu_1.1"]').trigger('click');
  await vi.waitFor(() => expect($('[id="1.1_children"]').hasClass('in')).toBe(true));
  $('#menu_2 a').trigger('click');
  await vi.waitFor(() =>
    expect(
      $('.panel-collapse.in')
        .map((_, region) => region.id)
        .get(),
    ).toEqual(['collapse_2']),
  );
  $('[mid="menu_1.1.1"]').trigger('click');
  expect(opened.mock.calls).toEqual([['menu_1.1.1', 'C1.1.1', 'P/f.html']]);
  vi.unstubAllGlobals();
});

test('a title written into the options of a header cell leaves the others as they are', () => {
  const cases = [
    [`field:'A',title:'Old',format:'N2'`, `field:'A',title:'It\\'s',format:'N2'`],
    [`title:'It\\'s old',width:90`, `title:'It\\'s',width:90`],
    [`field:'A'`, `field:'A'`],
  ];
  for (const [before, after] of cases) {
    const head = $('<table><tr><th name="X">kept</th></tr></table>').appendTo(document.body);
    head.find('th').attr('data-options', before);
    window.setThTitle('th[name=X]', `It's`);
    expect(head.find('th').attr('data-options')).toBe(after);
    expect(head.text()).toBe('kept');
    head.remove();
  }
});

test('a frame closes the current tab, but never a fixed one', () => {
  document.body.innerHTML = `<div id="tab"><ul class="nav nav-tabs">
      <li class="active"><a href="#home" data-toggle="tab" aria-expanded="true">Home</a></li>
      <li><a href="#p1" data-toggle="tab">Orders <span class="close">x</span></a></li></ul>
    <div class="tab-content"><div class="tab-pane active" id="home"></div><div class="tab-pane" id="p1"></div></div></div>`;
  closeCurrentTab();
  expect($('#tab li').length).toBe(2);
  $('a[href="#p1"]').tab('show');
  closeCurrentTab();
  expect($('#tab li').length).toBe(1);
  expect($('#p1').length).toBe(0);
  expect($('#home').hasClass('active')).toBe(true);
});

test('the user button offers its actions while it has the focus, and they run by name', async () => {
  sessionStorage.setItem('clientInfo', JSON.stringify({ UserName: 'A & B' }));
  const { showUser } = await import('./user');
  document.body.innerHTML = '<nav class="navbar"><button id="btn-user"><span class="btn-text"></span></button></nav>';
  const opened = vi.fn();
  vi.stubGlobal('addTab', opened);
  showUser();
  expect($('.btn-text').text()).toBe('A & B');
  $('#btn-user').trigger('click');
  const buttons = $('.user-menu button');
  expect(buttons.map((_, button) => $(button).text().trim()).get()).toEqual(['Change Password', 'Messages', 'Logoff']);
  buttons[0].click();
  expect(opened).toHaveBeenCalledWith('changeP', 'Change Password ', 'changepassword.html');
  vi.unstubAllGlobals();
});
