// What the pages' own scripts call by name, and put their own functions in the place of.
import $ from 'jquery';
import { getErrorMessage } from '../../data/answers';
import { kit } from '../control/kit';
import { builders } from '../control/markup';
import { parseOption } from '../control/options';
import { getSDSystemUrl, getSystemUrl, getUploadUrl, getUrl, readers } from '../server/address';
import { convertRemark, utf16to8 } from '../server/encoding';
import { ify, toJSONString } from '../server/json';
import { getFormatedValue } from '../values/formatter';

const helpers = {
  ...builders,
  /** @internal */
  getSystemUrl,
  /** @internal */
  getSDSystemUrl,
  /** @internal */
  getUploadUrl,
  getUrl,
  getErrorMessage,
  getFormatedValue,
  /** Reads a text as markup has its options: `$.parseOption("field:'CITY'").field`. */
  parseOption,
  toJSONString,
  /** @internal */
  ify,
  /** @internal */
  utf16to8,
  /** @internal */
  convertRemark,
  /**
   * For a menu entry that was pressed: the page that it opens ends this one, and the box with it, unless it opens beside it.
   * @internal
   */
  showLoading(): void {
    const { ctrlKey, metaKey, shiftKey } = (window.event ?? {}) as Partial<MouseEvent>;
    if (!ctrlKey && !metaKey && !shiftKey) kit().showLoading({ isTextVisible: false });
  },
};
Object.assign($, helpers);
Object.assign(window.Request, readers);

export type PageHelpers = typeof helpers;

/** The helpers in force. */
export const page = $ as unknown as PageHelpers;

/** The caption of buttons and labels, as markup; some buttons keep theirs in an element of its own. */
function setText(this: JQuery, markup?: string): void {
  const inner = this.find('.ui-btn-text');
  if (markup !== undefined) (inner.length ? inner : this).html(markup);
}
Object.assign($.fn, { setText });
