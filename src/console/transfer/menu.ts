// The commands of the header's menu that come with this script.
import $ from 'jquery';
import { startEditor } from '../../designer/support/control';
import { call, start } from '../../kit/desktop/control';
import { alert } from '../../kit/desktop/messages';
import './deploy';
import { caption, ownWords } from '../../designer/support/words';

/**
 * Gives the page a global `showMenu`, which opens the deployment editor in a dialog of its own.
 * The command, in lower case, picks the editor's type here and its help text in `HELP`; a name
 * without an entry here does nothing.
 */
const KINDS: Record<string, string | undefined> = { deploytable: 'table', deploymenu: 'menu' };

const HELP: Record<string, string | undefined> = {
  deploytable:
    'Tick tables at the left, choose the database at the right that is to get them, and press ">". Without their data only the columns are copied.',
  deploymenu: 'Tick pages at the left, choose the solution at the right that is to get them, and press ">".',
};

/** A page may have help of its own under this name. */
const pageFunctions = globalThis as { onHelp?(command: string): void };
// Help that the page has already set up is kept. The button looks the function up when pressed, so
// one that is set later counts, too.
pageFunctions.onHelp ??= (command) => void alert(ownWords(HELP[command] ?? ''));

function showMenu(name: string): void {
  const command = name.toLowerCase();
  const type = KINDS[command];
  if (!type) return;
  const dialog = $('<div></div>') as unknown as JQuery;
  start('dialog', dialog, {
    title: ownWords('deploy'),
    width: 550,
    height: 400,
    modal: true,
    closed: true,
    tools: [{ iconCls: 'icon-help', text: caption('help'), handler: () => pageFunctions.onHelp?.(command) }],
    onClose: () => call('dialog', dialog, 'destroy'),
  });
  startEditor('deploy', dialog, { type });
  call('dialog', dialog, 'open');
  // Comes last, because the field is made by the editor and can take the focus only in an open
  // dialog.
  dialog.find<HTMLElement>('.field-text')[0].focus();
}

Object.assign(globalThis, { showMenu });
