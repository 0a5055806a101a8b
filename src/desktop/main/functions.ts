// The page's functions, by the names under which its markup, its tabs and page scripts call them. Those who replace one of them mean it:
// so they are called from here, too.
import type { FlowRow } from '../../data/workflow/item';
import type { RowTool } from '../../kit/desktop/grid/types';

/** What the menu says of a page. */
export interface Entry {
  /** Its address within its folder. */
  form?: string;
  /** "B": a page of the responsive family. */
  type?: string;
  /** Its parameters: names and values as "A=1&B=2". */
  param?: string;
  /** What tells its tab from others of the same title. */
  tip?: string;
}

export interface MainPage {
  openForm(id: string, title: string, iconCls: string, entry: Entry): true | undefined;
  getNewID(): string;
  /** Whether a row has the tool. */
  onRenderRowToolItem(tool: RowTool, index: number, row: FlowRow): boolean;
  reloadGrid(grid: string | JQuery): void;
}

export const main = window as unknown as MainPage;
