// How much room the ticked columns of a report take, and how much its paper has. Turned round, that may have enough.
import $ from 'jquery';
import type { PropertyValues } from '../../data/properties/rows';
import { paperWidth, widestFor } from '../../data/report/paper';
import { ownWords } from '../../designer/support/words';
import { call } from '../../kit/desktop/control';
import type { Control } from '../definition';
import { lineWidth } from './reportPage';

/** What a report has where nothing else is said. */
const USUAL = { pageSize: 'A4', margin: 10, layout: 'portrait' };
const MILLIMETRES = 25.4 / 72;

const isOwn = (): boolean => !$('#divUserDefine').prop('hidden');
const template = (): Control[] => JSON.parse(`${$('#contentTemplate').val() || '[{}]'}`) as Control[];
const present = (): PropertyValues => ({
  ...USUAL,
  ...(isOwn() ? { layout: call('combobox', $('#comboboxLayout'), 'getValue') } : template()[0]),
});
const turned = (report: PropertyValues): string => (report.layout === 'portrait' ? 'landscape' : 'portrait');

/** Tells the width at each grid of columns. */
export function showPaper(): void {
  const report = present();
  const [paper, other] = [report, { ...report, layout: turned(report) }].map(paperWidth);
  for (const part of ['Master', 'Detail']) {
    const ticked = call('datagrid', $(`#grid${part}`), 'getRows').filter(({ checked }) => checked).length;
    const pairs = Number.parseInt(call('combobox', $(`#combo${part}`), 'getValue'), 10) || 0;
    const width = lineWidth(ticked, Math.min(pairs, ticked));
    const isOver = paper !== undefined && width > paper;
    const isTooWide = width > widestFor(report);
    const smaller = isTooWide ? 'Too wide: columns {0} mm, paper {1} mm' : 'Printed smaller: columns {0} mm, paper {1} mm';
    const words = ownWords(isOver ? smaller : 'Columns {0} mm, paper {1} mm');
    const [own, whole] = [width, paper ?? width].map((points) => `${Math.round(points * MILLIMETRES)}`);
    $(`#paper${part}`)
      .toggleClass('is-over', isTooWide)
      .text(paper === undefined ? '' : words.replace('{0}', own).replace('{1}', whole));
    // once it was pressed it stays, and turns the paper back
    const turn = $(`#turn${part}`);
    if (isOver && (other ?? 0) > paper) turn.prop('hidden', false);
  }
}

export function turnPaper(): void {
  const layout = turned(present());
  if (isOwn()) call('combobox', $('#comboboxLayout'), 'setValue', layout);
  else {
    const [report, ...others] = template();
    $('#contentTemplate').val(JSON.stringify([{ ...report, layout }, ...others]));
  }
  showPaper();
}
