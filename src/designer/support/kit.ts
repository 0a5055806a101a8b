// What the console adds to the page kit.
import $ from 'jquery';
import { call, extendControl } from '../../kit/desktop/control';
import { rules } from '../../kit/desktop/fields/rules';
import '../../kit/desktop/grid';
import '../../kit/desktop/tabs';
import { endEditing } from './editing';

const panelsOf = (tabs: Element): HTMLElement[] => call('tabs', tabs, 'panels').get();
const closeAmong = (set: JQuery, isMeant: (panel: HTMLElement, position: number) => boolean): void => {
  for (const tabs of set.get()) for (const panel of panelsOf(tabs).filter(isMeant)) call('tabs', tabs, 'close', panel);
};

/** None of these asks about unsaved work: their callers have done so. */
const tabs = {
  /** @internal */
  closeAll: (set: JQuery): void => closeAmong(set, () => true),
  /** @internal Closes all but those at these positions. */
  closeExclude: (set: JQuery, kept: readonly number[] = []): void => closeAmong(set, (_panel, position) => !kept.includes(position)),
  /** @internal */
  closeByID: (set: JQuery, id: unknown): void => closeAmong(set, (panel) => `${$(panel).data('id')}` === `${id}`),
};

extendControl('tabs', tabs);
extendControl('datagrid', { endEditing: (set: JQuery) => endEditing(set) });

/** A text with a tag in it; one whose first ">" stands before its first "<" passes. */
const hasTag = (value: unknown): boolean => {
  const text = `${value || ''}`;
  return text.includes('<') && text.indexOf('>') > text.indexOf('<');
};

rules.crossSiteScript = { validator: (value) => !hasTag(value), message: 'invalid characters in value.' };

type Added = typeof tabs;

declare module '../../kit/desktop/tabs' {
  interface TabsOperations extends Added {}
}
