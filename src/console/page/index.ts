// The design console's page: its start, and the keys that work everywhere in it.
import $ from 'jquery';
import './frame';
import './tabs';
import './tree';
import './selectors';
import './contextMenu';
import './dialogs';
import './logon';
import './mainMenu';
import './run';
import './nextStep';
import { design } from './design';
import { frame } from './frame';
import { keepPlace } from './place';
import { takeUp } from './selectors';

const fillWindow = (): void => (globalThis as unknown as typeof frame).resizeLayout();
$(window).on('resize', fillWindow);

$(document).on('keydown', (event) => {
  if (event.key.toLowerCase() !== 's' || !(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey) return;
  event.preventDefault();
  if (!document.querySelector('dialog:modal')) design.onSaveClick();
});

export function startConsole(): void {
  fillWindow();
  frame.watchWidth();
  frame.showUser();
  keepPlace(takeUp);
}
