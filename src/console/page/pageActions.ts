// What the context menus do with pages, and with whatever else stands in a folder of the tree.
import { isUnanswered } from '../../data/answers';
import { text } from '../../data/texts';
import { pagesLost, rowsLost, together } from '../../designer/support/losses';
import { askServer, type DesignFields } from '../../designer/support/request';
import { tellUnsaved } from '../../designer/support/saving';
import { caption, ownWords } from '../../designer/support/words';
import { mayDelete, prompt } from '../../kit/desktop/messages';
import { whileReading } from '../../kit/desktop/progress';
import { emptyPage } from '../definition';
import { claimName } from '../naming';
import { storePage } from '../newPage';
import { type MenuNode, nameNow, parentOf, reloadFolder, tabOf } from './nodes';
import { schemaTab } from './tabs';
import { workspace } from './workspace';

/** The name that the user types for something in a folder, after he has read `told`; nothing when that is empty or cancelled. */
async function askName(title: string, folder: MenuNode, value?: string, told = ''): Promise<string | undefined> {
  const input = text('input');
  const gap = input.endsWith(' ') ? ' ' : ''; // as the language parts its words
  return (await prompt(`${told && `${told}\n`}${input}${folder.text}${gap}${text('name')}:`, { title: text(title), value }))?.trim();
}

export async function addPage(folder: MenuNode): Promise<void> {
  const name = await askName('add', folder);
  if (name) storePage({ name, kind: folder.id, definition: emptyPage(), progress: 'adding', delay: 100 });
}

/** What the user has to know before something of this kind gets another name, or goes. */
function warningFor({ attributes: { type = '', id = '' } = { type: '', id: '' } }: MenuNode): Promise<string | undefined> {
  if (type === 'server') return together(pagesLost({ type: 'menu', id }));
  if (type !== 'table') return Promise.resolve('');
  const read = { type, mode: 'load', table: id };
  return together(rowsLost(read, 'Rows that are lost with it: {0}'), pagesLost({ type, table: id }));
}

/** A copy is made of what the server has. */
const leftOutOfCopy = (node: MenuNode): string =>
  workspace.findTab(tabOf(node)).data('changed') ? ownWords('The copy holds what was saved last, without the changes since then.') : '';

/** The tabs of a page that gets another name, and of one that has lost its name to it, show what is no longer there. */
export async function renamePage(node: MenuNode, mode: 'rename' | 'copy'): Promise<void> {
  const folder = parentOf(node);
  const former = await whileReading(caption('loading'), nameNow(node));
  const told = former && (mode === 'rename' ? await warningFor(node) : leftOutOfCopy(node));
  const name = folder && told !== undefined && (await askName(mode, folder, former, told));
  if (!name) return;
  const store = (): void =>
    claimName(
      { type: 'menu', mode, id: node.attributes?.id, text: name, menuType: folder.id },
      {
        progress: 'saving',
        done() {
          if (mode === 'rename') workspace.closeTabs(workspace.findTab(tabOf(node)));
          reloadFolder(folder.id);
        },
      },
    );
  if (mode === 'rename') void workspace.mayLeave(workspace.findTab(tabOf(node)), store);
  else store();
}

function removal({ attributes: { type = '', id = '' } = { type: '', id: '' } }: MenuNode): DesignFields {
  if (type === 'table') return { type: 'table', mode: 'changeSchema', changeType: 'drop', table: id, columns: [] };
  if (type === 'coldef') return { type: 'coldef', mode: 'remove', table: id };
  return { type: 'menu', mode: 'remove', id, menuType: type };
}

export async function remove(node: MenuNode): Promise<void> {
  const folder = parentOf(node);
  const name = await whileReading(caption('loading'), nameNow(node));
  const told = name && (await warningFor(node));
  if (told === undefined || !(await mayDelete(name, told))) return;
  askServer(removal(node), {
    progress: 'deleting',
    done() {
      workspace.closeTabs(workspace.findTab(tabOf(node)));
      if (node.attributes?.type === 'table') workspace.closeTabs(workspace.findTab(schemaTab(node.text)));
      if (folder) reloadFolder(folder.id);
    },
    failed(request) {
      tellUnsaved(request);
      if (folder && isUnanswered(request)) reloadFolder(folder.id);
    },
  });
}
