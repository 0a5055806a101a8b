// A value from a tree that opens below the field; several, where its nodes have boxes.
import $ from 'jquery';
import { text } from '../../../data/texts';
import { call, defineControl, optionsOf, start } from '../control';
import {
  dressFrame,
  type Frame,
  frameMethods,
  frameOf,
  framesOf,
  makeFrame,
  setValue,
  type TextOptions,
  tellValue,
  type Wording,
} from '../fields/frame';
import { openPopup, type Popup } from '../popup';
import type { TreeNode, TreeOptions } from '.';

/** What it hands on to its tree. */
type OfTree = 'url' | 'queryParams' | 'data' | 'loadFilter' | 'cascadeCheck' | 'onBeforeSelect' | 'onClick' | 'onLoad' | 'onLoadError';

export interface ComboTreeOptions extends TextOptions, Pick<TreeOptions, OfTree> {
  /** Gives the nodes boxes, of which several can be ticked. The field holds their ids, joined by the `separator`. */
  multiple?: boolean;
  /** What stands between several values; "," without it. */
  separator?: string;
  /** How wide the tree is, in pixels; as wide as the field without it. */
  panelWidth?: number;
  /** How high the tree gets at most, in pixels; 280 without it. */
  panelHeight?: number;
}

const optionsFor = (source: Element): ComboTreeOptions => optionsOf<ComboTreeOptions>(source, 'combotree') ?? {};
const trees = new WeakMap<Element, JQuery>();
const popups = new WeakMap<Element, Popup>();

const valuesIn = (source: Element, value: string): string[] => {
  const { multiple, separator = ',' } = optionsFor(source);
  return multiple ? value.split(separator).filter(Boolean) : [value];
};

/** Nodes are chosen, not typed. A value whose node has not been read stands for itself. */
const wording: Wording = {
  read: () => undefined,
  write(value, source) {
    const tree = trees.get(source);
    const textOf = (id: string): string => (tree && call('tree', tree, 'find', id)?.text) ?? id;
    return valuesIn(source, value)
      .map(textOf)
      .join(optionsFor(source).separator ?? ',');
  },
};

function take(own: Frame, values: readonly unknown[]): void {
  const former = own.value.value;
  setValue(own, values.join(optionsFor(own.source).separator ?? ','), wording);
  tellValue(own, 'combotree', former);
}

/** The tree is made once; its texts are needed before it opens. */
function makeTree(own: Frame): JQuery {
  const { source } = own;
  const { url, queryParams, data, loadFilter, multiple, cascadeCheck, onBeforeSelect, onClick, onLoad, onLoadError } = optionsFor(source);
  const tree = $('<ul></ul>');
  trees.set(source, tree);
  start('tree', tree, {
    ...{ url, queryParams, data, loadFilter, cascadeCheck, onBeforeSelect, onLoadError, checkbox: multiple },
    onLoad(this: JQuery, node: TreeNode | undefined, nodes: TreeNode[]) {
      own.input.value = wording.write(own.value.value, source);
      onLoad?.call(this, node, nodes);
    },
    onCheck: () =>
      take(
        own,
        call('tree', tree, 'getChecked').map(({ id }) => id),
      ),
    onClick(this: JQuery, node: TreeNode) {
      if (!multiple) {
        take(own, [node.id]);
        popups.get(source)?.close();
      }
      onClick?.call(this, node);
    },
  });
  own.input.value = wording.write(own.value.value, source);
  return tree;
}

function open(own: Frame): void {
  const { source, frame } = own;
  const { readonly, disabled, panelWidth, panelHeight = 280, multiple } = optionsFor(source);
  if (readonly || disabled || popups.has(source)) return;
  const tree = trees.get(source) ?? makeTree(own);
  const box = $('<div class="combo combo-tree"></div>')
    .css({ width: panelWidth ?? '', maxHeight: panelHeight })
    .append(tree);
  const [id] = valuesIn(source, own.value.value);
  const node = call('tree', tree, 'find', id);
  popups.set(source, openPopup(frame, box[0], { wide: true, closed: () => void popups.delete(source) }));
  if (node && !multiple) call('tree', tree, 'select', node);
  tree.find('[tabindex="0"]').trigger('focus');
}

function dress(source: HTMLElement): void {
  const own = frameOf(source);
  const handler = (): void => (popups.has(source) ? popups.get(source)?.close() : own && open(own));
  if (own) dressFrame(own, { ...optionsFor(source), editable: false, icons: [{ iconCls: 'icon-down', text: text('select'), handler }] });
}

const methods = {
  ...frameMethods('combotree', wording, dress),
  /** The tree in the list, for the operations of trees: `$('#unit').combotree('tree').tree('reload')`. */
  tree: (set: JQuery): JQuery => $(framesOf(set).flatMap((own) => (trees.get(own.source) ?? makeTree(own)).get())),
  /** The values of a field that can have several. */
  getValues: (set: JQuery): string[] => framesOf(set).flatMap(({ source, value }) => (value.value ? valuesIn(source, value.value) : [])),
  setValues: (set: JQuery, values: readonly unknown[]): void =>
    framesOf(set).forEach((own) => void setValue(own, values.join(optionsFor(own.source).separator ?? ','), wording)),
};

defineControl<ComboTreeOptions>('combotree', {
  show(source, options, standing, given) {
    const own = frameOf(source) ?? makeFrame(source, 'combotree', options);
    dress(source);
    if (given.url || given.data || given.queryParams) trees.delete(source);
    if (!standing) {
      own.input.addEventListener('click', () => open(own));
      own.input.addEventListener('keydown', (event) => {
        if (event.key !== 'ArrowDown' && event.key !== 'F4') return;
        event.preventDefault();
        open(own);
      });
      setValue(own, options.value ?? (source as HTMLInputElement).value, wording);
    }
    if (own.value.value && !trees.has(source)) makeTree(own);
  },
  methods,
  isField: true,
});

declare module '../control' {
  interface Controls {
    combotree: typeof methods;
  }
}
