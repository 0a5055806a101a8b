// Feeds the rows of a table to a tile, which shows one after the other: texts or pictures.

import type { Row } from '../../data/records';
import { guard } from '../../kit/control/faults';
import { fillTile, type TileItem } from '../../kit/mobile/tiles';
import { send } from '../../platform/requests';
import { createControl, readMarkup } from '../control/registry';
import { getUrl } from '../server/address';
import { toJSONString } from '../server/json';
import type { RowsAnswer, Source } from '../server/requests';
import { fileAddress } from '../values/elements';

export interface RotatorOptions extends Source {
  /** The tile, whose element has the id "Menu" and this behind it. */
  menuID?: string | number;
  /** The field with the texts, or with the names of the pictures. */
  fieldName?: string;
  /** "text" or "image". */
  rotatorType?: 'text' | 'image' | (string & {});
  /** The server's folder of the pictures, which must be named. */
  imageFolder?: string;
  /** Before the rows are read. May set `options.whereString`, a condition on them as SQL text. */
  onBeforeLoad?(this: HTMLElement, options: RotatorOptions): void;
  /** Nothing reads it in markup: `onBeforeLoad` sets it. */
  whereString?: string;
}

/** One slash goes: that before the folder, else that behind it. */
const folderIn = (imageFolder: string): string => imageFolder.replace(/^[\\/]|[\\/]$/, '');

const ITEMS: Record<string, ((row: Row, options: RotatorOptions) => TileItem) | undefined> = {
  text: (row, { fieldName = '' }) => ({ text: row[fieldName] as string | undefined }),
  image: (row, { fieldName = '', imageFolder = '' }) => ({ imgUrl: fileAddress(`${row[fieldName] ?? ''}`, folderIn(imageFolder)) }),
};

/** Of several reads for one tile the newest one's answer is shown. */
const newest = new WeakMap<Element, object>();

function feed(element: HTMLElement): void {
  const options = { ...readMarkup(element), whereString: '' } as unknown as RotatorOptions;
  guard('onBeforeLoad of rotator', element, () => options.onBeforeLoad?.call(element, options), undefined);
  const { menuID, remoteName, tableName, whereString, rotatorType = '', imageFolder } = options;
  if (menuID === undefined || menuID === '') return;
  const read = {};
  newest.set(element, read);
  const fields = { remoteName, queryWord: toJSONString({ whereString }) };
  send<RowsAnswer>(getUrl(remoteName, tableName), fields, {
    json: true,
    success({ rows }) {
      if (newest.get(element) !== read || !rows || (rotatorType === 'image' && !imageFolder)) return;
      const itemOf = ITEMS[rotatorType];
      fillTile(`Menu${menuID}`, itemOf ? rows.map((row) => itemOf(row, options)) : []);
    },
  });
}

const control = createControl('rotator', {
  methods: {
    slide(set) {
      for (const element of set.get()) guard('rotator', element, () => feed(element), undefined);
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    rotator: typeof control;
  }
}
