// The charts of phone pages. Only pages with a chart load them.
import $ from 'jquery';
import { controlNamed, start } from '../control/registry';
import './axes';
import { CHARTS, fitWidths } from './drawing';
import './gauge';
import './pie';

/** Page scripts may have started a chart by themselves. */
function startCharts(root: Document | Element): void {
  for (const name of CHARTS) {
    const { marker } = controlNamed(name) ?? {};
    for (const chart of marker ? $(root).find(`.${marker}`).get() : []) if (!$.data(chart, 'options')) start(name, chart);
  }
}

$(() => startCharts(document));
// Pages that are fetched into the document come later.
$(document).on('pagecreated', ({ target }) => startCharts(target as unknown as Element));

$(window).on('resize orientationchange', fitWidths);
$(document).on('pageshown', fitWidths);

/** The pages' own function of that name has another task, and goes on with it. */
const { fixgeometry } = window as unknown as { fixgeometry?: () => void };
Object.assign(window, {
  fixgeometry(): void {
    fixgeometry?.();
    fitWidths();
  },
});
