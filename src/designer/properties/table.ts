// The editors of the designers' property grids, by the names that property rows give them.
import { controlNamed } from '../../kit/desktop/control';
import type { GridEditor } from '../../kit/desktop/grid';
import { array } from './array';
import { control, icon, items, menu, table } from './lists';
import './grid';

const editors: Record<string, GridEditor> = {
  control,
  menu,
  table,
  items,
  icon,
  array,
};

/** The table that all grids of the page share. */
Object.assign(controlNamed('datagrid')?.defaults.editors ?? {}, editors);
