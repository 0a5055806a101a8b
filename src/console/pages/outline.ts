// The page designer's middle: an outline of the page, in which controls are added, moved and taken out.
import $ from 'jquery';
import type { PropertyRow } from '../../data/properties/rows';
import { lostWithout } from '../../designer/shell/references';
import { designerOf } from '../../designer/shell/state';
import { toolAt } from '../../designer/shell/toolbox';
import type { Canvas, Definitions, StoredControl, ToolNode } from '../../designer/shell/types';
import { run } from '../../designer/support/designers';
import { endEditing } from '../../designer/support/editing';
import { askServer } from '../../designer/support/request';
import { caption, lostWith, ownWords } from '../../designer/support/words';
import { call } from '../../kit/desktop/control';
import { mayDelete } from '../../kit/desktop/messages';
import { BOX, boxAt, drawBox, headOf, hold, holds, idOf, makeBox, parentBox, storedControls } from './boxes';
import { editColumn } from './columns';
import { makeMovable, neighbour, put, type Target, takeDrops, targetFor } from './moving';

const none = (): JQuery => $() as JQuery;

export class Outline implements Canvas {
  private definitions: Definitions = {};
  private element: JQuery;
  private hint: JQuery;

  constructor(
    place: JQuery,
    private set: JQuery,
  ) {
    this.hint = $('<p class="outline-hint"></p>').text(ownWords('Drag a control here from the toolbox, or press it there twice.'));
    this.element = $('<div class="outline" role="tree"></div>').attr('aria-label', caption('design'));
    // A click beside the boxes finds none, and pressing an empty set takes the selection away.
    place.append(this.hint, this.element).on('click', ({ target }) => this.press(boxAt(target)));
    this.element
      .on('keydown', (event) => this.takeKey(event))
      .on('dblclick', '.control-column', ({ target }) => editColumn(set, boxAt(target), $(target).index()));
    takeDrops(this.element, this.mayHold, (source, target) => this.drop(source, target));
  }

  controls = (): JQuery => this.element.find(BOX) as JQuery;

  read(controls: StoredControl[], definitions: Definitions): void {
    this.definitions = definitions;
    // The boxes are made anew, so the selection is carried over by ID. With nothing selected `id`
    // stays undefined, which equals no box's ID, and the selection ends up empty.
    const id = this.selected().length ? idOf(this.selected()) : undefined;
    this.element.empty().append(controls.map((control) => makeBox(control, definitions)));
    makeMovable(this.controls());
    this.showNames();
    this.select(this.controls().filter((_, box) => idOf($(box)) === id) as JQuery);
  }

  write = (): StoredControl[] => storedControls(this.element);

  mark(box: JQuery): void {
    headOf(this.controls()).attr('aria-selected', 'false');
    headOf(box).attr('aria-selected', 'true');
    headOf(box)[0]?.scrollIntoView({ block: 'nearest' });
    this.showStop();
  }

  edited(box: JQuery): void {
    if (box.length) drawBox(box);
    this.showNames();
  }

  /** Into the selected control where that can hold others, else behind it. */
  add(tool: ToolNode): void {
    const box = this.selected();
    // Without a selection the empty box stands for the outline itself, so the tool lands at its
    // end.
    this.insert(tool, { box, where: !box.length || this.mayHold(box) ? 'into' : 'after' });
  }

  private selected = (): JQuery => (this.set.data('selectedControl') as JQuery | undefined) ?? none();
  private select = (box?: JQuery): void => void run(this.set, 'selectControl', box);

  private toolFor(box: JQuery): ToolNode | undefined {
    const tools = call('tree', designerOf(this.set).toolbox, 'getChildren') as ToolNode[];
    return tools.find(({ attributes }) => attributes?.type === box.data('type'));
  }

  /** Controls are called what the toolbox calls them, as soon as that is there. */
  showNames = (): void =>
    void this.controls().each((_, one) => {
      // `drawBox` writes the bare type into the head, so this has to run again after a box is
      // drawn. A type that the toolbox doesn't know keeps its bare name.
      const [box, name] = [$(one) as JQuery, this.toolFor($(one))?.text];
      if (name) headOf(box).children('.control-type').text(name).attr('title', box.data('type'));
    });

