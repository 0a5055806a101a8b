// A name that is picked from a tree or typed below it.
import $ from 'jquery';
import { call, start } from '../../kit/desktop/control';
import type { FailedRequest } from '../../platform/requests';
import '../../kit/desktop/fields/textbox';
import type { GridEditor } from '../../kit/desktop/grid';
import type { TreeNode, TreeOptions } from '../../kit/desktop/tree';
import '../../kit/desktop/tree';
import { tellTimeout } from '../properties/asking';
import { acceptByEnter, type EditorOptions, propertyWindow } from '../properties/window';
import { commandFields, commandIn } from '../support/commands';
import { page } from '../support/page';
import { type DesignFields, queryOf } from '../support/request';
import { ownWords } from '../support/words';

/** A tree of which only the leaves can be chosen; a press on a folder opens or closes it. `panel` is covered while it is read. */
export function leafTree(tree: JQuery, fields: DesignFields, panel: JQuery, options: TreeOptions): void {
  const loaded = (): void => page.loaded(panel);
  page.loading(panel);
  // The order around the spread options matters: the caller may replace what stands before them,
  // such as the rule for folders, but not the load handlers after them, which uncover the panel.
  start('tree', tree, {
    url: '../design',
    queryParams: queryOf(fields),
    onBeforeSelect(node: TreeNode) {
      // A node with no children, or with an empty list of them, counts as a leaf.
      if (!node.children?.length) return true;
      call('tree', tree, node.state === 'closed' ? 'expand' : 'collapse', node);
      return false;
    },
    ...options,
    onLoad: loaded,
    // The panel is uncovered on a failure too, or it would stay covered.
    onLoadError(request: FailedRequest) {
      loaded();
      tellTimeout(request);
    },
  });
}

interface Picking {
  title: string;
  label: string;
  /** Of the text box. */
  width: number;
  fields(options: EditorOptions): DesignFields;
  /** What a leaf stands for. */
  nameOf(tree: JQuery, node: TreeNode): unknown;
}

/**
 * The text box holds the value and the tree only fills it. A name that the tree doesn't have can
 * therefore be typed and taken, as long as it passes the validation.
 */
const picked = ({ title, label, width, fields, nameOf }: Picking): GridEditor =>
  propertyWindow<unknown>({
    title,
    width: 280,
    height: 450,
    build(window) {
      const { element, options, accept } = window;
      const [tree, box, field] = [$('<ul></ul>').attr('aria-label', ownWords(title)), $('<div class="picked-tree"></div>'), $('<input>')];
      const line = $('<label class="picked-name"></label>').append($('<span></span>').text(ownWords(label)), field);
      element.addClass('picked').append(box.append(tree), line);
      start('textbox', field, { width, validType: 'crossSiteScript' });
      acceptByEnter(window);
      return {
        // The tree is started here and not in `build`, after the present value has been put into
        // the box, so the value can be seen while the nodes are still being read.
        write(value) {
          call('textbox', field, 'setValue', value);
          leafTree(tree, fields(options), box, {
            onClick: (node) => call('textbox', field, 'setValue', nameOf(tree, node)),
            // `accept` isn't given the node: what is taken is the text in the box. On a node with
            // children a double press accepts nothing.
            onDblClick: (node) => !node.children?.length && accept(),
          });
        },
        read: () => call('textbox', field, 'getValue'),
        // `then` runs only when the box validates; otherwise nothing further happens here.
        check: (then) => void (call('textbox', field, 'validate') && then()),
      };
    },
  });

export const command = picked({
  title: 'Remote Name Editor',
  label: 'Remote Name:',
  width: 150,
  fields: () => commandFields,
  nameOf: commandIn,
});

export const fileFields = (fileType: unknown): DesignFields => ({ type: 'control', mode: 'getFile', fileType });

export const file = picked({
  title: 'Path Editor',
  label: 'File path:',
  width: 180,
  // The kind of file comes from the options of the edited property, so one editor serves
  // properties with different file types.
  fields: ({ fileType }) => fileFields(fileType),
  // The id of the node is taken, not the text that the tree shows.
  nameOf: (_tree, { id }) => id,
});
