// The main page of desktop pages: work lists, a menu, and a tab for each page that is open.
import $ from 'jquery';
import { lookAfter } from '../../kit/moments';
import { getRandomId } from '../../platform/address';
import { approveAllFlow, deleteAllFlow, offerBatches, returnAllFlow } from './batches';
import {
  approveFlow,
  commentFlow,
  deleteFlow,
  hastenFlow,
  onRenderRowToolItem,
  reloadFlowGrid,
  reloadGrid,
  retakeFlow,
  returnFlow,
  showHistory,
} from './lists';
import { followTabs, onTreeNodeClick, watchPages } from './menu';
import { addTab, closeCurrentTab, createFrame, loadMainMenu, openFlow, openForm } from './opening';
import { closeForm, openQuery, queryForm } from './queries';
import { sessionEnded, workspace } from './workspace';

/**
 * These are called later with `window` as receiver, not `workspace`, so none of them may depend on
 * `this` being the workspace.
 */
const { resizeLayout, changePassword, changePasswordCallback, logoff } = workspace;

/**
 * The keys are the global names that markup calls. `offerBatches` also finds its buttons by them,
 * through the start of `onclick` (such as `approveAllFlow(`), so a renamed key breaks both without
 * a type error.
 */
const functions = {
  resizeLayout,
  onThemeComboboxSelect: ({ value }: { value: string }): void => workspace.chooseTheme(value),
  onTreeNodeClick,
  openForm,
  createFrame,
  addTab,
  changePassword,
  changePasswordCallback,
  logoff,
  getNewID: getRandomId,
  onRenderRowToolItem,
  openFlow,
  approveFlow,
  returnFlow,
  approveAllFlow,
  returnAllFlow,
  deleteFlow,
  deleteAllFlow,
  retakeFlow,
  hastenFlow,
  commentFlow,
  showHistory,
  openQuery,
  queryForm,
  closeForm,
  reloadGrid,
  reloadFlowGrid,
  closeCurrentTab,
  loadMainMenu,
  sessionEnded,
};

export function startMainPage(): void {
  // Overwrites globals of the same names, so a page script that replaces one has to run after
  // this.
  Object.assign(window, functions);
  // Looked up on `window` at each call, so a replaced `resizeLayout` is the one that runs.
  const fillWindow = (): void => (window as unknown as typeof functions).resizeLayout();
  $(window).on('resize', fillWindow);
  watchPages();
  lookAfter(window, offerBatches);
  $(() => {
    fillWindow();
    workspace.watchWidth();
    followTabs();
    workspace.showUser();
  });
}