  /** The toolbox says which kinds of controls hold others, and in which member. */
  private listFor = (box: JQuery): string | undefined => this.toolFor(box)?.attributes?.children as string | undefined;
  /**
   * A stored list is enough, so a control of a type unknown to the toolbox can still take others
   * if it came with one.
   */
  private mayHold = (box: JQuery): boolean => holds(box) || !!this.listFor(box);

  /** One box takes the tab key. */
  private showStop(): void {
    const heads = headOf(this.controls());
    this.hint.prop('hidden', heads.length > 0);
    // First every head leaves the tab order, then the selected one, or else the first, comes back.
    heads.attr('tabindex', -1);
    // A head lies in its own box, so one at the top counts 1 and one inside that box counts 2.
    for (const head of heads.get()) head.ariaLevel = `${$(head).parents(BOX).length}`;
    (headOf(this.selected())[0] ?? heads[0])?.setAttribute('tabindex', '0');
  }

  private move(box: JQuery, target: Target): void {
    // A box writes what it holds only when it has a member for it, so that is settled before the
    // move; a member it already has stays.
    if (target.where === 'into' && target.box.length) hold(target.box, this.listFor(target.box));
    put(this.element, box, target);
    this.changed(box);
  }

  private changed(box: JQuery): void {
    run(this.set, 'change');
    this.select(box);
    run(this.set, 'reloadControlIDs');
    headOf(box)[0]?.focus();
  }

  private insert({ attributes: { type = '', category } = {} }: ToolNode, target: Target): void {
    const add = (rows: PropertyRow[]): void => {
      // `makeBox` looks the rows up in the definitions, so they're stored first; the next control
      // of this type then needs no request.
      this.definitions[type] = rows;
      const box = makeBox({ id: `${run(this.set, 'getNewControlID', type)}`, type }, this.definitions, true);
      makeMovable(box);
      this.move(box, target);
      this.showNames();
    };
    const known = this.definitions[type];
    const fields = { type: 'control', mode: 'getProperty', category, controlType: type };
    if (known) add(known);
    else askServer<PropertyRow[]>(fields, { json: true, isRead: true, progress: 'loading', done: add });
  }

  /** What was dragged here: a tool, or a box by its head. */
  private drop(source: Element, target: Target): void {
    const tool = toolAt(source);
    // While the designer has no document, neither a tool nor a box is taken.
    if (!designerOf(this.set).document) return;
    if (tool) this.insert(tool, target);
    else this.move(boxAt(source), target);
  }

  private async remove(box: JQuery): Promise<void> {
    const names = (boxes: JQuery): string[] => boxes.get().map((one) => idOf($(one)));
    const within = names(box.find(BOX)).filter(Boolean);
    const told = await lostWithout(this.set, box.find(BOX).addBack() as JQuery);
    // Undefined ends the removal before the user is asked.
    if (told === undefined) return;
    const lost = [lostWith(within), told].filter(Boolean).join('\n');
    if (!(await mayDelete(idOf(box) || this.toolFor(box)?.text || box.data('type'), lost))) return;
    // An edit that is open for this control or one inside it belongs to something about to go, so
    // it's cancelled rather than finished.
    if (box.is(this.selected()) || box.has(this.selected()[0]).length) call('propertygrid', designerOf(this.set).grid, 'cancelEdit');
    // The successor is sought while the box still stands; once removed it has no neighbours. The
    // next one comes first, then the previous, then the box around.
    const next = [box.next(BOX), box.prev(BOX), parentBox(box)].find(({ length }) => length) as JQuery | undefined;
    box.remove();
    this.changed(next ?? none());
  }

  private press(box: JQuery): void {
    headOf(box)[0]?.focus();
    this.select(box);
  }

  private takeKey(event: JQuery.KeyDownEvent): void {
    const box = boxAt(event.target);
    const { key, altKey, ctrlKey, metaKey } = event;
    if (!box.length || ctrlKey || metaKey) return;
    if (altKey) {
      const target = targetFor(key, box, this.mayHold);
      // The move waits in a callback until the edit in the property grid has ended.
      if (target) endEditing(designerOf(this.set).grid, () => this.move(box, target));
      if (key.startsWith('Arrow')) event.preventDefault(); // it would leave the page
      return;
    }
    const next = neighbour(this.controls(), box, key);
    // `Delete` leads to no neighbour, so it is dealt with first; keys that mean nothing here keep
    // their usual effect.
    if (key === 'Delete') void this.remove(box);
    else if (next.length) this.press(next);
    else return;
    event.preventDefault();
  }
}
