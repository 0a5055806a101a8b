// Searches a work list by its flow, step, sender, condition, remark and dates. The texts stay for the next time.
import $ from 'jquery';
import { type FlowTest, flowCondition } from '../../data/conditions';
import { formatDate, readDate } from '../../data/formats/dates';
import { caption } from '../captions';
import { flow } from '../flow';
import { searchFor } from '../lists/commands';
import { buildDialog, closeButton, line, okButton, onceBuilt, part } from './builder';

const TEXTS = [
  ['FLOW_DESC', 'flow'],
  ['D_STEP_ID', 'workName'],
  ['USERNAME', 'sendFrom'],
  ['FORM_PRESENT_CT', 'flowCondition'],
  ['REMARK', 'remark'],
] as const;
const DATES = [
  ['UPDATE_WHOLE_TIME_Form', 'from'],
  ['UPDATE_WHOLE_TIME_To', 'to'],
] as const;

const typedIn = (dialog: JQuery, id: string): string => `${part(dialog, id).val() ?? ''}`;

/** A text that is no date is marked, and nothing is searched. */
function readDates(dialog: JQuery): FlowTest[] | undefined {
  let isFine = true;
  const tests = DATES.map(([id, test]): FlowTest => {
    const typed = typedIn(dialog, id).trim();
    const date = typed ? readDate(typed) : undefined;
    const isWrong = !!typed && !date;
    part(dialog, id)
      .attr('aria-invalid', isWrong ? 'true' : null)
      .closest('.form-group')
      .toggleClass('has-error', isWrong);
    isFine &&= !isWrong;
    return [test, 'UPDATE_DATE', date ? formatDate(date, 'yyyy-MM-dd') : ''];
  });
  return isFine ? tests : undefined;
}

function search(dialog: JQuery): void {
  const dates = readDates(dialog);
  if (!dates) return;
  const texts = TEXTS.map(([field]): FlowTest => ['contains', field, typedIn(dialog, `${field}_Input`)]);
  const tests = [...texts.slice(0, 3), ...dates, ...texts.slice(3)];
  searchFor(dialog.data('FlowGrid') as JQuery, encodeURI(flowCondition(tests)));
  dialog.modal('hide');
}

function build(): JQuery {
  const inputs = TEXTS.map(([field, key]) =>
    line(caption(key), $('<input type="text" class="form-control" autocomplete="off">').attr('id', `${field}_Input`)),
  );
  const dates = DATES.map(([id], i) =>
    line(`${caption('date')} ${i ? '≤' : '≥'}`, $('<input type="text" class="form-control bootstrap-datebox">').attr('id', id)),
  );
  const parts = [...inputs.slice(0, 4), $('<div class="flow-dates"></div>').append(dates), inputs[4]];
  const dialog = buildDialog({ id: 'flowQueryModal', title: caption('query'), parts, buttons: [okButton(search), closeButton()] });
  dialog.find('.bootstrap-datebox').datebox({ format: 'yyyy-mm-dd', minView: 'month', container: '#flowQueryModal' });
  return dialog;
}

function createQueryForm(grid: JQuery): void {
  onceBuilt('flowQueryModal', build).data('FlowGrid', grid);
}

function openQuery(grid: JQuery): void {
  flow.createQueryForm(grid);
  $('#flowQueryModal').modal('show');
}

export const queryMembers = { createQueryForm, openQuery };
