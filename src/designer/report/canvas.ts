// The report designer's middle: its bands with their controls, drawn from the model of the report.
import $ from 'jquery';
import { copyOf } from '../../data/copy';
import { getPropertyValues, type PropertyRow } from '../../data/properties/rows';
import { newControl, newId, snap } from '../../data/report/controls';
import { paperWidth, widestFor } from '../../data/report/paper';
import { readReport, writeReport } from '../../data/report/stored';
import { arrangeGroups, columnWidths, swapCells } from '../../data/report/tables';
import { BANDS, type BandName, type Report, type ReportControl } from '../../data/report/types';
import { call } from '../../kit/desktop/control';
import { mayDelete } from '../../kit/desktop/messages';
import { showRows } from '../shell/panel';
import { lostWithout } from '../shell/references';
import { designerOf } from '../shell/state';
import type { Canvas, Definitions, StoredControl } from '../shell/types';
import { tellConsole } from '../support/control';
import { run } from '../support/designers';
import { askServer } from '../support/request';
import { listed, ownWords } from '../support/words';
import { fitPaper, makeBands, type Surfaces, showPaper } from './bands';
import { cellAround, cellOf, controlOf, ITEM, Painter, tableAt } from './draw';
import { Selection } from './selection';

/** Where something is put: a cell, or a place on a band. */
export interface CanvasPlace {
  control: JQuery;
  left?: number;
  top?: number;
  /** By the pointer: what the tool brings gets the keyboard, too. Whoever works by keyboard goes on to the next tool. */
  isDropped?: boolean;
}

const IN_CELL = { width: 100 };

export class ReportCanvas implements Omit<Canvas, 'add'> {
  report: Report = readReport({ controls: [] });
  surfaces: Surfaces;
  private definitions: Definitions = {};
  /** What stands open over the page. */
  menus?: { close(): void };
  readonly selection: Selection;
  private painter: Painter;
  private paper?: number;
  private isHidden = true;

  constructor(
    place: JQuery,
    readonly set: JQuery,
    hold: (item: JQuery, isInCell: boolean) => void,
  ) {
    this.painter = new Painter(hold);
    this.surfaces = makeBands(place);
    this.selection = new Selection(set, this.controls);
    for (const surface of this.all().get()) surface.addEventListener('pointerdown', (event) => this.selection.press(event), true);
    new ResizeObserver(() => this.fit()).observe(place[0]);
  }

  private all = (): JQuery => $(BANDS.map((band) => this.surfaces[band][0])) as unknown as JQuery;
  controls = (): JQuery => this.all().find(ITEM) as JQuery;
  changed = (): void => {
    this.markWide();
    run(this.set, 'change');
  };
  ownRows = (): PropertyRow[] => this.report.properties.rows;
  write = (): StoredControl[] => writeReport(this.report).controls;
  bandOf = (part: JQuery): BandName => BANDS.find((band) => this.surfaces[band].is(part.closest('.report-band'))) ?? 'body';

  read(controls: StoredControl[], definitions: Definitions): void {
    this.definitions = { ...this.definitions, ...definitions };
    call('propertygrid', designerOf(this.set).grid, 'cancelEdit');
    this.report = readReport({ controls, types: this.definitions });
    for (const band of BANDS) {
      this.surfaces[band].empty();
      for (const control of this.report.bands[band]) this.show(control, band);
    }
    run(this.set, 'refreshReport');
    this.selection.select();
  }

  refresh(): void {
    this.paper = paperWidth(getPropertyValues(this.ownRows()));
    showPaper(this.surfaces, this.paper);
    this.fit(true);
    this.markWide();
  }

  /** The whole paper is in sight. The console hears when there is too little room, but not again while the user changes that. */
  private fit(isNew = this.isHidden): void {
    const isTight = fitPaper(this.surfaces, this.paper);
    this.isHidden = isTight === undefined;
    if (isTight && isNew) tellConsole(this.set, 'report', 'onTight');
  }

  /** What runs so far over the edge of the paper that the print would be too small shows it. */
  private markWide(): void {
    const widest = widestFor(getPropertyValues(this.ownRows()));
    for (const control of BANDS.flatMap((band) => this.report.bands[band])) {
      const item = this.painter.itemFor(control);
      const width = control.table ? columnWidths(control.table).reduce((all, one) => all + one) : item[0].offsetWidth;
      const isOver = control.left + width > widest;
      item.toggleClass('over-edge', isOver).attr('title', isOver ? ownWords('Runs over the edge of the paper') : null);
    }
  }

  mark(item: JQuery): void {
    this.selection.show(item);
    run(this.set, 'refreshField', item);
  }

