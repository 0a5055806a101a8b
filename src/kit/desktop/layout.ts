// Up to five regions around a centre. Each is a panel; the sheet gives them their places, and the centre the room that is left.
import $ from 'jquery';
import { parseOptions } from '../control/registry';
import { boxOf } from './box';
import { call, defineControl, optionsOf, start } from './control';
import type { PanelOptions } from './panel';
import './panel';
import { followPointer } from './pointer';

type Region = 'north' | 'south' | 'west' | 'east' | 'center';

export interface RegionOptions extends PanelOptions {
  region: Region;
  /** Its size can be changed by its edge. */
  split?: boolean;
  /** A region in the east stands below the centre while the layout is narrower than this. */
  below?: number;
}

interface LayoutOptions {
  width?: number | string;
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

/** Whether the edge moves up and down, and whether the region grows that way. */
function edgeOf(layout: Element, region: Region): { isLying: boolean; grows: 1 | -1 } {
  const isLying = region === 'north' || region === 'south' || (region === 'east' && layout.classList.contains('layout-narrow'));
  return { isLying, grows: region === 'north' || region === 'west' ? 1 : -1 };
}

function addSplitter(layout: HTMLElement, body: HTMLElement, region: Region): void {
  const outer = boxOf(body)?.outer as HTMLElement;
  const splitter = $('<div class="splitter" role="separator" tabindex="0"></div>').appendTo(outer).get(0) as HTMLElement;
  const sizeNow = (): number => (edgeOf(layout, region).isLying ? outer.offsetHeight : outer.offsetWidth);
  const setSize = (wanted: number): void => {
    const { isLying } = edgeOf(layout, region);
    const centre = boxOf(find(layout, 'center').get(0))?.outer;
    const free = (isLying ? centre?.offsetHeight : centre?.offsetWidth) ?? LEAST;
    const size = Math.round(Math.max(LEAST, Math.min(wanted, sizeNow() + free - LEAST)));
    start('panel', body, isLying ? { height: size } : { width: size });
  };
  splitter.addEventListener('pointerdown', (down) => {
    const { isLying, grows } = edgeOf(layout, region);
    const size = sizeNow();
    followPointer(down, (x, y) => setSize(size + grows * (isLying ? y : x)));
  });
  splitter.addEventListener('keydown', (event) => {
    const { isLying, grows } = edgeOf(layout, region);
    const ways: Record<string, number> = isLying ? { ArrowUp: -1, ArrowDown: 1 } : { ArrowLeft: -1, ArrowRight: 1 };
    if (!ways[event.key]) return;
    event.preventDefault();
    setSize(sizeNow() + ways[event.key] * grows * STEP);
  });
}

function addRegion(layout: HTMLElement, body: HTMLElement): void {
  const options = parseOptions(body) as Partial<RegionOptions>;
  const { region, split } = options;
  if (!region) return;
  start('panel', body, options);
  $(boxOf(body)?.outer ?? []).addClass(`region region-${region}`);
  if (split) addSplitter(layout, body, region);
}

/** Where side by side has no room, the record stands below its list. */
function watchWidth(layout: HTMLElement): void {
  const sizes = new ResizeObserver(() => {
    const { below = 0 } = regionOptions(find(layout, 'east').get(0) ?? layout);
    layout.classList.toggle('layout-narrow', layout.clientWidth < below);
  });
  sizes.observe(layout);
}

const methods = {
  options: (set: JQuery): LayoutOptions => optionsOf<LayoutOptions>(set, 'layout') ?? {},
  resize: (set: JQuery, size: Pick<LayoutOptions, 'width' | 'height'>): void => start('layout', set, size),
  /** The panel in a region, whose operations open and close it, fold it and change its title and size. */
  panel: (set: JQuery, region: Region): JQuery => find(set.get(0), region),
  /** Folds a region up to its edge, or opens it again. */
  collapse: (set: JQuery, region: Region): void => start('panel', methods.panel(set, region), { collapsed: true }),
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
