// A report that the server renders, shown in a frame of the page.
import $ from 'jquery';
import { splitRemoteName, type WhereItem } from '../../data/records';
import { findText } from '../../data/texts';
import { begin, type Control, createObj, optionsOf } from '../../kit/control/registry';
import { serverAddress } from '../../platform/settings';
import { markerOf } from '../family';
import { conditionOf, isWanted, linkFor, type ReportOptions, requestOf } from './request';

const optionsFor = (viewer: Element): ReportOptions => optionsOf<ReportOptions>($(viewer as HTMLElement), 'reportviewer');

/** Of several reports asked for only the newest is shown. */
const newest = new WeakMap<Element, number>();
const MARGIN = 10;

function showFile(area: JQuery, id: string, { remoteName = '' }: ReportOptions): void {
  const { command } = splitRemoteName(remoteName);
  const src = serverAddress(`../file?q=${encodeURIComponent(id)}&n=${encodeURIComponent(command)}&t=inline`);
  const frame = $('<iframe class="report-frame"></iframe>')
    .attr({ src, title: command, frameborder: 0 })
    .css({ width: '100%', height: '100%', border: 0 });
  area.append(linkFor(id, src, command) ?? frame);
}

function render(viewer: HTMLElement): void {
  const options = optionsFor(viewer);
  const { reportName = '', fit } = options;
  const area = $(viewer).find('.report');
  const number = (newest.get(viewer) ?? 0) + 1;
  newest.set(viewer, number);
  const ifNewest =
    <T>(step: (given: T) => void) =>
    (given: T): void => {
      if (newest.get(viewer) === number) step(given);
    };
  // A query form that opens as a dialog takes no room.
  if (fit) area.height(window.innerHeight - MARGIN - ($(viewer).find(markerOf('form')).not('.modal').outerHeight() ?? 0));
  area.empty();
  $.loading(area);
  const show = ifNewest((file: string) => showFile(area, file, options));
  const answered = ifNewest((answer: string) => {
    $.loaded(area);
    if (answer.startsWith('print:')) $.showProgressInfo(area, answer, show);
    else show(answer);
  });
  const failed = ifNewest((request: { responseText: string }) => {
    $.loaded(area);
    const reason = findText(request.responseText);
    $.showError(reason === undefined ? request : { responseText: `${reason}:${reportName}` });
  });
  $.exportFile('report', reportName, requestOf(options), answered, failed);
}

function start(viewer: HTMLElement, given?: ReportOptions): void {
  const options = begin<ReportOptions>(viewer, 'reportviewer', given);
  options.queryParams = {};
  if (isWanted(viewer.id)) options.visible = true;
  const { width, height, visible, queryObj, preload } = options;
  if (width !== undefined) $(viewer).css('width', width);
  if (height !== undefined) $(viewer).find('.report').css('height', height);
  if (!visible) {
    $(viewer).hide();
    return;
  }
  const form = $(document.getElementById(queryObj ?? '') ?? []);
  if (form.length) form.form('loadRow', form.form('getDefaultValues', {}));
  if (preload) $(viewer).reportviewer('load');
}

const methods = {
  options: (set: JQuery): ReportOptions => optionsOf<ReportOptions>(set, 'reportviewer'),

  init(set: JQuery, given?: ReportOptions): void {
    for (const viewer of set.get()) start(viewer, given);
  },

  load(set: JQuery): void {
    for (const viewer of set.get()) render(viewer);
  },

  /** Takes a condition, and renders the report whatever it was given, also while the viewer is hidden. */
  setWhere(set: JQuery, where?: WhereItem[] | string | null): void {
    for (const viewer of set.get()) {
      const options = optionsFor(viewer);
      options.queryParams = conditionOf(where) ?? options.queryParams;
    }
    set.reportviewer('load');
  },
};

$.fn.reportviewer = createObj('reportviewer', { methods });
type CoreReports = typeof methods;

declare global {
  interface ReportOps extends CoreReports {}
  interface JQuery {
    reportviewer: Control<ReportOps, ReportOptions>;
  }
}
