// The menu beside the tabs. In half a screen it folds away as soon as it has done its work.
import $ from 'jquery';
import { call } from '../../kit/desktop/control';
import type { TreeNode } from '../../kit/desktop/tree/nodes';
import { main } from './functions';

const half = window.matchMedia('(max-width: 960px)');

const fold = (): void => call('layout', $('#layoutMain'), half.matches ? 'collapse' : 'expand', 'west');

export function startMenu(): void {
  half.addEventListener('change', fold);
  fold();
}

export function onTreeNodeClick({ id, text = '', iconCls = '', attributes }: TreeNode): void {
  if (!attributes?.form) return;
  main.openForm(`${id}`, text, iconCls, attributes);
  fold();
}
