import $ from 'jquery';
import { vi } from 'vitest';

/**
 * From now on what fades in or out does so until the returned function ends it, which answers whether there was anything: the newest first, so
 * that the end of an older one comes late.
 */
export function holdFades(): () => boolean {
  const underWay: JQuery[] = [];
  vi.spyOn($.fn, 'emulateTransitionEnd').mockImplementation(function (this: JQuery) {
    underWay.push(this);
    return this;
  });
  return () => {
    const ended = underWay.splice(0).reverse();
    for (const element of ended) element.trigger('bsTransitionEnd');
    return ended.length > 0;
  };
}
