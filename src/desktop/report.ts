// A report that the server renders, shown in the page.
import $ from 'jquery';
import { conditionOf, isWanted, linkFor, type ReportOptions, requestOf } from '../core/reportviewer/request';
import { splitRemoteName, type WhereItem } from '../data/records';
import { optionsOf, parseOptions } from '../kit/control/registry';
import { makeFrame } from '../kit/desktop/content';
import { call, controlNamed, optionsOf as stateOf } from '../kit/desktop/control';
import { install } from './fields/group';
import { fileAddress, produceReport } from './printing';

const optionsFor = (viewer: Element): ReportOptions => optionsOf<ReportOptions>($(viewer as HTMLElement), 'reportviewer');

/** Of several reports asked for only the newest is shown. */
const newest = new WeakMap<Element, object>();

/**
 * The request object doubles as a ticket: it is noted as the viewer's newest before the server is
 * asked, and the callback compares it by identity.
 */
function render(viewer: HTMLElement): void {
  const options = optionsFor(viewer);
  const { reportName = '', remoteName } = options;
  const request = requestOf(options);
  newest.set(viewer, request);
  produceReport(reportName, request, (file) => {
    // If a second load starts before the first file is there, the first file is dropped on
    // arrival. Nothing is emptied before this point, so a failed request leaves the former report
    // standing.
    if (newest.get(viewer) !== request) return;
    // In a viewer with a layout only the centre panel is refilled; otherwise its whole content is
    // replaced.
    const place = stateOf(viewer, 'layout') ? call('layout', viewer, 'panel', 'center') : $(viewer);
    const address = fileAddress(file, remoteName, true);
    const { command } = splitRemoteName(remoteName ?? '');
    place.empty().append(linkFor(file, address, command) ?? makeFrame(address, command));
  });
}

function start(viewer: HTMLElement, given?: ReportOptions): void {
  // Given options replace those in the markup and are not merged with them. `queryParams` comes
  // last, so every start begins without a condition, even if one was given.
  const options: ReportOptions = { ...(given ?? parseOptions(viewer)), queryParams: {} };
  $(viewer).data('reportviewer', { options });
  if (isWanted(viewer.id)) options.visible = true;
  viewer.hidden = !options.visible;
  // A hidden viewer keeps its options but neither fills its query form nor preloads.
  if (!options.visible) return;
  const form = $(document.getElementById(options.queryObj ?? '') ?? []);
  const forms = controlNamed('form');
  if (form.length) forms?.call(form, 'load', forms.call(form, 'getDefaultValues'));
  if (options.preload) render(viewer);
}

const methods = {
  options: (set: JQuery): ReportOptions => optionsOf<ReportOptions>(set, 'reportviewer'),
  parseOptions: (set: JQuery): ReportOptions => parseOptions(set),
  init: (set: JQuery, given?: ReportOptions): void => set.get().forEach((viewer) => void start(viewer, given)),
  // `render` takes the viewer alone, so `forEach` may call it directly; `init` wraps `start`,
  // whose second parameter would otherwise receive the index.
  load: (set: JQuery): void => set.get().forEach(render),
  /** Takes a condition, and renders the report whatever it was given. */
  setWhere(set: JQuery, where?: WhereItem[] | string | null): void {
    for (const viewer of set.get()) {
      const options = optionsFor(viewer);
      // Where `conditionOf` gives null or undefined, the former condition stays in force.
      options.queryParams = conditionOf(where) ?? options.queryParams;
    }
    controlNamed('reportviewer')?.call(set, 'load');
  },
};

install('reportviewer', methods);

declare module '../kit/desktop/control' {
  interface Controls {
    reportviewer: typeof methods;
  }
}
