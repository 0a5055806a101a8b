// The handlers of the wizards' dialogs, as their markup names them.
import { lookupEditors } from '../../data/properties/fieldEditors';
import { onDetailComboSelect, onTemplateComboSelect, setRemoteName, showRemoteName } from './choices';
import { createClientControl, loadClientWizard } from './client';
import { onComboboxSelect, onEditorComboSelect } from './columnForm';
import { checkGrid, loadGrid, onGridBeforeSelect, onGridClickCell, onGridFormatter, onGridSelect } from './columnGrid';
import { createEditor } from './columns';
import { createControls } from './kinds';
import { showPaper, turnPaper } from './paper';
import {
  createReport,
  createReportControl,
  createReportItem,
  formatGroup,
  loadReportWizard,
  onMasterDetailComboSelect,
  onReportFromSelect,
} from './report';
import { save } from './save';
import {
  addCommand,
  addRelation,
  addTable,
  createServerControl,
  formatKey,
  loadServerWizard,
  onGridCheck,
  onGridLoadSuccess,
  onGridUncheck,
  onTableTreeSelect,
  pickTable,
  removeTable,
  search,
  setKey,
  setRelation,
} from './server';
import { enableDetail, nextPage, previousPage } from './steps';

/**
 * Each key is the function's own name, so renaming a function here also renames what the markup
 * has to call.
 */
const modules = {
  ...{ loadServerWizard, addCommand, search, addTable, pickTable, removeTable, onTableTreeSelect, onGridLoadSuccess },
  ...{ onGridCheck, onGridUncheck, setKey, formatKey, addRelation, setRelation, createServerControl },
};

/**
 * Handlers such as showRemoteName and onGridSelect take their control from `this`, so they must be
 * called with that control as `this`, not as plain methods of wizard. propertyEditors is the same
 * array that isLookup reads: a change made in place reaches both.
 */
const dataPages = {
  ...{ loadClientWizard, previousPage, nextPage, showRemoteName, setRemoteName, onDetailComboSelect, onTemplateComboSelect, enableDetail },
  ...{ loadGrid, onGridBeforeSelect, onGridSelect, onEditorComboSelect, onComboboxSelect, onGridFormatter, onGridClickCell, checkGrid },
  ...{ propertyEditors: lookupEditors, createEditor, createClientControl },
};

const reports = {
  ...{ loadReportWizard, onReportFromSelect, onMasterDetailComboSelect, createReport, createReportControl, createReportItem, formatGroup },
  ...{ showPaper, turnPaper },
};

/**
 * The groups merge from left to right, so a name used twice would keep only its later function.
 * Importing ./client also registers the client, bootstrap and semantic kinds, which createControls
 * looks up by type.
 */
export const wizard = { ...modules, ...dataPages, ...reports, save, createControls };

declare global {
  interface Window {
    wizard: typeof wizard;
  }
}

// The global exists only once this module has run, after its imports.
window.wizard = wizard;
