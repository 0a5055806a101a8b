// A chart that reads its rows: from its markup to the drawing. Each kind says what it makes of the rows.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { Reads } from '../../data/rowset/reads';
import type { ChartSettings } from '../../kit/chartSettings';
import { prepareCharts } from '../../kit/charts';
import { guard } from '../../kit/control/faults';
import type { FailedRequest } from '../../platform/requests';
import { kit } from '../control/kit';
import { call, createControl, keepOptions, optionsOf, readMarkup } from '../control/registry';
import { getWhereItem, type WhereOptions } from './conditions';
import { bindClick, type DrawnOptions, defaultsOf, draw, type RowChart, resize } from './drawing';
import { hasSource, keepAnswer, readRows, type SourceOptions, tellFailure } from './reading';

export interface ChartOptions extends SourceOptions, WhereOptions, DrawnOptions {
  /** The chart begins without rows, until a script sets a condition. */
  alwaysClose?: boolean;
  /** The id of the element into which the chart moves. */
  renderObjectID?: string;
  /** Before rows are read. */
  onBeforeLoad?: ((this: HTMLElement) => unknown) | null;
  /** The heading. */
  title?: string;
  /** `false` leaves out what names the colours. */
  legendShow?: boolean;
  /** Where that stands, as a compass point such as "ne" or "e"; below the drawing without it. */
  legendLocation?: string;
  /** "inside" puts it over the drawing, where that is wide enough, and not beside it. */
  legendPlacement?: string;
  /** The field that names each point. */
  keyField?: string;
}

export const titled = ({ title, legendShow, legendLocation, legendPlacement }: ChartOptions) => ({
  title,
  ...(legendShow === true ? { legend: { location: legendLocation, placement: legendPlacement } } : {}),
});

/** What a chart draws, and what else its settings need of the rows. */
interface Points {
  data: readonly unknown[];
}

interface Kind<O extends ChartOptions, P extends Points> {
  defaults: Partial<O>;
  points(rows: readonly Row[], options: NoInfer<O>): P;
  settings(options: NoInfer<O>, points: Partial<P>): ChartSettings;
}

const reads = new WeakMap<Element, Reads>();

/** Of several reads only the newest one's answer is shown. */
function readsOf(chart: HTMLElement): Reads {
  const known = reads.get(chart);
  if (known) return known;
  const source = {
    get remoteName() {
      return optionsOf<SourceOptions>($(chart)).remoteName;
    },
  };
  const made = new Reads(source);
  reads.set(chart, made);
  return made;
}

/** A chart that moves gets a part of the page for itself. */
function moveInto(chart: HTMLElement, id?: string): void {
  const place = id ? document.getElementById(id) : null;
  if (!place || place.contains(chart)) return;
  const [content] = $('<div data-role="content" data-theme="b"></div>').append(chart).appendTo(place);
  kit().enhance(content);
}

export function createChart<O extends ChartOptions, P extends Points>(name: RowChart, { defaults, points, settings }: Kind<O, P>) {
  const prepare = (chart: HTMLElement, answer: string): P => points(keepAnswer(chart, answer), optionsOf<O>($(chart)));
  const none = (): P => points([], {} as O);

  function show(chart: HTMLElement, prepared: P): void {
    draw(chart, prepared.data, call(name, chart, 'getplotOptions', prepared));
  }

  function read(chart: HTMLElement): void {
    if (!hasSource(optionsOf($(chart)))) return;
    prepareCharts();
    chart.setAttribute('aria-busy', 'true');
    const steps = {
      success: (answer: string) => show(chart, prepare(chart, answer)),
      failure: (request: FailedRequest) => {
        show(chart, none());
        tellFailure(chart, request);
      },
      completion: () => chart.removeAttribute('aria-busy'),
    };
    readsOf(chart).ask<string>(steps, (success, failure, completion) => readRows(chart, { success, failure, completion }));
  }

  return createControl(name, {
    marker: `tarn-${name}`,
    defaults,
    methods: {
      initialize(set) {
        for (const chart of set.get()) {
          const markup = readMarkup(chart) as O;
          const whereString = call(name, chart, 'getWhereItem', markup) as string | undefined;
          const options = keepOptions<O>($(chart), defaultsOf(name), markup, { whereString } as Partial<O>);
          if (options.alwaysClose === true) options.whereString = '1=0';
          moveInto(chart, options.renderObjectID);
          call(name, chart, 'load');
        }
      },
      options: (set) => optionsOf(set),
      /** Reads the rows and draws them anew. */
      load(set) {
        for (const chart of set.get()) {
          const options = optionsOf<O>($(chart));
          if (!hasSource(options)) continue;
          guard('onBeforeLoad of chart', chart, () => options.onBeforeLoad?.call(chart), undefined);
          bindClick(chart);
          read(chart);
        }
      },
      /**
       * For callers that must have the points when the call returns.
       * @internal
       */
      loadData(set): P {
        let prepared = none();
        const [chart] = set.get();
        if (!chart || !hasSource(optionsOf(set))) return prepared;
        const success = (answer: string): void => {
          prepared = prepare(chart, answer);
        };
        readRows(chart, { sync: true, success, failure: (request) => tellFailure(chart, request) });
        return prepared;
      },
      /** @internal */
      getplotOptions: (set, prepared: object = {}) => (set.length ? settings(optionsOf<O>(set), prepared as Partial<P>) : []),
      /**
       * Draws it anew, with `true` at half its width.
       * @internal
       */
      resize,
      /** The server's last answer, as text. */
      getData: (set) => set.data('data') ?? [],
      /** @internal */
      getWhereItem,
      /** Reads the rows that meet this condition, which is SQL text, and draws them. */
      setWhere(set, whereString?: string) {
        for (const chart of set.get()) {
          optionsOf<O>($(chart)).whereString = whereString;
          read(chart);
        }
      },
    },
  });
}
