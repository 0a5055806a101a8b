// The design console's page: its start, and the keys that work everywhere in it.
import $ from 'jquery';
import './workspace';
import './tabs';
import './tree';
import './selectors';
import './contextMenu';
import './dialogs';
import './logon';
import './mainMenu';
import './run';
import './nextStep';
import { followLogoffs } from '../../kit/logoffs';
import { leaveForGood } from '../../kit/waysOut';
import { design } from './design';
import { keepPlace } from './place';
import { takeUp } from './selectors';
import { workspace } from './workspace';

const fillWindow = (): void => (globalThis as unknown as typeof workspace).resizeLayout();
$(window).on('resize', fillWindow);

$(document).on('keydown', (event) => {
  if (event.key.toLowerCase() !== 's' || !(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey) return;
  event.preventDefault();
  if (!document.querySelector('dialog:modal')) design.onSaveClick();
});

/** Called while the page is read: who is logged on has to be known before its controls ask the server. */
export function startConsole(): void {
  workspace.showUser();
  followLogoffs(() => leaveForGood(() => window.location.reload()));
  keepPlace(takeUp, () => $(() => design.openLogonDialog()));
  $(() => {
    fillWindow();
    workspace.watchWidth();
    workspace.showUser(); // in his own language, which the page has chosen by now
  });
}
