// A list of records, such as the columns of a grid: its members at the left, the properties of one of them at the right.
import $ from 'jquery';
import type { PropertyRow, PropertyValues } from '../../data/properties/rows';
import { type StoredProperties, storedProperties } from '../../data/properties/stored';
import { text } from '../../data/texts';
import { call, start } from '../../kit/desktop/control';
import { caption } from '../support/words';
import '../../kit/desktop/panel';
import type { TreeNode } from '../../kit/desktop/tree';
import '../../kit/desktop/tree';
import { endEditing } from '../support/editing';
import { showProperties } from './grid';
import { type EditorWindow, propertyWindow, type WindowContent } from './window';

/**
 * A node carries its own property rows: the grid at the right is loaded with them, and read() asks
 * the same object for the record.
 */
interface Member extends TreeNode {
  properties: StoredProperties;
}

function build({ element, options, ask, grid: opener }: EditorWindow): WindowContent<unknown> {
  const { category, controlType, propertyType } = options;
  // Empty until the endpoint has answered. A member made earlier would have no properties, so the
  // tree is filled only then and the add button waits too.
  let definitions: PropertyRow[] = [];
  let given: unknown;
  // The roots of the tree are the list itself, in its order. `list` and `grid` are constants made
  // further down, so none of these functions may run before both exist.
  const members = (): Member[] => call('tree', list, 'getRoots') as Member[];
  const selected = (): Member | undefined => call('tree', list, 'getSelected') as Member | undefined;
  // The label is the first of field, text and property type that isn't empty: { field: 'ID' }
  // shows as ID, and {} in a list of columns as column.
  const memberOf = (record?: PropertyValues | null): Member => ({
    text: `${record?.field || record?.text || propertyType || ''}`,
    iconCls: 'icon-column',
    properties: storedProperties(definitions, record),
  });
  const show = (all: Member[], chosen?: Member): void => {
    call('tree', list, 'loadData', all);
    call('tree', list, 'select', chosen);
    // With nobody chosen no onSelect brings new rows, so those of the former member are cleared
    // here.
    if (!chosen) call('propertygrid', grid, 'loadData', []);
  };
  /** The member whose properties are shown keeps them until its edit has ended well. */
  const choose = (member: Member): void => {
    // Focus that comes back to the member already shown must not end the edit in progress.
    if (member !== selected()) endEditing(grid, () => call('tree', list, 'select', member));
  };
  const move = (step: number): void =>
    void endEditing(grid, () => {
      const all = members();
      const at = all.indexOf(selected() as Member);
      // At either end all[at + step] is undefined and nothing moves. In [a, b, c] a step of -1
      // from c takes it out at 2 and puts it in at 1: [a, c, b].
      if (at < 0 || !all[at + step]) return;
      const [member] = all.splice(at, 1);
      all.splice(at + step, 0, member);
      show(all, member);
    });

  const side = $('<div></div>').appendTo(element.addClass('property-parts'));
  start('panel', side, {
    title: caption('member'),
    border: false,
    fit: true,
    tools: [
      { iconCls: 'icon-up', text: text('moveUp'), handler: () => move(-1) },
      { iconCls: 'icon-down', text: text('moveDown'), handler: () => move(1) },
    ],
  });
  const list = $('<ul></ul>').attr('aria-label', caption('member')).appendTo(side);
  start('tree', list, {
    data: [],
    // The tree's own selection is refused, because choose makes it itself, and only once the edit
    // at the right has ended well.
    onBeforeSelect(node: Member) {
      choose(node);
      return false;
    },
    onSelect: ({ properties: { rows } }: Member) => call('propertygrid', grid, 'loadData', rows),
  });
  // Whoever goes through the members sees the properties of each.
  list.on('focusin', '.tree-node', ({ currentTarget }) => choose($(currentTarget).parent().data('node')));

  const properties = $('<div></div>').appendTo(element);
  start('panel', properties, { title: caption('property'), border: false, fit: true });
  const grid = showProperties(properties, {
    data: [],
    // Keeps the label in the tree in step with the edited name. An emptied field or text leaves
    // the former label standing.
    onAfterEdit(_index, { name }, { value }) {
      const node = selected();
      if (node && value && (name === 'field' || name === 'text')) call('tree', list, 'update', { node, text: `${value}` });
    },
  });

  // An edit that can't end keeps the new member from being added, so what was typed is not lost by
  // the change of selection.
  const add = (): void =>
    void endEditing(grid, () => {
      const member = memberOf();
      call('tree', list, 'append', { data: [member] });
      call('tree', list, 'select', member);
    });
  const remove = (): void => {
    const member = selected();
    const at = members().indexOf(member as Member);
    if (!member) return;
    const others = members().filter((other) => other !== member);
    // The edit is dropped, not ended: a value that could not be accepted must not stop its member
    // from being removed.
    call('propertygrid', grid, 'cancelEdit');
    // The follower moves up to the same index and is chosen, or else the one before. Without c,
    // [a, b, c] has nothing at 2, so b is chosen; after the last member nobody is.
    show(others, others[at] ?? others[at - 1]);
  };
  return {
    write(value) {
      // Whoever opens the window may name in its data which member is shown first; otherwise it is
      // the one at 0.
      const first = Number(opener.data('member') ?? 0);
      given = value;
      ask<PropertyRow[]>(
        { type: 'control', mode: 'getProperty', category, controlType, propertyType },
        {
          needed: true,
          done(answer) {
            definitions = answer;
            element.data('properties', answer);
            const all = (Array.isArray(value) ? (value as PropertyValues[]) : []).map((record) => memberOf(record));
            show(all, all[first]);
            list.find('[tabindex="0"]').trigger('focus');
          },
        },
      );
    },
    read() {
      const all = members().map(({ properties }) => properties.values());
      // An empty tree gives back a value that was no list, so undefined doesn't turn into []. A
      // list whose members were all removed does become [].
      return all.length || Array.isArray(given) ? all : given;
    },
    // OK goes on only after the open edit has ended well, so that read() finds its value in the
    // rows.
    check: (then) => void endEditing(grid, then),
    buttons: [
      { text: caption('add'), iconCls: 'icon-add', waits: true, onclick: add },
      { text: caption('remove'), iconCls: 'icon-remove', onclick: remove },
    ],
  };
}

export const collection = propertyWindow<unknown>({
  title: 'Collection Editor',
  width: 450,
  height: 500,
  label: () => '(Collection)',
  build,
});
