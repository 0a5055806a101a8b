// The menu in the header: what nothing else opens.
import $ from 'jquery';
import { using } from '../../designer/support/using';
import { caption } from '../../designer/support/words';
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

const handlers = {
  /** What pages and reports begin with. */
  editTemplate: (): void =>
    openTab({ id: 'template', title: caption('edit', 'template'), iconCls: 'icon-copy', entry: editorNamed('template') }),

  onMenuClick(this: HTMLElement): void {
    const { left, bottom } = this.getBoundingClientRect();
    call('menu', $('#menuMain'), 'show', { left: left + window.scrollX, top: bottom + window.scrollY });
  },

  onMenuEntryClick(entry: MenuEntry): void {
    const { name = '', text: title = '' } = entry;
    if (name === 'systable') showSystemTables(title);
    else if (name === 'templates') design.editTemplate();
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
