// The rows of a chart. Whoever calls for them gets them at once; a page that shows them goes on meanwhile.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { type FailedRequest, type RequestOptions, send } from '../../platform/requests';
import { call, optionsOf } from '../control/registry';
import { page } from '../pages/helpers';
import { toJSONString } from '../server/json';
import type { Source } from '../server/requests';
import { showFailure } from '../texts/messages';

export interface SourceOptions extends Partial<Source> {
  /** Nothing reads it in markup: `whereItems` and scripts set it. */
  whereString?: string;
}

/** Nothing without a source. */
export const hasSource = ({ remoteName, tableName }: SourceOptions): boolean => !!remoteName && !!tableName;

export function readRows(chart: HTMLElement, steps: Pick<RequestOptions<string>, 'sync' | 'success' | 'failure' | 'completion'>): void {
  const { remoteName = '', tableName = '', whereString } = optionsOf<SourceOptions>($(chart));
  send(page.getUrl(remoteName, tableName), { queryWord: toJSONString({ whereString }) }, steps);
}

/** The text is kept for page scripts; one that holds no rows is none. */
export function keepAnswer(chart: HTMLElement, answer: string): Row[] {
  if (answer) $.data(chart, 'data', answer);
  try {
    const { rows } = JSON.parse(answer) as { rows?: Row[] };
    return Array.isArray(rows) ? rows : [];
  } catch {
    return [];
  }
}

export const tellFailure = (chart: HTMLElement, request: FailedRequest): void =>
  showFailure(request, (message) => call('datagrid', chart, 'warning', message));
