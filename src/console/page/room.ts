// The solution's tree folds away for an editor that has too little room beside it, and comes back with the next tab.
import $ from 'jquery';
import { call } from '../../kit/desktop/control';
import { fold } from '../../kit/desktop/workspace/side';
import { entryOf } from '../editors';
import { tabs } from './workspace';

const tree = (): JQuery => $('#layoutMainWest');
const isFolded = (): boolean => !!call('panel', tree(), 'options').collapsed;

/** The editor for which it was folded: who has opened it again, or has it folded always, keeps it so. */
let roomyFor: unknown;

export function makeRoom(): void {
  if (isFolded()) return;
  const hadKeys = tree().has(document.activeElement as Element).length > 0;
  fold(true);
  roomyFor = entryOf(call('tabs', tabs(), 'selected'));
  if (hadKeys) tree().closest('.region').find('.panel-fold').trigger('focus'); // from there it opens again
}

/** Another tab is shown. */
export function giveBack(): void {
  if (!roomyFor || entryOf(call('tabs', tabs(), 'selected')) === roomyFor) return;
  roomyFor = undefined;
  fold(false);
}
