// The data form: one row in labelled fields, to view, insert or edit; also the query form of grids and reports.
import $ from 'jquery';
import { coreSteps } from '../../data/recordform/submit';
import { splitRemoteName } from '../../data/records';
import { createObj } from '../../kit/control/registry';
import { checkNamed } from './checks';
import { formDefaults, formOperations, viewOperations } from './engine';
import { formPort } from './fields';
import { call, each, related, skin } from './form';
import { closeTab } from './item';
import type { FormProfile, Step } from './model';
import { pageOperations } from './paging';
import { conditionsOf, exportWord } from './query';
import { bindForm } from './start';
import { lockDetails, lockFields, showCloser } from './status';
import { bindToolbar, lockToolbar, nameTools } from './toolbar';
import type { CoreForm } from './types';
import { upload } from './upload';

/** A form that no grid or list opens reads its first record. */
const beginRecord: Step = (form) => {
  const { element, options, set } = form;
  const isOpened = related(form, 'getViewGrid').length || related(form, 'getViewList').length;
  if (!isOpened && options.remoteName) {
    set.find('.form-buttons').hide();
    call(form, 'reload', 1);
  }
  // A panel beside its grid shows no record yet, so there is none to change. Its field controls have yet to start.
  if (isOpened && !skin().isDialog(element)) queueMicrotask(() => options.status ?? call(form, 'status', 'view'));
};

/** The controls whose fields a form fills, reads and locks. */
export const fieldTypes = [
  'combobox',
  'datebox',
  'timebox',
  'refval',
  'selectoptions',
  'fileupload',
  'switch',
  'slider',
  'multiinput',
  'QRcode',
  'signature',
  'geomap',
  'place',
  'capture',
  'scan',
  'dateselect',
] as const;

const profile: FormProfile = {
  type: 'form',
  fieldTypes,
  source: () => $,
  table: ({ remoteName = '' }) => splitRemoteName(remoteName).command,
  fields: '.form-control',
  port: formPort,
  member: (name, label) => label?.field || name,
  start: [({ set, options }) => $.showFlowIcons?.(set, options), nameTools, (form) => call(form, 'bindEvent'), beginRecord],
  status: [lockFields, showCloser, lockToolbar, lockDetails],
  /** The details of a new row have no master yet. */
  details: ({ row, status }) => ({ row: status === 'inserted' ? {} : row }),
  check: checkNamed,
  conditions: conditionsOf,
  steps: coreSteps,
  applied: (saved) => saved,
  left: [closeTab],
};

const methods: CoreForm = {
  ...formOperations(profile),
  ...viewOperations,
  ...pageOperations,
  bindEvent: each((form) => {
    bindForm(form);
    bindToolbar(form);
  }),
  ajaxSubmit: (_, options) => upload(options),
  exportWord: each(exportWord),
};

$.fn.form = createObj('form', { methods, defaults: formDefaults(profile) });
