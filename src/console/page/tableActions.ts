// What the context menus do with tables, column definitions and files.
import $ from 'jquery';
import { text } from '../../data/texts';
import { startEditor } from '../../designer/support/control';
import { page } from '../../designer/support/page';
import { askServer, download } from '../../designer/support/request';
import { using } from '../../designer/support/using';
import { alert } from '../../kit/desktop/messages';
import { editorNamed, scriptAddress } from '../editors';
import { design } from './design';
import { columnsNode, type MenuNode, reloadFolder } from './nodes';
import { openTab } from './tabs';

export function defineColumns({ text: table }: MenuNode): void {
  askServer(
    { type: 'coldef', mode: 'add', table },
    {
      progress: 'adding',
      done() {
        reloadFolder('coldef');
        design.onMenuTreeClick(columnsNode(table));
      },
    },
  );
}

export function createTestData(): void {
  askServer<{ error?: string }>(
    { type: 'table', mode: 'testData' },
    {
      json: true,
      done({ error }) {
        if (error) page.showError({ responseText: error });
        reloadFolder('table');
      },
    },
  );
  const told = ['workflow', 'data', 'create', 'success'].map(text).join('');
  askServer({ type: 'table', mode: 'testFlowData' }, { done: () => void alert(told) });
}

export function exportRows({ text: table }: MenuNode): void {
  askServer({ type: 'table', mode: 'exportexcel', table }, { isRead: true, progress: 'exporting', done: (file) => download(file, table) });
}

/** Views, or stored procedures. */
export const openViews = (node: MenuNode, type: 'view' | 'sp'): void =>
  openTab({
    id: `menu_${node.text}_${type}`,
    title: text(type === 'sp' ? 'storeProcedure' : 'views'),
    entry: editorNamed('spview'),
    options: { type, onChangedSuccess: () => undefined },
  });

/** Brings pages or tables into a folder, or takes them out; a spreadsheet goes into one table. */
export function moveFiles(node: MenuNode, type: 'export' | 'import' | 'importexcel'): void {
  const intoTable = type === 'importexcel';
  const menuType = intoTable ? 'table' : node.id;
  using(scriptAddress('consoletransfer'), () => {
    const element = $('<div></div>').appendTo(document.body);
    startEditor('importexport', element, { type, menuType, id: intoTable ? node.text : '', onImportSuccess: () => reloadFolder(menuType) });
  });
}
