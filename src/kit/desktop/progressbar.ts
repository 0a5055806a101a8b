// How far something is, in per cent.
import $ from 'jquery';
import { text } from '../../data/texts';
import { defineControl, optionsOf, start } from './control';

/**
 * Draws a bar and its figure into an element. `setValue` touches no element itself: it hands the
 * value to `start`, and `show` brings the element up to date, so `show` must bear running again on
 * one that it has dressed before.
 */
export interface BarOptions {
  /** How far it is, from 0 to 100. */
  value?: number;
  /** How wide it is: in pixels, or a text such as "50%". */
  width?: number | string;
}

function show(element: HTMLElement, options: BarOptions): void {
  // What is no number counts as 0, and the rest is kept within the range: 130 becomes 100, -5
  // becomes 0.
  const value = Math.max(0, Math.min(100, Number(options.value) || 0));
  const bar = $(element)
    .addClass('progressbar')
    .attr({ role: 'progressbar', 'aria-valuenow': value, 'aria-valuemin': 0, 'aria-valuemax': 100 });
  if (!bar.is('[aria-label], [aria-labelledby]')) bar.attr('aria-label', text('processing').trim());
  // Made only where nothing stands inside yet; later runs change these two spans.
  if (!bar.children().length) bar.append('<span class="progressbar-done"></span><span class="progressbar-text"></span>');
  bar.children('.progressbar-done').css('width', `${value}%`);
  bar.children('.progressbar-text').text(`${value}%`);
  if (options.width !== undefined) bar.css('width', options.width);
}

const methods = {
  options: (set: JQuery): BarOptions => optionsOf<BarOptions>(set, 'progressbar') ?? {},
  getValue: (set: JQuery): number => methods.options(set).value ?? 0,
  setValue: (set: JQuery, value: number): void => start('progressbar', set, { value }),
};

defineControl('progressbar', { show, methods });

declare module './control' {
  interface Controls {
    progressbar: typeof methods;
  }
}
