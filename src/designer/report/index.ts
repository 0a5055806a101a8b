// The report designer.
import { defineDesigner } from '../shell';
import type { Canvas, ToolNode } from '../shell/types';
import { ReportCanvas } from './canvas';
import { takeDrops } from './drops';
import { letHold } from './holding';
import { takeKeys } from './keys';
import { openMenus } from './menus';
import { operations } from './operations';
import { showResult } from './preview';
import { addTool } from './tools';

/** The canvas with all that can be done there by hand. */
function build(place: JQuery, set: JQuery): Canvas {
  // The callback names canvas before it is assigned. That works because the constructor draws no
  // controls; letHold first runs when one gets its element.
  const canvas: ReportCanvas = new ReportCanvas(place, set, (item, isInCell) => letHold(canvas, item, isInCell));
  for (const surface of Object.values(canvas.surfaces)) takeDrops(canvas, surface);
  takeKeys(canvas, place);
  canvas.menus = openMenus(canvas, place);
  // The add method goes onto the same object, not a copy, so drops, keys and menus work on the
  // very canvas that is returned.
  return Object.assign(canvas, { add: (tool: ToolNode) => addTool(canvas, tool) });
}

const report = defineDesigner(
  'report',
  {
    toolbox: () => '../json/report.json',
    build,
    preview: (set) => ({ show: (answer) => showResult(set, answer), close: () => undefined }),
  },
  operations,
);

/**
 * Adds this designer to the shared Editors type by declaration merging; nothing of it runs.
 */
declare module '../support/control' {
  interface Editors {
    report: typeof report;
  }
}
