// Which controls of the canvas are selected: the one whose properties are shown, and others of its kind that are marked with it.
import $ from 'jquery';
import { call } from '../../kit/desktop/control';
import { designerOf } from '../shell/state';
import { run } from '../support/designers';
import { endEditing } from '../support/editing';
import { CELL, itemAt } from './draw';

const SELECTED = 'designer-selected';

export class Selection {
  constructor(
    private set: JQuery,
    private controls: () => JQuery,
  ) {}

  marked = (): JQuery => this.controls().filter(`.${SELECTED}`) as JQuery;
  selected = (): JQuery => (this.set.data('selectedControl') as JQuery | undefined) ?? ($() as JQuery);
  select = (item?: JQuery): void => void run(this.set, 'selectControl', item);

  /** Only the look; nothing for an empty set. */
  show(item: JQuery): void {
    this.controls().removeClass(SELECTED).removeAttr('aria-current');
    this.add(item);
    if (!item[0]?.matches(':hover')) item[0]?.scrollIntoView({ block: 'nearest', inline: 'nearest' }); // it may be big
  }

  private add = (item: JQuery): void => void item.addClass(SELECTED).attr('aria-current', 'true');

  /** Whether it is selected now: what is typed in the grid may have to be put right first. */
  choose(item: JQuery): boolean {
    if (!item.hasClass(SELECTED)) this.select(item);
    return item.hasClass(SELECTED);
  }

  /** One is edited by itself, also out of several that are marked. */
  edit(item: JQuery, property = 'value'): void {
    if (!item.is(this.selected()) || this.marked().length > 1) this.select(item);
    if (item.is(this.selected())) run(this.set, 'editProperty', property);
  }

  /** A press selects; with Ctrl one more of the same kind. The right button leaves what it opens a menu for. */
  press({ target, button, ctrlKey, metaKey }: MouseEvent): void {
    const item = itemAt(target as Element);
    if (item.hasClass(SELECTED) || (button === 2 && (!item.length || $(target as Element).is(CELL)))) return;
    if (ctrlKey || metaKey) this.markToo(item);
    else this.select(item);
  }

  /** Marks one more of the same kind; one of another kind is selected by itself. */
  markToo(item: JQuery): void {
    // What is still being typed is meant for those that are marked by then.
    if (item.length && item.data('type') === this.selected().data('type')) endEditing(designerOf(this.set).grid, () => this.add(item));
    else this.select(item);
  }

  /** Whatever has lost its place is no longer edited. */
  leaveLost(): void {
    const selected = this.selected();
    if (!selected.length || this.controls().is(selected)) return;
    call('propertygrid', designerOf(this.set).grid, 'cancelEdit');
    this.select();
  }
}
