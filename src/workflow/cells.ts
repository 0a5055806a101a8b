// What the cells of the work lists show. On narrow screens two fields share a line, and those that follow them are hidden.

import { escapeText } from '../data/markup';
import { findText } from '../data/texts';
import type { FlowRow } from '../data/workflow/item';
import { fileNames } from '../data/workflow/receivers';
import { encodePath } from '../platform/address';
import { baseAddress } from '../platform/settings';
import { caption } from './captions';

type Cell = (value: unknown, row?: FlowRow, index?: number) => string;

/** One line of two halves, for extra-small screens alone. */
export const spanColumnFormat = (row: FlowRow | undefined, first: string, second: string): string =>
  `<div class="visible-xs-block"><div class="row">${[first, second]
    .map((field) => `<div class="col-xs-6">${escapeText(row?.[field])}</div>`)
    .join('')}</div></div>`;

export const hideFormatter = (value: unknown): string => `<div class="hidden-xs">${escapeText(value)}</div>`;

// Page scripts build cells of their own with these.
Object.assign(window, { spanColumnFormat, hideFormatter });

/** On narrow screens a cell whose part is empty takes no room. */
const part = (markup: string): string => `<div>${markup}</div>`;

const mark =
  (file: string, key: string): Cell =>
  (value) =>
    part(
      `${value}` === '1'
        ? `<img src="${escapeText(`${baseAddress()}/Image/WorkflowIcon/${file}.png`)}" alt="${escapeText(caption(key))}">`
        : '',
    );

export const attachmentAddress = (name: string): string => `${baseAddress()}/WorkflowFiles/WorkFlow//${encodePath(name)}`;

const attachment = (name: string): string =>
  `<a href="${escapeText(attachmentAddress(name))}" target="_blank" rel="noopener">${escapeText(name)}</a>`;

/** Statuses that are words, with the keys of their texts. */
const WORDS: Record<string, string> = { Plus: 'plus', Return: 'back' };

export const cells = {
  formatImportant: mark('Important', 'important'),
  formatUrgent: mark('Urgent', 'urgent'),
  formatFLOW_DESC: (value, row) => spanColumnFormat(row, 'FLOW_DESC', 'D_STEP_ID') + hideFormatter(value),
  formatD_STEP_ID: (value) => hideFormatter(value),
  formatUSERNAME: (value, row) => spanColumnFormat(row, 'USERNAME', 'FORM_PRESENT_CT') + hideFormatter(value),
  formatSENDTO_NAME: (value, row) => spanColumnFormat(row, 'SENDTO_NAME', 'FORM_PRESENT_CT') + hideFormatter(value),
  formatterFORM_PRESENT_CT: (value) => hideFormatter(value),
  formatterStatus: (value) => hideFormatter((findText(WORDS[`${value}`] ?? `${value}`) ?? `${value ?? ''}`).trim()),
  formatterRemark: (value, row) => part(escapeText(row?.PLUSROLES ? `${caption('plus')}: ${row.PLUSROLES} ${value ?? ''}` : value)),
  formatterATTACHMENTS: (value) => part(fileNames(value).map(attachment).join(' ')),
} satisfies Record<string, Cell>;
