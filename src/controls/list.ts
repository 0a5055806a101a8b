// Reads the entries of a field's list, for every control that offers a choice.
import $ from 'jquery';
import { type ListOptions, listParams, readSystemParameters } from '../data/fields/list';
import type { LoadParams, Row } from '../data/records';
import { contextOf, guard } from '../kit/control/registry';
import { fieldNameOf } from './surroundings';

const reads = new WeakMap<Element, number>();

/** Gives the rows of the list to `show`; of several reads under way only the newest one's, or its failure to `failed`. Without a source nothing is shown. */
export function readList(
  element: HTMLElement,
  options: ListOptions & { onBeforeLoad?: (this: HTMLElement, params: LoadParams) => void },
  show: (rows: Row[]) => void,
  failed: () => void,
): void {
  const read = (reads.get(element) ?? 0) + 1;
  reads.set(element, read);
  const field = options.fromSysParameters && fieldNameOf(element);
  if (field) readSystemParameters(options, field);
  if (options.remoteName) {
    const params = listParams(options);
    guard('onBeforeLoad', element, () => options.onBeforeLoad?.call(contextOf(element), params), undefined);
    $.loadData<Row[]>(
      options.remoteName,
      params,
      (rows) => {
        if (reads.get(element) === read) show(rows);
      },
      (request) => {
        if (reads.get(element) === read) failed();
        $.showError(request);
      },
    );
  } else if (options.items?.length) {
    Object.assign(options, { valueField: 'value', textField: 'text' });
    show(options.items);
  }
}
