// What pages made for phones alone load: their controls, and the kit that they stand on.
import $ from 'jquery';
import * as pageKit from '../kit/mobile';
import '../mobile/enabling';
import '../mobile/helpers';
import '../mobile/cache';
import '../mobile/form';
import '../mobile/grid';
import '../mobile/list';
import '../mobile/query';
import { equip, extrasReady } from '../mobile/equipment';
import { setKit } from '../mobile/kit';
import { showFailure } from '../mobile/messages';
import { waitingReady } from '../mobile/offline/store';
import { controlNamed } from '../mobile/registry';
import { startControls } from '../mobile/startup';
import { textsReady } from '../mobile/texts';

setKit(pageKit);

async function ready(page: HTMLElement): Promise<void> {
  await Promise.all([textsReady(), waitingReady(), extrasReady(page)]);
  const { cancelText } = controlNamed('form')?.defaults ?? {};
  if (cancelText) pageKit.words.close = `${cancelText}`;
}

$(document).on('pagecreated', ({ target }) => startControls(target as unknown as Element));
pageKit.startPages({ ready, equip, unanswered: () => showFailure({ responseText: '' }) });
