// The bands of a report, one below the other, each with the surface that its controls stand on.
import $ from 'jquery';
import { BANDS, type BandName } from '../../data/report/types';
import { start } from '../../kit/desktop/control';
import { scaleOf } from '../../kit/desktop/drag';
import '../../kit/desktop/layout';
import { ownWords } from '../support/words';

export type Surfaces = Record<BandName, JQuery>;

const REGIONS: Record<BandName, [name: string, options: string]> = {
  header: ['Header', "region:'north',height:130"],
  body: ['Detail', "region:'center'"],
  footer: ['Footer', "region:'south',height:130"],
};

interface Point {
  left: number;
  top: number;
}

/** A place in the window as one on a surface, which is drawn smaller where there is no room for the whole paper. */
export function placeOn(surface: JQuery, point: Point): Point {
  const { left, top } = surface[0].getBoundingClientRect();
  const scale = scaleOf(surface[0]);
  return { left: (point.left - left) / scale, top: (point.top - top) / scale };
}

/** Also what has been scrolled into sight takes drops. */
function followScroll(region: HTMLElement, surface: JQuery): void {
  region.addEventListener('scroll', () => {
    const { scrollLeft, scrollTop, scrollWidth, scrollHeight } = region;
    const scale = scaleOf(surface[0]);
    surface.css({
      width: scrollLeft ? (scrollWidth - surface[0].offsetLeft) / scale : '',
      height: scrollTop ? scrollHeight / scale : '',
    });
  });
}

export function makeBands(place: JQuery): Surfaces {
  const surfaces = {} as Surfaces;
  const regions = BANDS.map((band) => {
    const [name, options] = REGIONS[band];
    const surface = $('<div class="report-band" role="group"></div>').attr('aria-label', ownWords(name)) as unknown as JQuery;
    surfaces[band] = surface;
    const region = $('<div class="report-region"></div>').attr('data-options', options).append(surface);
    followScroll(region[0], surface);
    return region;
  });
  start('layout', $('<div></div>').append(regions).appendTo(place) as unknown as JQuery, { fit: true });
  for (const [i, band] of BANDS.entries())
    regions[i].after($('<span class="report-band-name" aria-hidden="true"></span>').text(ownWords(REGIONS[band][0])));
  return surfaces;
}

/** Shows where the paper ends, if it does. */
export function showPaper(surfaces: Surfaces, width?: number): void {
  for (const surface of Object.values(surfaces)) {
    surface[0].style.setProperty('--sheet', width === undefined ? '100%' : `${width}px`);
    surface.css('background-image', width === undefined ? '' : 'url("images/border.png")');
  }
}

/** What is seen beyond the edge of the paper. */
const BESIDE = 14;
/** Smaller than this nobody could read it. */
const LEAST = 0.4;

/** Draws all bands so small that the edge of the paper is in sight. True when they had to get smaller; nothing while they are hidden. */
export function fitPaper(surfaces: Surfaces, width = 0): boolean | undefined {
  const all = Object.values(surfaces).map(([surface]) => surface);
  const room = Math.min(...all.map((surface) => (surface.parentElement?.clientWidth ?? 0) - surface.offsetLeft));
  if (room <= 0) return undefined;
  const scale = Math.max(LEAST, Math.min(room / (width + BESIDE), 1));
  for (const surface of all) surface.style.setProperty('--scale', `${scale}`);
  return scale < 1;
}
