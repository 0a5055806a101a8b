// What desktop pages may say in their markup.
import { parseOptions } from '../kit/control/registry';
import { MARKER } from '../kit/desktop/names';
import { checkMarkup as check } from './advice/markup';
import { byId, type Part, type Vocabulary } from './advice/vocabulary';

const CONTENT = 'content href frame onLoad onLoadError';
const BOX = `${CONTENT} title iconCls width height border tools buttons`;
const OPENING = 'closed closable onOpen onBeforeClose onClose';
const PANEL = `${BOX} ${OPENING} fit collapsible collapsed`;

/** The options of each control. */
const OPTIONS: Record<string, string> = {
  linkbutton: 'text iconCls onclick plain main disabled toggle selected width',
  panel: PANEL,
  dialog: `${BOX} ${OPENING} modal draggable left top`,
  menu: 'entries onClick',
  layout: 'width height fit',
  tabs: 'fit border position onSelect onContextMenu',
  progressbar: 'value width',
};

/** What the markup within some of them says of its parts. */
const part = (options: string): Part => ({ find: ':scope > [data-options], :scope > .region > [data-options]', called: 'part', options });
const PARTS: Record<string, Part> = {
  layout: part(`${PANEL} region split below`),
  tabs: part(`${CONTENT} title iconCls closable selected onClose`),
  menu: part('name text iconCls disabled onclick'),
};

const words: Vocabulary = {
  ...byId,
  marker: MARKER,
  attribute: 'data-options',
  read: parseOptions,
  controls: OPTIONS,
  any: 'width height left top minWidth maxWidth minHeight maxHeight',
  parts: PARTS,
  links: {},
  fields: /Field$/,
};

export const checkMarkup = (): void => check(words);
