// What the console, its editors and the pages of its dialogs call on `$`. A later script may put others in their place, so these are always
// called from here, by name.
import $ from 'jquery';
import type { getPropertyValues, setPropertyValues } from '../../data/properties/rows';
import type { FailedRequest } from '../../platform/requests';

export interface Page {
  /** Every failed request ends here. */
  showError(request: FailedRequest): void;
  /** A copy that shares nothing with the value but its functions. */
  cloneObj<T>(value: T): T;
  /** Covers an element until `loaded`, however often this is called. */
  loading(container: JQuery | Element): void;
  loaded(container: JQuery | Element): void;
  /** The values of a control from the rows of its properties, and fresh rows that have such values. */
  getPropertyValues: typeof getPropertyValues;
  setPropertyValues: typeof setPropertyValues;
}

export const page = $ as unknown as Page;
