// The side menu as an accordion: a panel for each top-level entry, below it folders and pages to any depth.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import { hasOwnAddress, type MenuRow, ownAddress, pageAddress } from '../../data/menu';
import { readPairs, storePageParameters } from '../../platform/address';
import { send } from '../../platform/requests';
import { baseAddress } from '../../platform/settings';

export interface MenuItem extends MenuRow {
  /** File name of the entry's picture. */
  IMAGEURL?: string | null;
  /** The entries of a folder. */
  MENUTABLE1?: MenuItem[] | null;
}

/** Attributes by name; one without a value is left out. */
const attributes = (values: Record<string, string | undefined>): string =>
  Object.entries(values)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => ` ${name}="${escapeText(value)}"`)
    .join('');

const picture = ({ IMAGEURL }: MenuItem): string =>
  IMAGEURL ? `<img${attributes({ src: `${baseAddress()}/Image/MenuTree/${IMAGEURL}`, alt: '' })}>&nbsp;&nbsp;` : '';

/** A link that opens and closes the region with that ID; a region of the same group closes when another one opens. */
function toggle(region: string, caption: string | null | undefined, more: Record<string, string | undefined>): string {
  const target = `#${$.escapeSelector(region)}`;
  return `<a${attributes({ 'data-toggle': 'collapse', href: `#${region}`, 'data-target': target, ...more })}>${escapeText(caption)}</a>`;
}

const children = (items: MenuItem[], deeper: boolean): string => items.map((item) => window.createMenuItem(item, deeper)).join('');

/** The icon that other menus show is none of the page's business. */
const ONLY_ICON = /^class=[^&]*$/i;

/** A page's parameters are kept for it at once, under a key that its address carries. */
function addressOf(item: MenuItem): string {
  const { ITEMPARAM } = item;
  if (hasOwnAddress(item)) return ownAddress(item);
  return ITEMPARAM && !ONLY_ICON.test(ITEMPARAM)
    ? `${pageAddress(item)}?p=${storePageParameters(readPairs(ITEMPARAM))}`
    : pageAddress(item);
}

/** The markup of an entry below the top level; `deeper` from the third level down. */
export function createMenuItem(item: MenuItem, deeper = false): string {
  const { CAPTION, MENUTABLE1 } = item;
  const id = item.MENUID ?? '';
  const start = `<div class="list-group-item${deeper ? ' list-detail-item' : ''}">${picture(item)}`;
  const mid = `menu_${id}`;
  if (!MENUTABLE1) {
    const link = attributes({ class: 'list-group-item-a menuitem', href: '#', mid, url: addressOf(item) });
    return `${start}<a${link}>${escapeText(CAPTION)}</a></div>`;
  }
  const region = `${id}_children`;
  const link = toggle(region, CAPTION, { class: 'list-group-item-a', mid });
  return `${start}${link}</div><div${attributes({ class: 'list-group collapse', id: region })}>${children(MENUTABLE1, true)}</div>`;
}

function panel(item: MenuItem, isFirst: boolean): string {
  const { CAPTION, MENUTABLE1 } = item;
  const id = item.MENUID ?? '';
  const region = `collapse_${id}`;
  const link = toggle(region, CAPTION, {
    'data-parent': '#accordion',
    'aria-expanded': `${isFirst}`,
    class: isFirst ? undefined : 'collapsed',
  });
  return `<div class="panel panel-default">
    <div${attributes({ class: 'panel-heading', id: `menu_${id}` })}><h4 class="panel-title">${picture(item)}${link}</h4></div>
    <div${attributes({ class: `panel-collapse collapse${isFirst ? ' in' : ''}`, id: region })}>
      <div class="list-group">${children(MENUTABLE1 ?? [], false)}</div>
    </div></div>`;
}

/** Asks for the user's menu and shows it; a failure leaves the side menu as it is. */
export function loadMenu(): void {
  const show = (items: MenuItem[]): void => {
    const group = $('#menu .panel-group');
    if (!group.length || !Array.isArray(items)) return;
    if (!$('#accordion').length) group.attr('id', 'accordion');
    group.append(items.map((item, i) => panel(item, i === 0)).join(''));
    group.off('click.menu').on('click.menu', '.menuitem', function (event) {
      event.preventDefault();
      const link = $(this);
      window.addTab(link.attr('mid') ?? '', link.text(), link.attr('url') ?? '');
    });
  };
  send($.url_PVQHandler, { mode: 'getMenus', MODULETYPE: 'PVQApp' }, { json: true, success: show });
}
