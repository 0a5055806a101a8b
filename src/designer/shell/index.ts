// What all designers are: tabs with the page and its script, a toolbox, and the properties of what is selected. Each brings its own middle.
import $ from 'jquery';
import { getPropertyValues, type PropertyRow } from '../../data/properties/rows';
import { freeId } from '../../data/report/controls';
import type { Operations } from '../../kit/control/plugin';
import { call, start } from '../../kit/desktop/control';
import { region } from '../support/region';
import { caption } from '../support/words';
import '../../kit/desktop/layout';
import '../../kit/desktop/tabs';
import '../properties/table';
import { defineEditor, editorOptions, tellConsole } from '../support/control';
import { run } from '../support/designers';
import { endEditing } from '../support/editing';
import { Versions } from '../support/versions';
import { load, save } from './document';
import { idOf, listControls, showChoice, showPanel, showRows } from './panel';
import { tellIDs } from './references';
import { showScript } from './script';
import { designerOf, keep } from './state';
import { showToolbox } from './toolbox';
import type { DesignerOptions, DesignerProfile, ToolNode } from './types';

/** Below this width there is no room for everything side by side. */
const NARROW = 600;

const title = (key: string): string => `title:'${caption(key)}'`;

function createLayout(set: JQuery, name: 'designer' | 'report', profile: DesignerProfile): void {
  const isNarrow = (set.width() ?? 0) < NARROW;
  const [toolbox, properties, middle] = [
    region(`region:'west',width:180,split:true,collapsible:true,collapsed:${isNarrow},${title('toolbox')}`),
    region(`region:'east',width:290,split:true,below:${NARROW}`),
    region("region:'center',border:false"),
  ];
  const tree = $('<ul></ul>').attr('aria-label', caption('toolbox')).appendTo(toolbox);
  const layout = $('<div></div>').append(toolbox, middle, properties);
  const [design, code] = ['design', 'script'].map((key) => region(title(key)));
  design.append(layout);
  set.append(design, code);
  const changed = (): void => void run(set, 'change');
  const script = showScript(code, changed);
  start('layout', layout, { fit: true });
  const edited = (row: PropertyRow): void => {
    const { canvas } = designerOf(set);
    canvas.edited(
      canvas.controls().filter((_, one) => ($(one).data('properties') as PropertyRow[]).includes(row)),
      row,
    );
    if (row.name === 'id') {
      const former = `${call('combobox', places.list, 'getValue') ?? ''}`;
      run(set, 'reloadControlIDs');
      void tellIDs(set, [former], `${row.value ?? ''}`);
    }
    changed();
  };
  const places = showPanel(properties, set, edited);
  keep(set, { ...places, script, toolbox: tree, canvas: profile.build(middle, set), versions: new Versions() });
  start('tabs', set, {
    fit: true,
    border: false,
    position: 'bottom',
    onSelect(_title: string, index: number) {
      if (!index) return;
      script.refresh();
      code.find('textarea:visible, [contenteditable]').first().trigger('focus'); // who is at the tabs with the keyboard stays there
    },
  });
  const choose = (node: ToolNode): void => {
    const { document, canvas } = designerOf(set);
    if (document) endEditing(places.grid, () => canvas.add(node));
  };
  const address = profile.toolbox(editorOptions<DesignerOptions>(set, name));
  showToolbox(tree, address, choose, () => designerOf(set).canvas.showNames?.());
}

const controlsOf = (set: JQuery): JQuery => designerOf(set)?.canvas.controls() ?? ($() as JQuery);

/** Shows the properties of a control, or of the page itself, once the edit of the former ones has ended well. */
function selectControl(set: JQuery, control?: JQuery): void {
  const { grid, canvas } = designerOf(set);
  endEditing(grid, () => {
    set.data({ selectedControl: control?.length ? control : undefined });
    canvas.mark(control ?? ($() as JQuery));
    showRows(set);
    showChoice(set);
  });
}

/** What all designers can do. */
const operationsOf = (name: 'designer' | 'report', profile: DesignerProfile) => ({
  initialize(set: JQuery): void {
    run(set, 'createLayout');
    run(set, 'load');
  },
  createLayout: (set: JQuery): void => createLayout(set, name, profile),
  load,
  save: (set: JQuery, preview?: boolean): void => save(set, preview ? () => profile.preview(set) : undefined),
  /** The controls of some kinds, or all. */
  getControls: (set: JQuery, types?: readonly string[]): JQuery =>
    types?.length ? controlsOf(set).filter((_, one) => types.includes($(one).data('type'))) : controlsOf(set),
  getControlByID: (set: JQuery, id: unknown): JQuery =>
    controlsOf(set).filter((_, one) => getPropertyValues($(one).data('properties') as PropertyRow[]).id === id),
  /** The first id that is free and begins so. */
  getNewControlID: (set: JQuery, prefix: string): string => freeId(controlsOf(set).get().map(idOf), prefix),
  selectControl,
  /** Opens the editor of a property that the grid shows. */
  editProperty(set: JQuery, name: string): void {
    const { grid } = designerOf(set);
    const index = call('datagrid', grid, 'getRows').findIndex((row) => row.name === name);
    if (index < 0) return;
    call('datagrid', grid, 'selectRow', index);
    call('propertygrid', grid, 'editValue', index);
  },
  reloadControlIDs: listControls,
  change: (set: JQuery): void => tellConsole(set, name, 'onChange'),
  destroy: (_set: JQuery): void => undefined,
});

/** Makes a designer; `more` has the operations that it adds to those of the shell. */
export const defineDesigner = <More extends Operations>(name: 'designer' | 'report', profile: DesignerProfile, more?: More) =>
  defineEditor(name, { ...operationsOf(name, profile), ...(more as More) });

type OfAll = ReturnType<typeof operationsOf>;

declare module '../support/control' {
  interface Editors {
    designer: OfAll;
  }
}
