// What pages made for phones alone load: their controls, and the kit that they stand on.
import $ from 'jquery';
import { advise } from '../kit/advice';
import '../kit/beside';
import { guardPage } from '../kit/guard';
import * as pageKit from '../kit/mobile';
import '../mobile/control/enabling';
import '../mobile/pages/helpers';
import '../mobile/offline/cache';
import '../mobile/offline/offlineLogon';
import '../mobile/form';
import '../mobile/grid';
import '../mobile/list';
import '../mobile/query';
import { mayLeave } from '../mobile/control/entered';
import { equip, extrasReady } from '../mobile/control/equipment';
import { setKit } from '../mobile/control/kit';
import { textOf } from '../mobile/control/registry';
import { startControls } from '../mobile/control/startup';
import { waitingReady } from '../mobile/offline/store';
import { textsReady } from '../mobile/texts';
import { showFailure } from '../mobile/texts/messages';

setKit(pageKit);
guardPage(() => import('../settings/logon/goingOn'));

/** Of the first page: the store opens while the browser still reads the document. */
let early: Promise<void> | undefined = waitingReady();

/**
 * The three waits run side by side, so a page waits as long as the slowest one and not for their
 * sum.
 */
async function ready(page: HTMLElement): Promise<void> {
  await Promise.all([textsReady(), early ?? waitingReady(), extrasReady(page)]);
  // Used up by the first page: with it cleared, the ?? above calls waitingReady anew for each
  // later page.
  early = undefined;
  // Stands after the wait because textsReady must settle before the texts are read. The words
  // object is changed in place.
  Object.assign(pageKit.words, { close: textOf('form', 'cancelText'), noRows: textOf('datagrid', 'noRowsText') });
}

// Bound on the document and before startPages below, so the first page's events find their
// handlers.
$(document).on('pagecreated', ({ target }) => startControls(target as unknown as Element));
// Bound with one, so the advice is asked for at the first page shown and not again.
$(document).one('pageshown', () =>
  advise(
    () => import('../lazy/mobileAdvice'),
    (advice) => advice.advise(),
  ),
);
pageKit.startPages({ ready, equip, mayLeave, unanswered: () => showFailure({ responseText: '' }) });
