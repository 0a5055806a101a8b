// What the cells of work lists show.
import { storedFiles } from '../../core/formatted';
import { type Piece, toMarkup } from '../../data/formats/pieces';
import { escapeText } from '../../data/markup';
import { text } from '../../data/texts';
import { fileNames } from '../../data/workflow/receivers';
import type { CellMembers } from './members';

/** Texts by what an item waits for, or what was done with it. */
const STATUSES: Record<string, string> = {
  N: 'approve',
  NP: 'pause',
  NF: 'retake',
  NR: 'back',
  F: 'notify',
  X: 'reject',
  Z: 'finished',
  A: 'plus',
  AA: 'plus',
};

const UNITS: readonly (readonly [key: string, length: number, within: number])[] = [
  ['day', 86400000, Number.POSITIVE_INFINITY],
  ['hour', 3600000, 24],
  ['minute', 60000, 60],
];

/** Milliseconds, without what is left of the last minute. */
function lasting(delay: number): string {
  const parts = UNITS.map(([key, length, within]) => [Math.floor(delay / length) % within, text(key)] as const);
  return parts.map(([count, unit]) => (count > 0 ? `${count}${unit}` : '')).join('');
}

const RED = 'color:var(--bad)';

/** Reaches into the margins of its cell, so that a narrow column is enough. */
const mark = (key: string) => (value: unknown) => {
  const title = text(key).trim();
  const attributes = { class: `icon-flow-${key}`, style: 'height:21px;margin:0 -4px', role: 'img', 'aria-label': title, title };
  return `${value}` === '1' ? toMarkup({ tag: 'span', attributes }) : '';
};

const link = (name: string): Piece => ({
  tag: 'a',
  attributes: { href: storedFiles.address(name, undefined), target: '_blank', rel: 'noopener' },
  inside: name,
});

export const cells: CellMembers = {
  styleDelay: (_index, { delay }) => (delay ? RED : ''),
  formatDelay: (value) => lasting(Number(value) || 0),
  formatStatus(value) {
    const key = Object.prototype.hasOwnProperty.call(STATUSES, `${value}`) && STATUSES[`${value}`];
    return key ? text(key) : '';
  },
  styleStatus: (_value, { Exception }) => (Exception === true ? RED : ''),
  formatImportant: mark('important'),
  formatUrgent: mark('urgent'),
  formatDatetime: (_value, row) => escapeText(`${row?.UPDATE_DATE ?? ''} ${row?.UPDATE_TIME ?? ''}`),
  formatAttachment: (value) => fileNames(value).map(link).map(toMarkup).join(','),
  formatSize: (value) => `${Math.floor(Number(value) / 1024)} KB`,
};
