// Up to five regions around a centre. Each is a panel; the sheet gives them their places, and the centre the room that is left.
import $ from 'jquery';
import { text } from '../../data/texts';
import { parseOptions, report } from '../control/registry';
import { boxOf } from './box';
import { call, defineControl, optionsOf, start } from './control';
import type { PanelOptions } from './panel';
import './panel';
import { followPointer } from './pointer';

const REGIONS = ['north', 'south', 'west', 'east', 'center'] as const;
type Region = (typeof REGIONS)[number];

export interface RegionOptions extends PanelOptions {
  /** "north", "south", "west", "east" or "center". */
  region: Region;
  /** The user can change its size by its edge. */
  split?: boolean;
  /** While the layout is narrower than so many pixels, a region in the east stands below the centre, and one in the west over it. */
  below?: number;
}

export interface LayoutOptions {
  /** How wide it is: in pixels, or a text such as "50%". */
  width?: number | string;
  /** How high it is: in pixels, or a text such as "50%". */
  height?: number | string;
  /** Takes all the room of what it stands in. */
  fit?: boolean;
}

const regionsOf = (layout: Element): HTMLElement[] => $(layout).children('.region').children('.panel-body').get();
const regionOptions = (region: Element): Partial<RegionOptions> => optionsOf<RegionOptions>(region, 'panel') ?? {};
const find = (layout: Element | undefined, region: Region): JQuery =>
  $(layout ? regionsOf(layout).filter((one) => regionOptions(one).region === region) : []);

/** The least that a region and the centre beside it keep. */
const LEAST = 80;
const STEP = 16;

/** Beside the centre, not over or under it. */
const SIDE = 'region-side';

function addSplitter(layout: HTMLElement, body: HTMLElement, region: Region): void {
  const outer = boxOf(body)?.outer as HTMLElement;
  const splitter = $('<div class="splitter" role="separator" tabindex="0"></div>').appendTo(outer).get(0) as HTMLElement;
  const isSide = (): boolean => outer.classList.contains(SIDE);
  const sizeOf = (part?: HTMLElement): number => (isSide() ? part?.offsetWidth : part?.offsetHeight) ?? LEAST;
  /** Readers of screens hear how much of the layout the region takes, in per cent. */
  const tellSize = (): void => {
    const share = Math.round((100 * sizeOf(outer)) / (sizeOf(layout) || 1));
    $(splitter).attr({ 'aria-label': text('size').trim(), 'aria-valuenow': share });
  };
  /** Its edge has moved right or down by that much. */
  const moveEdge = (way: number, from = sizeOf(outer)): void => {
    const free = sizeOf(outer) + sizeOf(boxOf(find(layout, 'center').get(0))?.outer) - LEAST;
    const wanted = region === 'north' || region === 'west' ? from + way : from - way;
    const size = Math.round(Math.max(LEAST, Math.min(wanted, free)));
    start('panel', body, isSide() ? { width: size } : { height: size });
    tellSize();
  };
  tellSize();
  splitter.addEventListener('focus', tellSize);
  splitter.addEventListener('pointerdown', (press) => {
    const from = sizeOf(outer);
    followPointer(press, (x, y) => moveEdge(isSide() ? x : y, from));
  });
  splitter.addEventListener('keydown', (event) => {
    const ways: Record<string, number> = isSide() ? { ArrowLeft: -STEP, ArrowRight: STEP } : { ArrowUp: -STEP, ArrowDown: STEP };
    if (!ways[event.key]) return;
    event.preventDefault();
    moveEdge(ways[event.key]);
  });
}

function addRegion(layout: HTMLElement, body: HTMLElement): void {
  const options = parseOptions(body) as Partial<RegionOptions>;
  const { region, split } = options;
  if (!region || !REGIONS.includes(region)) {
    report('layout', body, `there is no region "${region}"; it has ${REGIONS.join(', ')}`);
    return;
  }
  start('panel', body, options);
  $(boxOf(body)?.outer ?? [])
    .addClass(`region region-${region}`)
    .toggleClass(SIDE, region === 'west' || region === 'east');
  if (split) addSplitter(layout, body, region);
}

/** Where side by side has no room, list and record stand one below the other. */
function watchWidth(layout: HTMLElement): void {
  const settle = (): void => {
    for (const region of ['west', 'east'] as const)
      for (const body of find(layout, region).get())
        boxOf(body)?.outer.classList.toggle(SIDE, layout.clientWidth >= (regionOptions(body).below ?? 0));
  };
  new ResizeObserver(settle).observe(layout);
  settle();
}

const methods = {
  options: (set: JQuery): LayoutOptions => optionsOf<LayoutOptions>(set, 'layout') ?? {},
  /** Gives it another size: `{width:400,height:300}`. */
  resize: (set: JQuery, size: Pick<LayoutOptions, 'width' | 'height'>): void => start('layout', set, size),
  /** What stands in a region, for the operations of panels: `$('#page').layout('panel','east').panel('setTitle','Order')`. */
  panel: (set: JQuery, region: Region): JQuery => find(set.get(0), region),
  /** Folds a region up to its edge. */
  collapse: (set: JQuery, region: Region): void => start('panel', methods.panel(set, region), { collapsed: true }),
  /** Opens it again. */
  expand: (set: JQuery, region: Region): void => start('panel', methods.panel(set, region), { collapsed: false }),
  show: (set: JQuery, region: Region): void => call('panel', methods.panel(set, region), 'open'),
  hide: (set: JQuery, region: Region): void => call('panel', methods.panel(set, region), 'close'),
};

defineControl<LayoutOptions>('layout', {
  show(layout, { width, height, fit }, standing) {
    $(layout).addClass('layout').toggleClass('layout-fit', !!fit);
    if (width !== undefined) $(layout).css('width', width);
    if (height !== undefined) $(layout).css('height', height);
    if (standing) return;
    for (const body of $(layout).children('[data-options*="region"]').get()) addRegion(layout, body);
    watchWidth(layout);
  },
  methods,
});

declare module './control' {
  interface Controls {
    layout: typeof methods;
  }
}
