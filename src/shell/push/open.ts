// What a push message does that arrives while the app is in front: it is shown, and the workflow item that it names opens.
import { getErrorMessage } from '../../data/answers';
import { text } from '../../data/texts';
import { loaded, loading } from '../../kit/bootstrap/mask';
import { leavePage } from '../../kit/leaving';
import { isPageAddress, itemParameters, type PageParameters, storePageParameters } from '../../platform/address';
import { isAndroid, type PushNotification, phone } from '../../platform/phone';
import { send } from '../../platform/requests';
import { handlerAddress } from '../../platform/settings';

/** "PVQ.orders" is the page PVQ/orders.html; it finds the item under the key in its address. */
function openItem(item: PageParameters): void {
  const page = `${item.WEBFORM_NAME ?? ''}`.replace('.', '/');
  const address = `${page}.html?p=${storePageParameters(itemParameters(item))}`;
  const open = (): void => {
    window.location.href = address;
  };
  if (page && isPageAddress(address)) leavePage(open);
  else console.error(`Push message: "${page}" is no page. Give the item's WEBFORM_NAME as folder and page name.`);
}

function findItem(listID: string, flowpath: string | undefined): void {
  loading(document.body);
  send<PageParameters[]>(
    handlerAddress('SystemHandle_Flow2.ashx'),
    { Type: 'ToDoList', listID },
    {
      json: true,
      success: (items) => items.filter((item) => item.FLOWPATH === flowpath).forEach(openItem),
      failure: ({ responseText }) => window.alert(getErrorMessage(responseText) || text('LostInternetConnection')),
      completion: () => loaded(document.body),
    },
  );
}

export function onNotificationAcitve({ message, title, additionalData, listID, flowpath }: PushNotification): void {
  if (additionalData?.foreground && listID) findItem(listID, flowpath);
  phone()
    .dialogs.alert(message, isAndroid() ? title : '')
    .catch(console.error);
}
