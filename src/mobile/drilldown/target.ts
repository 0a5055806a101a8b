// Where a link in a row leads: to another page, with the row's keys in the address.
import { presentationOf } from '../../data/conditions';
import type { Source } from '../server/requests';

export interface DrillValue {
  field: string;
  value?: unknown;
}

export interface Target extends Source {
  /** "mobileform" opens a page made for phones, "webform" another page of the server's, and "command" shows the rows in a dialog. */
  drillStyle?: 'mobileform' | 'webform' | 'command' | (string & {});
  /** The name of that page: "orders", or "../sales/order". */
  formName?: string;
  /** The fields in which the rows have the link's values, in the same order: `keyFields:[{field:'CustomerID'}]`. */
  keyFields?: { field: string }[];
}

/** Values beyond the last key are of no use. */
export function keysFor({ keyFields = [] }: Target, values: readonly DrillValue[]): string {
  const pairs = values.slice(0, keyFields.length).map(({ value }, at) => [keyFields[at].field, value] as const);
  return presentationOf(
    pairs.map(([field]) => field),
    Object.fromEntries(pairs),
  );
}

/** In a developer's preview the file has the developer's name. */
function pageName(formName: string, developer: string): string {
  const name = formName.replace(/^~(?=\/)/, '..');
  const file = name.includes('.aspx') ? name : `${name}.aspx`;
  return developer ? file.replace(/[^/]*$/, `SD_${developer}_$&`) : file;
}

/** Undefined for a target that is no page. */
export function addressFor(target: Target, keys: string, base: string, developer = ''): string | undefined {
  const { drillStyle, formName, remoteName, tableName } = target;
  if (!formName || (drillStyle !== 'webform' && drillStyle !== 'mobileform')) return undefined;
  const name = pageName(formName, developer);
  const page = drillStyle === 'webform' ? `${base}/${name}` : name.replace(/\.aspx/g, '.html');
  const [source, table, condition] = [remoteName, tableName, keys].map((text) => encodeURIComponent(text ?? ''));
  return `${page}?DRILLDOWN=true&REMOTENAME=${source}&TABLENAME=${table}&DRILLDOWN_KEYFIELD=${condition}`;
}
