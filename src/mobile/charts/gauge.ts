// The dashboard gauge: one number, which the page brings.
import $ from 'jquery';
import type { GaugeSettings } from '../../kit/chartSettings';
import { guard } from '../../kit/control/faults';
import { call, createControl, keepOptions, optionsOf, readMarkup } from '../control/registry';
import { bindClick, type DrawnOptions, defaultsOf, draw, resize } from './drawing';

export interface GaugeOptions extends DrawnOptions, Omit<GaugeSettings, 'renderer'> {
  /** The number that the needle shows. */
  value?: number;
  /** The id of the element into which the gauge moves. */
  renderObjectID?: string;
  /** Before the gauge is drawn. May change the options, such as `options.value`. */
  onBeforeLoad?: ((this: HTMLElement, options: GaugeOptions) => unknown) | null;
}

/**
 * There is no `value` here, so a gauge shows its scale without a needle until the page brings one.
 */
const defaults = {
  ticks: [0, 20, 40, 60, 80, 100, 120],
  intervals: [40, 80, 120],
  intervalColors: ['#66cc66', '#E7E658', '#cc6666'],
  labelPosition: 'bottom',
  labelHeightAdjust: 0,
  labelColor: 'black',
};

const NAME = 'plotDashBoard';

const control = createControl(NAME, {
  marker: `tarn-${NAME}`,
  defaults,
  methods: {
    initialize(set) {
      for (const gauge of set.get()) {
        const { renderObjectID } = keepOptions<GaugeOptions>($(gauge), defaultsOf(NAME), readMarkup(gauge));
        // The move comes before the load, so that the gauge is drawn in its final place. An
        // unknown id leaves it where it is.
        if (renderObjectID) document.getElementById(renderObjectID)?.append(gauge);
        call(NAME, gauge, 'load');
      }
    },
    options: (set) => optionsOf(set),
    /** Draws it anew. */
    load(set) {
      for (const gauge of set.get()) {
        const options = optionsOf<GaugeOptions>($(gauge));
        // The handler gets the kept options themselves, so the press handler and the value are
        // read only afterwards.
        guard('onBeforeLoad of gauge', gauge, () => options.onBeforeLoad?.call(gauge, options), undefined);
        bindClick(gauge);
        // One series with one point. Even without a value the outer list has length 1, so `redraw`
        // does not take the gauge for empty.
        draw(gauge, [[options.value]], call(NAME, gauge, 'getplotOptions'));
      }
    },
    /** @internal */
    getplotOptions(set) {
      if (!set.length) return [];
      // Settings are picked by name, which keeps `value`, `width` and the handlers out of what the
      // kit receives.
      const { ticks, intervals, intervalColors, labelPosition, labelHeightAdjust, ...more } = optionsOf<GaugeOptions>(set);
      const { label, labelColor, background, ringColor, tickColor, ringWidth } = more;
      const range = { ticks, intervals, intervalColors };
      const words = { label, labelColor, labelPosition, labelHeightAdjust };
      return { renderer: 'gauge', ...range, ...words, background, ringColor, tickColor, ringWidth } satisfies GaugeSettings;
    },
    /** @internal */
    resize,
    /** @internal */
    getData: () => [],
    // The number stays in the options, so later loads draw it again, unless `onBeforeLoad`
    // replaces it.
    setValue(set, value: number) {
      for (const gauge of set.get()) optionsOf<GaugeOptions>($(gauge)).value = value;
      call(NAME, set, 'load');
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    plotDashBoard: typeof control;
  }
}
