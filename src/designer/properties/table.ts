// The editors of the designers' property grids, by the names that property rows give them.
import { controlNamed } from '../../kit/desktop/control';
import type { GridEditor } from '../../kit/desktop/grid';
import { column } from '../editors/column';
import { event, script } from '../editors/handler';
import { html } from '../editors/html';
import { command, file } from '../editors/picked';
import { reportValue } from '../editors/reportValue';
import { sql } from '../editors/sql';
import { textarea } from '../editors/textarea';
import { array } from './array';
import { collection } from './collection';
import { color } from './colour';
import { columnClass } from './columnClass';
import { font } from './font';
import { editor, editorOption, valueOption, valueType } from './kinds';
import { control, icon, items, menu, table } from './lists';
import './grid';

const editors: Record<string, GridEditor> = {
  collection,
  sql,
  command,
  control,
  menu,
  table,
  column,
  editor,
  editorOption,
  valueType,
  valueOption,
  items,
  icon,
  array,
  html,
  textarea,
  columnClass,
  font,
  color,
  file,
  event,
  script,
  reportValue,
};

/** The table that all grids of the page share. */
Object.assign(controlNamed('datagrid')?.defaults.editors ?? {}, editors);
