// Which rows a chart shows.

import { type Comparison, comparisonsText } from '../../data/conditions';
import type { Row } from '../../data/records';
import { guard } from '../../kit/control/faults';
import { ask } from '../../platform/requests';
import { readMarkup } from '../control/registry';
import { pageEndpoint } from '../server/address';
import { toJSONString } from '../server/json';
import { pageFunction } from '../values/validation';
import { tellFailure } from './reading';

export interface WhereOptions {
  /** Conditions on the rows that must all hold. */
  whereItems?: readonly Comparison[] | null;
}

/** Pages may name another address than that of the server's page behind them. */
const endpoint = (): string => (globalThis as { currentUrl?: string }).currentUrl || pageEndpoint();

/** What the server's methods give, by field. */
function askValues(chart: HTMLElement, methods: Record<string, string>): Row {
  const answer = ask(endpoint(), { mode: 'default', method: toJSONString(methods) }, (request) => tellFailure(chart, request));
  return guard<Row | null>('value of chart', chart, () => JSON.parse(answer || 'null'), null) ?? {};
}

/** "client[name]" is for a function of the page, "remote[name]" for one of the server; each of these is asked for with those before it. */
export function getWhereItem(set: JQuery, given?: WhereOptions): string | undefined {
  const [chart] = set.get();
  const { whereItems } = (chart && (given ?? (readMarkup(chart) as WhereOptions))) || {};
  if (!Array.isArray(whereItems)) return undefined;
  const methods: Record<string, string> = {};
  const findValue = ({ field, value }: Comparison): unknown => {
    const [, kind, rest] = /^(client|remote)\[(.*)$/s.exec(`${value ?? ''}`) ?? [];
    if (!kind) return value ?? '';
    const name = rest.replace(']', '');
    if (kind === 'client') return guard(`value of chart: ${name}`, chart, () => pageFunction(name)?.(), undefined);
    methods[field] = name;
    return askValues(chart, methods)[field];
  };
  return comparisonsText(whereItems.map((item: Comparison) => ({ ...item, value: findValue(item) })));
}