  /** What one control gets, all marked ones of its kind get; each is called by a name of its own. */
  edited(item: JQuery, row: PropertyRow): void {
    if (!item.length) {
      this.refresh();
      return;
    }
    const value = copyOf(row.value);
    for (const one of this.selection.marked().add(item).get()) {
      const control = controlOf($(one));
      const own = control.properties.rows.find(({ name }) => name === row.name);
      if (own && own !== row && row.name !== 'id') own.value = copyOf(value);
      if (row.name === 'groups') arrangeGroups(control);
      this.draw(control);
    }
    this.selection.leaveLost();
    if (row.name === 'span') showRows(this.set);
    if (row.name === 'remoteName') run(this.set, 'refreshField', item);
  }

  /** Only what stands in a cell spans columns; then these make its width. */
  filter(rows: PropertyRow[]): PropertyRow[] {
    const isInCell = this.selection.selected().hasClass('table-item');
    const spans = isInCell && rows.some(({ name, value }) => name === 'span' && Number(value) > 1);
    return rows.filter(({ name }) => (name !== 'span' || isInCell) && (name !== 'width' || !spans));
  }

  draw = (control: ReportControl): void => {
    this.painter.draw(control);
    this.markWide();
  };

  /** The rows that a kind of control has. */
  rowsOf(type: string, category: unknown, done: (rows: PropertyRow[]) => void): void {
    const known = this.definitions[type];
    if (known) {
      done(known);
      return;
    }
    askServer<PropertyRow[]>(
      { type: 'control', mode: 'getProperty', category, controlType: type },
      {
        json: true,
        isRead: true,
        progress: 'loading',
        done: (rows) => {
          this.definitions[type] = rows;
          done(rows);
        },
      },
    );
  }

  insert(type: string, category: unknown, place: CanvasPlace, values: Record<string, unknown> = {}): void {
    this.rowsOf(type, category, (rows) => {
      if (!place.control[0]?.isConnected) return;
      const isFree = place.left !== undefined;
      const id = newId(this.report, type);
      this.put(newControl(type, rows, { id, ...(!isFree && !values.value && IN_CELL), ...values }), place);
    });
  }

  /** Shows a new control, which takes the place of what stands in the cell. */
  place(control: ReportControl, { control: target, left, top }: CanvasPlace): JQuery {
    if (left === undefined || top === undefined) {
      cellOf(target).control = control;
      this.draw(controlOf(tableAt(target)));
      this.selection.leaveLost();
    } else {
      const band = this.bandOf(target);
      const free = Object.assign(control, { left: snap(left), top: snap(top) });
      this.report.bands[band].push(free);
      this.show(free, band);
    }
    return this.painter.itemFor(control);
  }

  /** The same as a user does it: the control is selected. */
  put(control: ReportControl, place: CanvasPlace): void {
    const item = this.place(control, place);
    this.changed();
    this.selection.select(item);
    run(this.set, 'reloadControlIDs');
    item.trigger('focus');
  }

  /** After a change in the model of a table. */
  rearranged(...tables: JQuery[]): void {
    for (const table of tables) this.draw(controlOf(table));
    this.selection.leaveLost();
    this.changed();
  }

  /** Two cells change their controls. */
  swap(item: JQuery, cell: JQuery): void {
    const from = cellAround(item);
    if (!from.length || !cell.length || cell.is(from)) return;
    swapCells(cellOf(from), cellOf(cell));
    this.rearranged(tableAt(from), tableAt(cell));
  }

  async askToRemove(): Promise<void> {
    const marked = this.selection.marked();
    const names = marked.get().map((item) => item.getAttribute('aria-label') ?? '');
    const told = await lostWithout(this.set, marked.add(marked.find(ITEM)));
    if (told !== undefined && (await mayDelete(listed(names), told))) run(this.set, 'removeControl', marked);
  }

  remove(items: JQuery): void {
    const place = items.is(document.activeElement as Element) ? this.controls().index(items) : -1;
    for (const element of items.get()) {
      const item = $(element);
      const cell = cellAround(item);
      const { bands } = this.report;
      const band = this.bandOf(item);
      if (cell.length) cellOf(cell).control = undefined;
      else bands[band] = bands[band].filter((control) => control !== controlOf(item));
      item.detach();
    }
    this.selection.leaveLost();
    run(this.set, 'reloadControlIDs');
    this.changed();
    const left = this.controls();
    if (place >= 0) left[Math.min(place, left.length - 1)]?.focus({ preventScroll: true });
  }

  private show(control: ReportControl & { left: number; top: number }, band: BandName): void {
    const { left, top } = control;
    this.painter.itemFor(control).css({ left, top }).appendTo(this.surfaces[band]);
  }
}
