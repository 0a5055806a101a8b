// Windows that define something by its kind: the first row chooses that, the others are what the kind has.
import { getPropertyValues, isSame, type PropertyRow, type PropertyValues, setPropertyValues } from '../../data/properties/rows';
import { type RuleRows, ruleRows, storedRule } from '../../data/properties/rule';
import { type StoredProperties, storedProperties } from '../../data/properties/stored';
import { call } from '../../kit/desktop/control';
import { endEditing } from '../support/editing';
import { page } from '../support/page';
import type { DesignFields } from '../support/request';
import { ownWords } from '../support/words';
import { showProperties } from './grid';
import { asked, listEditor } from './list';
import { type EditorOptions, type EditorWindow, propertyWindow, windowAround } from './window';

const TYPE = 'type';

/** What a window does when another kind is chosen in its first row. */
const choosing = new WeakMap<EditorWindow, (kind: string) => void>();

const kindList = (fields: (options: EditorOptions) => DesignFields) =>
  listEditor((options, grid) => {
    const window = windowAround(grid);
    const choose = window && choosing.get(window);
    return { ...asked(fields(options)), valueField: 'value', textField: 'value', freeText: false, ...(choose && { onChange: choose }) };
  });

export const editor = kindList(({ category }) => ({ type: 'control', mode: 'getEditor', category }));
export const valueType = kindList(({ category, controlType }) => ({ type: 'control', mode: 'getValueType', category, controlType }));

const kindRow = (type: string, options: EditorOptions, value: unknown): PropertyRow => ({
  name: TYPE,
  title: 'Type',
  group: ownWords('Editor'),
  value: value || '',
  editor: { type, options },
});

function kindGrid({ element, ask }: EditorWindow) {
  const grid = showProperties(element.addClass('property-whole'), { data: [] });
  const rows = (): PropertyRow[] => call('propertygrid', grid, 'getRows') as PropertyRow[];
  return {
    rows,
    show(all: PropertyRow[]): void {
      call('propertygrid', grid, 'loadData', all);
      if (!grid.closest('.datagrid').has(document.activeElement as Element).length) grid.closest('.datagrid-view').trigger('focus');
    },
    check: (then: () => void): void => void endEditing(grid, then),
    /** The properties of a kind that takes the place of another one: when they can't be had, the former one stays. */
    change(fields: DesignFields, done: (definitions: PropertyRow[]) => void): void {
      const index = rows().findIndex(({ name }) => name === TYPE);
      const { value } = rows()[index];
      ask<PropertyRow[]>(fields, {
        needed: true,
        done,
        failed(request) {
          call('propertygrid', grid, 'cancelEdit');
          call('propertygrid', grid, 'updateRow', { index, row: { value } });
          page.showError(request);
        },
      });
    },
  };
}

/** Each kind has its own sizes; what else is entered, another kind has too if it can. */
const SIZES = ['panelWidth', 'panelHeight'];

/** The editor that a column or a field is edited with. */
export const editorOption = propertyWindow<PropertyValues | undefined>({
  title: 'Edit Option Editor',
  width: 280,
  height: 450,
  editor: true,
  label: (value, { type }) => `${type || value?.type || ''}`,
  build(window) {
    const { category, type: fixed } = window.options;
    const { rows, show, check, change } = kindGrid(window);
    let given: PropertyValues | undefined;
    let former: PropertyValues = {};
    let record: StoredProperties = storedProperties([]);
    /** The values of the present kind before anybody changed them here, and what has been entered, whichever kind was there. */
    let begun: PropertyValues = {};
    const entered = new Map<string, unknown>();
    let present = '';
    const keyOf = (name: string): string => (SIZES.includes(name) ? `${present} ${name}` : name);
    const noteEntered = (): void => {
      for (const [name, value] of Object.entries(getPropertyValues(rows())))
        if (name !== TYPE && !isSame(value, begun[name])) entered.set(keyOf(name), value);
    };
    const showKind = (definitions: PropertyRow[], stored?: PropertyValues, kind = ''): void => {
      record = storedProperties([...(fixed ? [] : [kindRow('editor', { category }, kind)]), ...definitions], stored);
      begun = getPropertyValues(record.rows);
      present = kind || `${stored?.type ?? ''}`;
      for (const row of record.rows) {
        const value = entered.get(keyOf(row.name));
        // what was emptied elsewhere leaves the defaults of a kind
        if (value !== undefined && (stored || !isSame(value, ''))) row.value = value;
      }
      show(record.rows);
    };
    const fieldsOf = (kind: unknown): DesignFields => ({ type: 'control', mode: 'getProperty', category, controlType: kind });
    choosing.set(window, (kind) => {
      const kept = { ...getPropertyValues(rows()), panelWidth: '', panelHeight: '', type: kind };
      noteEntered();
      change(fieldsOf(kind), (definitions) => {
        if (kind === given?.type) showKind(definitions, given);
        else showKind(setPropertyValues(definitions, kept), undefined, kind);
      });
    });
    return {
      write(value) {
        given = value;
        const done = (definitions: PropertyRow[]): void => {
          showKind(definitions, value || undefined);
          former = record.values();
        };
        window.ask<PropertyRow[]>(fieldsOf(fixed || value?.type), { needed: true, done });
      },
      /** Where there was none, only what the author enters makes one. */
      read() {
        const values = record.values();
        return given || !isSame(values, former) ? values : given;
      },
      check,
    };
  },
});

/** The rule that a value has to pass. */
export const valueOption = propertyWindow({
  title: 'Option Editor',
  width: 280,
  height: 450,
  editor: true,
  build(window) {
    const { category, controlType } = window.options;
    const { show, check, change } = kindGrid(window);
    let rule: RuleRows = ruleRows('', []);
    const showRule = (name: string, definitions: PropertyRow[], stored?: string): void => {
      rule = ruleRows(name, definitions, stored);
      show([kindRow('valueType', { category, controlType }, name), ...rule.rows]);
    };
    const fields = { type: 'control', mode: 'getProperty', category, controlType };
    choosing.set(window, (name) => {
      if (name) change({ ...fields, category: 'controls', propertyType: name }, (definitions) => showRule(name, definitions));
      else showRule(name, []);
    });
    return {
      write(value) {
        const stored = `${value ?? ''}`;
        const { name } = storedRule(stored);
        const done = (definitions: PropertyRow[]): void => showRule(name, definitions, stored);
        if (name) window.ask<PropertyRow[]>({ ...fields, propertyType: name }, { needed: true, done });
        else done([]);
      },
      read: () => rule.text(),
      check,
    };
  },
});
