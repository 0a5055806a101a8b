// The menu in the header: what nothing else opens.
import $ from 'jquery';
import { using } from '../../designer/support/using';
import { call } from '../../kit/desktop/control';
import type { MenuEntry } from '../../kit/desktop/menu';
import { editorNamed, scriptAddress } from '../editors';
import { openAdministration } from './administration';
import { design, install } from './design';
import { openTab } from './tabs';

/** Comes with the script that copies pages and tables elsewhere. */
const commands = globalThis as unknown as { showMenu(name: string): void };

const showSystemTables = (title: string): void =>
  openTab({ id: 'systable', title, iconCls: 'icon-database', entry: editorNamed('systable') });

const showTemplates = (title: string): void => openTab({ id: 'template', title, iconCls: 'icon-copy', entry: editorNamed('template') });

const handlers = {
  onMenuClick(this: HTMLElement): void {
    const { left, bottom } = this.getBoundingClientRect();
    call('menu', $('#menuMain'), 'show', { left: left + window.scrollX, top: bottom + window.scrollY });
  },

  onMenuEntryClick(entry: MenuEntry): void {
    const { name = '', text = '' } = entry;
    if (name === 'systable') showSystemTables(text);
    else if (name === 'templates') showTemplates(text);
    else if (name === 'changePassword' || name === 'logoff') design[name]();
    else if (name.startsWith('deploy')) using(scriptAddress('consoletransfer'), () => commands.showMenu(name));
    else openAdministration(entry);
  },
};
install(handlers);

type Handlers = typeof handlers;

declare module './design' {
  interface Design extends Handlers {}
}
