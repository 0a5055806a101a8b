// Opens the workflow item that a push message is about.
import $ from 'jquery';
import { isPageAddress } from '../../platform/address';
import { send } from '../../platform/requests';
import { handlerAddress } from '../../platform/settings';
import { local } from '../../platform/storage';
import { pageAround } from '../around';
import { shownIn } from '../form/state';
import { toJSONString } from '../json';
import { kit } from '../kit';
import { messageOf, tell } from '../messages';
import { openingOf } from '../owners';
import { controlNamed } from '../registry';

type Item = Record<string, unknown>;

/** Whether the user is in a dialog or has a form open, on this page or on one from which it was opened. */
function isFilling(page = kit().activePage(), passed: readonly HTMLElement[] = []): boolean {
  if (!page || passed.includes(page)) return false;
  const isOpen = (form: Element): boolean => (shownIn(form)?.status ?? 'view') !== 'view';
  const forms = $(page).find('.tarn-form').get();
  return (
    page.matches('.ui-dialog') || forms.some((form) => isOpen(form) || isFilling(pageAround(openingOf(form)?.grid), [...passed, page]))
  );
}

/** "Sales.orders" is the page Sales/orders.html; one made for phones alone stands behind "M:". */
export function addressOf(item: Item): string {
  const [form, web] = [`${item.FORM_NAME ?? ''}`, `${item.WEBFORM_NAME ?? ''}`];
  const name = form.startsWith('M:') ? form.slice(2) : web;
  const members = Object.entries(item).map((pair) => pair.map((part) => encodeURIComponent(`${part ?? ''}`)).join('='));
  return name && `${name.replace('.', '/')}.html?${['IsWorkflow=1', ...members].join('&')}`;
}

function open(item: Item): void {
  const address = addressOf(item);
  if (!address || !isPageAddress(address)) {
    console.error(`Push message: "${address}" is no page. Give the item's WEBFORM_NAME as folder and page name.`);
    return;
  }
  local.set('flowrow', toJSONString(item));
  window.location.href = address;
}

/** Nobody is taken away from a form: the item stays in its list. */
export function openItem(listID: string, flowpath?: string): void {
  if (isFilling()) return;
  send<Item[]>(
    handlerAddress('SystemHandle_Flow2.ashx'),
    { Type: 'ToDoList', listID },
    {
      json: true,
      success(items) {
        const item = items.filter(({ FLOWPATH }) => FLOWPATH === flowpath).pop();
        if (item && !isFilling()) open(item);
      },
      failure: (request) => tell(messageOf(request)),
      completion: kit().showLoading({ text: `${controlNamed('datagrid')?.defaults.loadingMessage ?? ''}` }),
    },
  );
}
