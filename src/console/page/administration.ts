// The pages for administrators, which the menu in the header opens.
import type { MenuEntry } from '../../kit/desktop/menu';
import { design } from './design';

interface Handlers {
  database: { viewDBNode(): void };
  global: { loadGlobalConfig(): void };
  log: { loadLogConfig(): void };
}
const handlers = globalThis as unknown as Handlers;

/** What runs once such a page stands. */
const onLoad: Record<string, (() => void) | undefined> = {
  databases: () => handlers.database.viewDBNode(),
  settings: () => handlers.global.loadGlobalConfig(),
  log: () => handlers.log.loadLogConfig(),
};

/** Lists of hundreds get all the room that there is. */
const roomOf = (size: number, most: number): number => Math.min(size - 32, most);

export function openAdministration({ name = '', text = '', iconCls }: MenuEntry): void {
  design.openDialog(text, name, {
    width: name === 'system' ? 640 : roomOf(window.innerWidth, 1440),
    height: name === 'system' ? 232 : roomOf(window.innerHeight, 900),
    iconCls,
    onLoad: onLoad[name],
  });
}
