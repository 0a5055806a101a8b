// The bands of a report, one below the other, each with the surface that its controls stand on.
import $ from 'jquery';
import type { PropertyValues } from '../../data/properties/rows';
import { BANDS, type BandName } from '../../data/report/types';
import { start } from '../../kit/desktop/control';
import '../../kit/desktop/layout';
import { ownWords } from '../support/words';
import { textPicture } from './picture';

export type Surfaces = Record<BandName, JQuery>;

const REGIONS: Record<BandName, [name: string, options: string]> = {
  header: ['Header', "region:'north',height:130"],
  body: ['Detail', "region:'center'"],
  footer: ['Footer', "region:'south',height:130"],
};

/** Also what has been scrolled into sight takes drops. */
function followScroll(region: HTMLElement, surface: JQuery): void {
  region.addEventListener('scroll', () => {
    const { scrollLeft, scrollTop, scrollWidth, scrollHeight } = region;
    surface.css({ width: scrollLeft ? scrollWidth - surface[0].offsetLeft : '', height: scrollTop ? scrollHeight : '' });
  });
}

export function makeBands(place: JQuery): Surfaces {
  const surfaces = {} as Surfaces;
  const regions = BANDS.map((band) => {
    const [name, options] = REGIONS[band];
    const surface = $('<div class="report-band" role="group"></div>').attr('aria-label', ownWords(name)) as unknown as JQuery;
    surfaces[band] = surface;
    const region = $('<div class="report-region"></div>').attr('data-options', options).append(surface);
    region.css('background-image', textPicture(ownWords(name), { x: 200, y: 75, size: 36, fill: '#cccccc' }));
    followScroll(region[0], surface);
    return region;
  });
  start('layout', $('<div></div>').append(regions).appendTo(place) as unknown as JQuery, { fit: true });
  return surfaces;
}

/** Both sides of a sheet in points, the shorter one first. */
const SHEETS: Record<string, [number, number] | undefined> = {
  '4A0': [4767.87, 6740.79],
  '2A0': [3370.39, 4767.87],
  A0: [2383.94, 3370.39],
  A1: [1683.78, 2383.94],
  A2: [1190.55, 1683.78],
  A3: [841.89, 1190.55],
  A4: [595.28, 841.89],
  B1: [2004.09, 2834.65],
  B2: [1417.32, 2004.09],
  B3: [1000.63, 1417.32],
  B4: [708.66, 1000.63],
  B5: [498.9, 708.66],
};

/** Shows where the paper ends, less its margins. */
export function showPaper(surfaces: Surfaces, { pageSize, layout, margin }: PropertyValues): void {
  const sides = SHEETS[`${pageSize}`];
  const width = sides && Math.floor(sides[layout === 'portrait' ? 0 : 1] - 2 * (Number(margin) || 0));
  for (const surface of Object.values(surfaces)) {
    surface[0].style.setProperty('--sheet', `${width ?? 0}px`);
    surface.css('background-image', width === undefined ? '' : 'url("images/border.png")');
  }
}
