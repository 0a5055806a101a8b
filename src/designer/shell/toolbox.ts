// What can be put on a page: by a double click, by Enter, or by dragging it there.
import $ from 'jquery';
import { start } from '../../kit/desktop/control';
import '../../kit/desktop/drag';
import type { DragOptions } from '../../kit/desktop/drag';
import type { TreeNode } from '../../kit/desktop/tree';
import { ownWords } from '../support/words';
import type { ToolNode } from './types';

/** The tool that a line of the toolbox stands for; nothing for other elements, and for folders. */
export function toolAt(line: Element): ToolNode | undefined {
  const node = $(line).closest('.designer-tool li').data('node') as ToolNode | undefined;
  return node?.children?.length ? undefined : node;
}

/** The browser takes the end of a drag for a press on the tool, which would get the keyboard back from what it has brought. */
function passOverClick(): void {
  const stop = (event: Event): void => event.stopImmediatePropagation();
  window.addEventListener('click', stop, { capture: true, once: true });
  window.setTimeout(() => window.removeEventListener('click', stop, true));
}

/** The tree draws what is in a folder when that opens, and all anew when a folder comes or goes. */
function makeDraggable(toolbox: JQuery): void {
  const proxy: DragOptions['proxy'] = (line) => $('<div class="designer-dragged"></div>').append($(line).clone().contents());
  const drawn = (): void => start('draggable', toolbox.find('ul .tree-node'), { proxy, onStop: passOverClick });
  new MutationObserver(drawn).observe(toolbox[0], { childList: true, subtree: true });
}

const inOwnWords = (nodes: readonly TreeNode[]): TreeNode[] =>
  nodes.map((node) => ({ ...node, text: ownWords(node.text ?? ''), ...(node.children && { children: inOwnWords(node.children) }) }));

export function showToolbox(toolbox: JQuery, address: string, choose: (node: ToolNode) => void, loaded?: () => void): void {
  const take = ({ target }: { target: Element }): void => {
    const node = toolAt(target);
    if (node) choose(node);
  };
  toolbox.addClass('designer-tool').on('dblclick', take as never);
  toolbox.on('keydown', (event) => {
    if (event.key === 'Enter' && !event.originalEvent?.repeat) take(event as never);
  });
  makeDraggable(toolbox);
  start('tree', toolbox, {
    url: address,
    method: 'GET',
    loadFilter: inOwnWords,
    onLoad: loaded,
  });
}
