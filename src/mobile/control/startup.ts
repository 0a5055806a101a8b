// When the kit has created a page, its marked elements become controls.
import $ from 'jquery';
import { report } from '../../kit/control/faults';
import { type ControlName, call, controlNamed, readMarkup, start } from './registry';

/** In this order; forms, fields and the grids of details are built by those that they belong to. */
const STARTED: readonly ControlName[] = ['logon', 'main', 'changePassword', 'msgPush', 'flow', 'flowpage', 'callout', 'datagrid'];

function isDetail(grid: Element): boolean {
  const { parentObjectID = null } = readMarkup(grid);
  return parentObjectID !== null;
}

/** Controls that the page lacks leave their elements as they are, and one that can't be read doesn't stop the others. */
export function startControls(page: Element): void {
  for (const name of STARTED) {
    const { marker } = controlNamed(name) ?? {};
    for (const element of marker ? $(page).find(`.${marker}`).get() : []) {
      try {
        if (name !== 'datagrid' || !isDetail(element)) start(name, element);
      } catch (error) {
        report(name, element, error);
      }
    }
  }
  call('rotator', $('.tarn-rotator'), 'slide');
}

/** Page scripts call it when they have changed a page. Its parts keep their sizes by the style sheet; what is left is to begin at the top. */
const fixgeometry = (): void => window.scrollTo(0, 0);
Object.assign(window, { fixgeometry });
