// What a push message does that arrives while the app is in front: it is shown, and the workflow item that it names opens.
import { getErrorMessage } from '../../data/answers';
import { text } from '../../data/texts';
import type { FlowRow } from '../../data/workflow/item';
import { noPage, pageOf } from '../../data/workflow/page';
import { loaded, loading } from '../../kit/bootstrap/mask';
import { afterTyping } from '../../kit/lateMessages';
import { leaveFor } from '../../kit/leaving';
import { itemParameters, storePageParameters } from '../../platform/address';
import { isAndroid, type PushNotification, phone } from '../../platform/phone';
import { send } from '../../platform/requests';
import { handlerAddress } from '../../platform/settings';

/** The page finds the item under the key in its address. */
function openItem(item: FlowRow): void {
  const page = pageOf(item);
  if (page) leaveFor(`${page}?p=${storePageParameters(itemParameters(item))}`);
  else console.error(`Push message: ${noPage(item)}`);
}

function findItem(listID: string, flowpath: string | undefined): void {
  loading(document.body);
  send<FlowRow[]>(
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
  afterTyping(message, () => {
    if (additionalData?.foreground && listID) findItem(listID, flowpath);
    phone()
      .dialogs.alert(message, isAndroid() ? title : '')
      .catch(console.error);
  });
}
