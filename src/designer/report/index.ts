// The report designer.
import { defineDesigner } from '../shell';
import { ReportCanvas } from './canvas';
import { operations } from './operations';
import { showResult } from './preview';

defineDesigner(
  'report',
  {
    toolbox: () => '../json/report.json',
    build: (place, set) => new ReportCanvas(place, set),
    preview: (set) => ({ show: (answer) => showResult(set, answer), close: () => undefined }),
  },
  operations,
);
