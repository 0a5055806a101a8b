// Reads the markup of a desktop page as its author would on a second look, and tells the console which names cannot be meant. It changes
// nothing and comes after the page has started.
import { meant } from '../data/meant';
import { parseOptions } from '../kit/control/registry';
import { MARKER } from '../kit/desktop/names';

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
const PARTS: Record<string, string> = {
  layout: `${PANEL} region split below`,
  tabs: `${CONTENT} title iconCls closable selected onClose`,
  menu: 'name text iconCls disabled onclick',
};

/** What any of them takes from the element's own style. */
const SIZES = 'width height left top minWidth maxWidth minHeight maxHeight';

function checkNames(element: Element, where: string, known: string): void {
  let options: object = {};
  try {
    options = parseOptions(element);
  } catch {
    return; // told when the control started
  }
  for (const name of Object.keys(options)) {
    const near = meant(name, `${known} ${SIZES}`.split(' '));
    if (near) console.warn(`${where}: the option "${name}" is read by nothing; did you mean "${near}"?`);
  }
}

/** One element may be several controls, which share its options; where one of them is not listed here, its options are not known. */
export function checkMarkup(): void {
  for (const element of document.querySelectorAll(`[class*="${MARKER}"]`)) {
    const names = [...element.classList].filter((name) => name.startsWith(MARKER)).map((name) => name.slice(MARKER.length));
    const where = `${names.join(', ')} #${element.closest('[id]')?.id ?? '?'}`;
    for (const name of names) {
      const near = meant(name, Object.keys(OPTIONS));
      if (near) console.warn(`${where}: there is no control "${name}"; did you mean "${near}"?`);
    }
    if (names.every((name) => OPTIONS[name])) checkNames(element, where, names.map((name) => OPTIONS[name]).join(' '));
    for (const name of names.filter((one) => PARTS[one]))
      for (const part of element.querySelectorAll(':scope > [data-options], :scope > .region > [data-options]'))
        checkNames(part, `${where}, a part of it`, PARTS[name]);
  }
}
