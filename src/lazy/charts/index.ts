// The chart library, with the drawings that pages ask for, and the looks of the house.
import { BarChart, GaugeChart, LineChart, PieChart } from 'echarts/charts';
import { GridComponent, LegendComponent, TitleComponent } from 'echarts/components';
import { type EChartsCoreOption, init, use } from 'echarts/core';
import { LabelLayout } from 'echarts/features';
import { SVGRenderer } from 'echarts/renderers';
import type { ChartSettings, Series } from '../../kit/chartSettings';
import { axesOf, barsOf, captionsOf, linesOf, widthIn } from './axes';
import { gaugeOf } from './gauge';
import { surround } from './legend';
import { type Look, lookOf, type Room } from './look';
import { namesOf, pieOf } from './pie';

// Has to run before the first init, as the core knows no chart, component or renderer by itself. A
// new kind of drawing must be added here too.
use([BarChart, GaugeChart, LineChart, PieChart, GridComponent, LegendComponent, TitleComponent, LabelLayout, SVGRenderer]);

export interface Picture {
  /** Follows its element's size. */
  fit(): void;
  /**
   * Frees the chart; fit() must not be called afterwards.
   */
  end(): void;
}

/**
 * A gauge leaves early: it reads just the first value of the first series and has no legend. For
 * the rest, surround comes first, because the box it leaves decides how wide bars and labels may
 * be.
 */
function optionsFor(series: readonly Series[], settings: ChartSettings, room: Room, look: Look): EChartsCoreOption {
  if (settings.renderer === 'gauge') return { series: gaugeOf(series[0]?.[0], settings, room, look) };
  const points = series[0] ?? [];
  // A pie's legend names its slices, the other ones name whole series.
  const names = settings.renderer === 'pie' ? namesOf(points) : captionsOf(settings);
  const { box, title, legend } = surround(settings, names, room, look);
  if (settings.renderer === 'pie') return { title, legend, series: [pieOf(points, settings, room, box, look)] };
  const drawn = settings.renderer === 'lines' ? linesOf(series, settings, look) : barsOf(series, settings, widthIn(room, box), look);
  return { title, legend, ...axesOf(settings, room, box, look), series: drawn };
}

export function paint(
  canvas: HTMLElement,
  series: readonly Series[],
  settings: ChartSettings,
  pressed: (series: number, point: number) => void,
): Picture {
  const chart = init(canvas, null, { renderer: 'svg' });
  // Read once, so later changes of the page's style don't reach this picture.
  const look = lookOf(canvas);
  const isCalm = window.matchMedia('(prefers-reduced-motion: reduce)').matches;
  // Sizes are worked out in pixels, so each drawing measures the element anew and builds all
  // options again.
  const draw = (animation: boolean): void => {
    const room = { width: canvas.clientWidth, height: canvas.clientHeight };
    chart.setOption({ animation, textStyle: { fontFamily: look.font }, ...optionsFor(series, settings, room, look) });
  };
  draw(!isCalm);
  // A gauge listens to the drawing surface itself, where target is empty beside the shapes, and
  // reports its single value as 0, 0. Other charts report only presses on a series.
  if (settings.renderer === 'gauge') chart.getZr().on('click', ({ target }) => target && pressed(0, 0));
  else chart.on('click', ({ componentType, seriesIndex = 0, dataIndex }) => componentType === 'series' && pressed(seriesIndex, dataIndex));
  return {
    // The library has to take over the new size before the options are drawn for it; this happens
    // without animation, even where the first drawing had one.
    fit() {
      chart.resize();
      draw(false);
    },
    end: () => chart.dispose(),
  };
}
