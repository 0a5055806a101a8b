// The editors of the designers' property grids, by the names that property rows give them.
import { controlNamed } from '../../kit/desktop/control';
import type { GridEditor } from '../../kit/desktop/grid';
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
  control,
  menu,
  table,
  editor,
  editorOption,
  valueType,
  valueOption,
  items,
  icon,
  array,
  columnClass,
  font,
  color,
};

/** The table that all grids of the page share. */
Object.assign(controlNamed('datagrid')?.defaults.editors ?? {}, editors);
