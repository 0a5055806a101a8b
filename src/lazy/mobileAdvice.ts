// What pages made for phones alone may say in their markup.
import $ from 'jquery';
import { meant } from '../data/meant';
import type { Options } from '../data/options';
import type { Row } from '../data/records';
import { cut } from '../mobile/control/options';
import { call, controlNamed, optionsOf, readMarkup } from '../mobile/control/registry';
import { pageAround } from '../mobile/control/surroundings';
import { isOnlyHere } from '../mobile/offline/keeping';
import { isFormat } from '../mobile/values/formatter';
import type { ValueRule } from '../mobile/values/named';
import sentences from '../reference/phone.json';
import { checkCalls } from './advice/calls';
import { checkMarkup, checkOptions, lacks, mayName, written } from './advice/markup';
import { scriptsSay } from './advice/missing';
import { checkRows } from './advice/rows';
import { idOf, pageHas, tell, whatExists } from './advice/tell';
import { knownOf, ofControls, together, type Vocabulary } from './advice/vocabulary';

const field = knownOf(sentences, 'form field');
const queryField = knownOf(sentences, 'query field');
const FORMATS = sentences['column format'];
/**
 * The keys are the names of the options, so `checkRule` uses one name for the lookup and for its
 * messages.
 */
const RULES = { defaultValue: sentences['default rule'], validate: sentences['check rule'] };

/** Elements are named by selectors: a page by its own, for what stands on it. */
function find(selector: string): Element | null {
  // `querySelector` throws on a text that is no selector, such as a lone `#`. For the checks that
  // is the same as finding nothing.
  try {
    return document.querySelector(selector);
  } catch {
    return null;
  }
}

const MEMBERS = ['required', 'type', 'value', 'message'];

/** Page scripts may have added rules of their own. */
function checkRule(where: string, option: keyof typeof RULES, rule: ValueRule = {}): void {
  // A rule given as a text has neither member, so it gets the message below and leaves at the test
  // for `type`.
  const { type, value = [] } = rule;
  if (typeof rule !== 'object') tell(where, `${option} is "${rule}", and must be a rule. ${field.options[option]}`);
  // The quotes are turned because the options stand in an attribute with double quotes: `'a'` is
  // shown as `value:['a']`.
  if (!Array.isArray(value)) tell(where, `the value of its ${option} is a list: value:[${JSON.stringify(value).replace(/"/g, "'")}]`);
  for (const name of Object.keys(rule)) {
    // Only near misses are told: `requird` is close to `required`, while a name that resembles no
    // member passes in silence.
    const near = !MEMBERS.includes(name) && meant(name, MEMBERS);
    if (near) tell(where, `${option} has "${name}", which nothing reads; did you mean "${near}"?`);
  }
  if (!type) return;
  // The described rules and the methods registered on the page count alike. They are collected
  // anew for each rule, so one added by a script before the check is known.
  const rules = [...new Set([...Object.keys(RULES[option]), ...Object.keys(controlNamed(option)?.methods ?? {})])];
  if (!rules.includes(type))
    tell(where, `${option} names the rule "${type}", which this page lacks${whatExists(type, rules, RULES[option])}`);
  if (type === 'client' && Array.isArray(value) && !pageHas(value[0]))
    tell(where, `${option} calls "${value[0]}", which is no global function of this page`);
}

/**
 * The text of the attribute is the only mark of a drilldown, so one without `drillStyle` is
 * neither checked nor offered as a target.
 */
const DRILLDOWNS = '[tarnic-options*="drillStyle"]';

/** What a link in a row leads to. */
function checkTarget(where: string, target = ''): void {
  const known = [...document.querySelectorAll(DRILLDOWNS)].map(({ id }) => id);
  if (!known.includes(target))
    tell(where, `it leads to the drilldown "${target}", and this page has none of that id${whatExists(target, known)}`);
}

function checkFormat(where: string, { format }: Options): void {
  if (typeof format !== 'string' || !format) return;
  if (!isFormat(format)) tell(where, `there is no format "${format}"${whatExists(format, Object.keys(FORMATS), FORMATS)}`);
  // `W-line-City` gives `line`, and so does `drilldown,drillobjectid:line`: the id ends at the
  // next hyphen or comma. Other formats match nothing and lead nowhere.
  const [, target] = /^(?:w-|drilldown,.*?drillobjectid:)([^-,]+)/i.exec(format) ?? [];
  if (target) checkTarget(where, target);
}

