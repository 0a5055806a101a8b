// A new page of the solution: it is stored in the menu folder of its kind, and opened.
import $ from 'jquery';
import { text } from '../data/texts';
import '../designer/support/kit';
import { page } from '../designer/support/page';
import { design } from '../designer/support/request';
import { call } from '../kit/desktop/control';
import { confirm } from '../kit/desktop/messages';
import type { TreeNode } from '../kit/desktop/tree';
import type { PageDefinition } from './definition';

const handlers = globalThis as unknown as { design: { onMenuTreeClick(node: TreeNode): void } };

export interface NewPage {
  name: string;
  /** The kind of page, which is also the id of its folder. */
  kind: string;
  definition: PageDefinition;
  /** What the user reads meanwhile: the key of a text. */
  progress: string;
  /** How long the folder has to read itself anew, in milliseconds. */
  delay: number;
  opened?(): void;
}

function open({ name, kind, delay, opened }: NewPage, id: string): void {
  const folder = call('tree', $('#treeMenu'), 'find', kind);
  if (folder) call('tree', $('#treeMenu'), 'reload', folder);
  const node = { id: `${kind}_${name}`, text: name, iconCls: `icon-${kind}`, attributes: { type: kind, id } };
  window.setTimeout(() => {
    call('tabs', $('#tabMain'), 'closeByID', node.id); // what it shows has been overwritten
    handlers.design.onMenuTreeClick(node);
    opened?.();
  }, delay);
}

/** Asks before it overwrites a page of the same name. */
export function storePage(given: NewPage, overwrite?: boolean): void {
  const { name, kind, definition, progress } = given;
  design(
    { type: 'menu', mode: 'add', text: name, menuType: kind, datas: definition, overwrite },
    {
      progress,
      done: (id) => open(given, id),
      async failed(request) {
        if (request.responseText !== 'fileExist') page.showError(request);
        else if (await confirm(`${name} ${text('fileExist')}`)) storePage(given, true);
      },
    },
  );
}
