// Charts: drawn into an element, as large as it is, by a library that comes with the first of them.
import $ from 'jquery';
import type { Picture } from '../lazy/charts';
import type { ChartSettings, Series } from './chartSettings';

export interface Drawing {
  destroy(): void;
}

/** Comes to the chart's element when a point of it is pressed; handlers get the numbers of its series and of the point, and the point. */
export const POINT_CLICKED = 'pointclicked';

const load = (): Promise<typeof import('../lazy/charts')> => import('../lazy/charts');

/** Pages with charts fetch the library while their rows are on the way. */
export const prepareCharts = (): void => void load().catch(() => undefined);

/**
 * Draws as soon as the element has a size, which one of a page that is not shown lacks, and anew when that changes. `missing` tells the user
 * that the library can't be had.
 */
export function drawChart(element: HTMLElement, series: readonly Series[], settings: ChartSettings, missing: () => void): Drawing {
  const [canvas] = $('<div class="chart-canvas"></div>').appendTo(element);
  let picture: Picture | undefined;
  let sizes: ResizeObserver | undefined;
  const end = (): void => {
    picture?.end();
    picture = undefined;
  };
  const pressed = (at: number, point: number): void => void $(element).trigger(POINT_CLICKED, [at, point, series[at]?.[point]]);
  const start = ({ paint }: Awaited<ReturnType<typeof load>>): void => {
    if (!canvas.parentElement) return;
    sizes = new ResizeObserver(() => {
      if (!canvas.isConnected) end();
      else if (!canvas.clientWidth || !canvas.clientHeight) return;
      else if (picture) picture.fit();
      else picture = paint(canvas, series, settings, pressed);
    });
    sizes.observe(canvas);
  };
  load().then(start, (error) => {
    canvas.remove();
    console.error(error);
    missing();
  });
  return {
    destroy() {
      sizes?.disconnect();
      end();
      canvas.remove();
    },
  };
}