/** The server takes the rows' table from the one and their module from the other. */
function checkSources(): void {
  for (const element of document.querySelectorAll('[tarnic-options*="remoteName"]')) {
    const { remoteName, tableName = '' } = written(words, element);
    // `s.Region` gives the table `Region`. A missing `remoteName` becomes the text `undefined`,
    // which has no dot, so the element is passed over.
    const [, table] = `${remoteName}`.split('.');
    // An empty `tableName` may only mean that the text could not be read. `lacks` settles that, so
    // a broken text is not also told that its table is wrong.
    if (table && table !== tableName && (tableName || lacks(words, element, 'tableName')))
      tell(idOf(element), `remoteName is "${remoteName}", so tableName must be "${table}", and is "${tableName}"`);
  }
}

/**
 * Written with the `#`, as `editPage` has it, so the two can be compared directly. Outside a page
 * it is `#undefined`, so the form check asks `pageAround` before it complains.
 */
const ofPage = (element: Element): string => `#${pageAround(element)?.id}`;

/** Grids and forms on pages of their own, which name each other's. */
function checkTies(): void {
  const grids = [...document.querySelectorAll('.tarn-datagrid')].map((grid) => ({ grid, options: written(words, grid) }));
  // A page is opened by the first grid that names it as `editPage` or `detailObjectID`;
  // `parentObjectID` points the other way and does not count.
  const openerOf = (page: string) => grids.find(({ options }) => [options.editPage, options.detailObjectID].includes(page));
  for (const { grid } of grids) {
    const master = openerOf(ofPage(grid));
    // A grid may name the page it stands on, and must not be taken for its own master.
    if (master && master.grid !== grid && lacks(words, grid, 'parentObjectID'))
      tell(
        `datagrid ${idOf(grid)}`,
        `it stands on the page of a record, and shows its details only with parentObjectID:'${ofPage(master.grid)}'. ${words.controls.datagrid.options.parentObjectID}`,
      );
  }
  for (const form of document.querySelectorAll('.tarn-form')) {
    const page = ofPage(form);
    const where = `form ${idOf(form)}`;
    if (lacks(words, form, 'remoteName')) tell(where, `without a remoteName nothing is saved. ${words.controls.form.options.remoteName}`);
    // A grid whose options cannot be read has no `editPage` to compare, so its raw text is
    // searched for the page, with blanks allowed after the colon.
    const isNamed = openerOf(page) || grids.some(({ grid }) => mayName(words, grid, page, '(editPage|detailObjectID):\\s*'));
    // A plain link or a script that mentions the page's id is enough to count as an opener. The id
    // goes to `scriptsSay` without its `#`.
    if (pageAround(form) && !isNamed && !document.querySelector(`a[href="${page}"]`) && !scriptsSay(page.slice(1)))
      tell(where, `nothing opens it. A grid that does names its page: editPage:'${page}'`);
    for (const label of form.querySelectorAll('label')) {
      const { control } = label;
      const { field: name, queryField: sought } = control ? written(words, control) : {};
      // `ield:` matches both `field:` and `queryField:`. `closest` starts at the control and
      // climbs, so a radio button inside a fieldset that names the field is not told. A label may
      // also point outside the form; such a control is left alone.
      if (control && !name && !sought && form.contains(control) && !control.closest('[tarnic-options*="ield:"]'))
        tell(where, `the field "${control.id}" names none of the record's: tarnic-options="field:'${control.id}'"`);
    }
  }
}

/** They have no class. */
function checkDrilldowns(): void {
  for (const element of document.querySelectorAll(DRILLDOWNS)) {
    const options = written(words, element);
    const where = `drilldown #${element.id}`;
    checkOptions(words, element, where, words.controls.drilldown, options);
    // Only columns with a `drillObjectID` are links; the others need no target.
    for (const { field, drillObjectID } of (options.displayFields ?? []) as Options[])
      if (drillObjectID) checkTarget(`${where} column "${field}"`, `${drillObjectID}`);
  }
}

/** What a control opens stands on the page, and is found by its id. */
function checkPopup(where: string, id: string): void {
  const popups = [...document.querySelectorAll('[data-role="popup"]')].map((popup) => popup.id);
  // Any element with the id will do, but only real pop-ups are offered as suggestions.
  if (!document.getElementById(id)) tell(where, `it opens the pop-up "${id}", and this page has none of that id${whatExists(id, popups)}`);
}

const ofField = ({ id }: Element, where: string): void => checkPopup(where, `${id}_popup`);

/**
 * The shared checks take their selectors, names and lookups from here. Its functions refer to
 * `words` itself, which works because they run only after it is assigned.
 */
