// The wizard for reports.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import type { Row } from '../../data/records';
import type { StoredReport } from '../../data/report/types';
import { call } from '../../kit/desktop/control';
import { fieldsOf } from '../../kit/desktop/fields/form';
import type { GridColumn } from '../../kit/desktop/grid';
import { type Control, getItem, type Part } from '../definition';
import { detailName, masterName, onTemplateComboSelect, templateScript } from './choices';
import { beginPages } from './client';
import { keepEdits } from './columnForm';
import { wizardKinds } from './kinds';
import { showPaper } from './paper';
import { leavePlace } from './reads';
import { addLabels, alignLabels, fillTable, newReport, placeDetail, type ReportColumn, reportColumn } from './reportPage';
import { enableDetail, hasDetail } from './steps';

/**
 * Stands in #REPORTFROM while a template is the base; with another value the report is laid out by
 * hand.
 */
const TEMPLATE = 'template';

const chosen = (id: string): string => call('combobox', $(id), 'getValue');

/** The report of who lays it out without a template. */
export const createReport = (detail: string): Control[] => [newReport(chosen('#comboboxLayout'), !!detail) as Control];

/** Fills one table from its grid of columns, and answers how wide it gets. */
export function createReportControl(controls: Control[], part: Part, remoteName: string): number {
  // The edits of the grid are kept before its rows are read. A combo that holds no number counts
  // as 0 pairs, which puts the columns below their captions.
  const grid = $(`#grid${part}`);
  keepEdits(grid);
  const columns = call('datagrid', grid, 'getRows') as unknown as ReportColumn[];
  return fillTable(controls, part, { remoteName, columns, pairs: Number.parseInt(chosen(`#combo${part}`), 10) || 0 });
}

/** The labels above and below the tables. */
export function createReportItem([report]: Control[], width: number, choice: string): void {
  // The names of the ticked boxes are what addLabels looks up, and one it doesn't know adds
  // nothing. A template brings its own labels, so those are only moved.
  const ticked = $('#divUserDefine input:checked').get() as HTMLInputElement[];
  if (choice === TEMPLATE) alignLabels(report as StoredReport, width);
  else
    addLabels(
      report as StoredReport,
      ticked.map(({ name }) => name),
      width,
    );
}

/**
 * The order matters: both tables are filled first, because placeDetail counts the lines of the
 * master and the labels need the wider table. A master of 300 and a detail of 250 give labels for
 * 300.
 */
function create(): Control[] {
  const choice = `${$('#REPORTFROM').val()}`;
  const detail = hasDetail() ? detailName() : '';
  // The template is parsed anew each time, so filling it leaves the kept text alone and a second
  // press on Done starts from the same state.
  const controls = choice === TEMPLATE ? (JSON.parse(`${$('#contentTemplate').val()}`) as Control[]) : createReport(detail);
  const nameIn = (id: string): string => call('textbox', $(id), 'getValue').trim();
  controls[0].name = nameIn('#inputName') || nameIn('#inputclient');
  const width = createReportControl(controls, 'Master', masterName());
  const detailWidth = detail ? createReportControl(controls, 'Detail', detail) : 0;
  placeDetail(controls);
  createReportItem(controls, Math.max(width, detailWidth), choice);
  return controls;
}

// Importing this module is what registers the kind. On Done, save asks for the script first and
// for the controls after that.
wizardKinds.report = {
  row: (record) => ({ ...reportColumn(record) }),
  fitTemplate(controls) {
    enableDetail(!!getItem(controls, 'Detail'));
    queueMicrotask(showPaper); // the template is not kept before that
  },
  ticked: showPaper,
  create,
  // Without a template there is no script, and save then leaves that member out of the definition.
  script: () => ($('#REPORTFROM').val() === TEMPLATE ? templateScript() : undefined),
};

export const onMasterDetailComboSelect = ({ value }: Row): void => enableDetail(value === 'detail');

export function onReportFromSelect(choice: string): void {
  const isTemplate = choice === TEMPLATE;
  const [own, templates] = [$('#divUserDefine'), $('#comboboxTemplate')];
  own.prop('hidden', isTemplate).find('[type=checkbox]').prop('disabled', isTemplate);
  for (const { type, element } of fieldsOf(own)) call(type as 'textbox', $(element), isTemplate ? 'disable' : 'enable');
  call('combobox', templates, isTemplate ? 'enable' : 'disable');
  call('combobox', templates, isTemplate ? 'enableValidation' : 'disableValidation');
  $('#REPORTFROM').val(choice);
  // Has to follow the switch above, since showPaper tells from the hidden state of #divUserDefine
  // where the layout comes from.
  showPaper();
  const id = chosen('#comboboxTemplate');
  // Leaving the place makes a template that is still being read count for nothing, so it can't
  // fill the wizard later and Done doesn't wait for it. Going back to a template selects the one
  // in the combo again; without one there are no details.
  if (!isTemplate) {
    leavePlace('template');
    onMasterDetailComboSelect({ value: chosen('#comboboxMasterDetail') });
  } else if (id) onTemplateComboSelect({ id });
  else enableDetail(false);
}

/** A sign for what is set. */
export function formatGroup(this: GridColumn, isSet: unknown): string {
  return isSet ? `<span class="icon-ok" role="img" aria-label="${escapeText(this.title)}"></span>` : '';
}

export function loadReportWizard(): void {
  beginPages('report');
  onReportFromSelect(TEMPLATE);
}
