// The back key at the end of the way: the user is asked whether he wants to leave the app.
import { text } from '../data/texts';
import { phone } from '../platform/phone';

const YES = 2;

export async function askToExit(): Promise<void> {
  const { dialogs, lifecycle } = phone();
  if ((await dialogs.confirm(text('CloseTheAPP'), [text('No'), text('Yes')])) === YES) lifecycle.exit();
}