const words: Vocabulary = {
  marker: 'tarn-',
  attribute: 'tarnic-options',
  read: readMarkup,
  // An option in the part that was cut off is there, though it has no value. For `tableName:'A,`
  // without a closing quote this finds `tableName:`, so it is not called missing.
  leavesOut: (element, option) => cut(element.getAttribute(words.attribute) ?? '').rest.includes(`${option}:`),
  controls: ofControls(sentences),
  any: together(field, queryField),
  parts: {
    datagrid: {
      find: 'th[tarnic-options]',
      called: 'column',
      known: knownOf(sentences, 'datagrid column'),
    },
    form: {
      find: ':is(input, select, textarea, fieldset)[tarnic-options*="field:"]:not([tarnic-options*="queryField"])',
      called: 'field',
      known: field,
    },
    query: {
      find: ':is(input, select, textarea, fieldset)[tarnic-options*="queryField"]',
      called: 'field',
      known: queryField,
    },
  },
  links: {
    editPage: 'form',
    detailObjectID: 'datagrid',
    parentObjectID: 'datagrid',
    queryObjectID: 'query',
    toolItemObjectID: '',
  },
  find,
  // `editPage` names a page while the form stands inside it, so the element itself or one within
  // it may carry the class.
  fits: (found, sought) => found.matches(sought) || !!found.querySelector(sought),
  // Suggests the id of the page or dialog around an element, since that is what a link names: for
  // the form in `customer` it is `#customer`. Without one, the element's own id serves.
  nameOf: (element) => `#${element.closest('[data-role=page], [data-role=dialog]')?.id ?? element.id}`,
  /** Charts look it up by its name. */
  named: ['onClick'],
  needs: ['valueMember', 'displayMember'],
  fields: /Member$|^keyField$|^valueField$/,
  checks: {
    datagrid(grid, where) {
      for (const part of grid.querySelectorAll(words.parts.datagrid.find)) {
        const options = written(words, part);
        checkFormat(`${where} column "${options.field}"`, options);
      }
    },
    // This pop-up is named after the page and not after the list, and is needed only with
    // `allowPopMenu`.
    datalist(grid, where, { allowPopMenu }) {
      if (allowPopMenu) checkPopup(where, `${pageAround(grid)?.id}_listpopup`);
    },
    refval: ofField,
    contacts: ofField,
    place: ofField,
    form(form) {
      for (const part of form.querySelectorAll(words.parts.form.find)) {
        const options = written(words, part);
        const where = `form ${idOf(form)} field "${options.field}"`;
        // A field without the option passes undefined, which `checkRule` treats as an empty rule
        // and says nothing about.
        checkRule(where, 'defaultValue', options.defaultValue as ValueRule);
        checkRule(where, 'validate', options.validate as ValueRule);
      }
    },
  },
};

/**
 * Holds the sources whose rows were looked at, by `remoteName`, so two grids of one source are
 * checked once.
 */
const seen = new Set<string>();

/** The first rows of a source tell what all of them hold, but for those that wait on the device. */
function look(set: JQuery, shown: readonly Row[] = []): void {
  const { remoteName } = optionsOf<{ remoteName?: string }>(set);
  const rows = shown.filter((row) => !isOnlyHere(row));
  // When only waiting rows are shown, the source is not marked, and the next load gets its chance.
  if (!remoteName || !rows.length || seen.has(remoteName)) return;
  seen.add(remoteName);
  checkRows(words, remoteName, rows);
}

/** Rows that stand already, and those that come. */
function watchRows(): void {
  for (const grid of $('.tarn-datagrid').get()) look($(grid), call('datagrid', grid, 'getData'));
  for (const name of ['datagrid', 'selects', 'radiobuttons', 'checkboxes', 'refval'] as const) {
    const { methods } = controlNamed(name) ?? {};
    const load = methods?.loadData;
    if (!methods || !load) continue;
    // Replaces the method in the registered control itself, so later calls through the registry
    // pass here. The rows are looked at first; arguments and result go through unchanged. A second
    // `watchRows` would wrap the wrapper.
    methods.loadData = (set, rows, ...more) => {
      look(set, rows);
      return load(set, rows, ...more);
    };
  }
}

/** Pages that are fetched into the document come later. Whoever makes a page goes on with its controls. */
export function advise(): void {
  const check = (): void => {
    checkMarkup(words);
    checkTies();
    checkDrilldowns();
    checkSources();
  };
  // Pages that stand in the document already will not trigger `pagecreated` for this listener, so
  // they are checked at once.
  check();
  checkCalls((name) => Object.keys(controlNamed(name as 'datagrid')?.methods ?? {}));
  watchRows();
  // A microtask runs only when the code that triggered the event has finished, so controls it sets
  // up right afterwards are seen as well.
  $(document).on('pagecreated', () => queueMicrotask(check));
}
