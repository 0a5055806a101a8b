// The pieces of page-kit markup that controls insert. Whatever they are given is escaped.
import { escapeText, messageMarkup } from '../../data/markup';
import { encodePath } from '../../platform/address';
import { baseAddress } from '../../platform/settings';

/** Gives buttons and labels a text, through the operation that page scripts use for markup. */
export const setCaption = (set: JQuery, text: unknown): void =>
  (set as JQuery & { setText?(markup?: string): void }).setText?.(text === undefined ? text : messageMarkup(text));

/** Attributes in the order given. */
const tag = (name: string, attributes: Record<string, unknown>): string =>
  `<${name}${Object.entries(attributes)
    .map(([attribute, value]) => ` ${attribute}='${escapeText(value)}'`)
    .join('')}>`;

const choice =
  (type: string) =>
  (text: unknown, value: unknown, id: string, name: string): string =>
    `${tag('input', { id, name, type, value })}${tag('label', { for: id })}${escapeText(text)}</label>`;

export const builders = {
  /** A button with a text as markup, for a column's `formatter`; `theme` is "b" for one that stands out, and `type` its class. */
  createTextButton: (text: unknown, theme: string, type: string): string =>
    `${tag('a', { class: type, 'data-mini': true, 'data-role': 'button', 'data-theme': theme })}${escapeText(text)}</a>`,
  /** The same with an icon, which has the text as its tip: `$.createButton('Call','phone','c','call-customer')`. */
  createButton(text: unknown, icon: string, theme: string, type: string): string {
    const look = { 'data-icon': icon, 'data-iconpos': 'notext', 'data-theme': theme, title: text };
    return `${tag('a', { class: type, 'data-mini': true, 'data-inline': true, 'data-role': 'button', ...look })}${escapeText(text)}</a>`;
  },
  /** @internal */
  createOption: (text: unknown, value: unknown): string => `${tag('option', { value })}${escapeText(text)}</option>`,
  /** @internal */
  createRadioButton: choice('radio'),
  /** @internal */
  createCheckbox: choice('checkbox'),
  /** @internal */
  createListDivide: (text: unknown): string => `${tag('li', { 'data-role': 'list-divider' })}${messageMarkup(text)}</li>`,
  /** @internal */
  createListItem(text: unknown, url: string, imageUrl?: string | null): string {
    const src = `${baseAddress()}/Image/MenuTree/${encodePath(imageUrl ?? '')}`;
    const image = imageUrl ? tag('img', { src, alt: text, class: 'ui-li-icon' }) : '';
    const link = tag('a', { href: url, 'data-transition': 'slide', rel: 'external', onclick: '$.showLoading()' });
    return `<li>${link}${image}${messageMarkup(text)}</a></li>`;
  },
};
