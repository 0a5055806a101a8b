// What only the page of menu entries has: icons, the parameters of an entry, and the page that it opens.
import $ from 'jquery';
import { escapeText } from '../../../data/markup';
import type { Row } from '../../../data/records';
import { call } from '../../../kit/desktop/control';
import type { TreeNode } from '../../../kit/desktop/tree';
import type {} from '../../../kit/desktop/tree/combotree';
import { askBeforeClose } from '../asking';
import { isTyped, readRecord, showRecord, stateOf, whenSettled } from '../form';
import { optionsFor } from '../tree';
import { readParameters, writeParameters } from './parameters';

/** A field of the entry's form, by its name. */
const field = (name: string): JQuery => $(optionsFor($('#treeMN')).editForm ?? '').find(`[textboxname="${name}"]`);

/** By the type of a page in the console's tree. */
const MODULE_TYPES: Record<string, string | undefined> = { client: 'J', bootstrap: 'B', report: 'R' };

export const menus = {
  formatIcon({ value }: Row): string {
    const name = escapeText(value);
    return `<span class="icon-menu-${name} entry-icon" aria-hidden="true"></span>${name}`;
  },

  onParamClickIcon(): void {
    const form = $('#editParam');
    stateOf(form).status = 'inserted';
    showRecord(form, readParameters(call('textbox', field('ITEMPARAM'), 'getValue')));
    askBeforeClose(form, () => isTyped(form));
    call('dialog', form, 'open');
  },

  submitParam(dialog: string): void {
    const form = $(dialog);
    whenSettled(form, () => {
      const box = field('ITEMPARAM');
      call('textbox', box, 'setValue', writeParameters(call('textbox', box, 'getValue'), readRecord(form)));
      stateOf(form).status = 'view';
      call('dialog', form, 'close');
    });
  },

  /** Entries open pages of these two folders alone. */
  loadFormFilter: (nodes: TreeNode[], parent?: TreeNode): TreeNode[] => (parent ? nodes : nodes.slice(3, 5)),

  onFormClick({ text = '', attributes: { type = '' } = {} }: TreeNode): void {
    call('combobox', field('MODULETYPE'), 'setValue', MODULE_TYPES[`${type}`] ?? '');
    call('combotree', field('FORM'), 'setValue', type === 'folder' ? '' : text);
    call('combotree', field('FORM'), 'setText', text);
  },
};
