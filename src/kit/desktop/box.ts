// A part of the page with a head over it and a foot below it: panels, dialogs and the regions of a layout.
import $ from 'jquery';
import './button';
import type { ButtonOptions } from './button';
import { type ContentOptions, fill } from './content';
import { type ControlName, optionsOf, start } from './control';
import { parse } from './parser';

/** A sign that can be pressed. */
export interface Tool {
  /** The class of the sign, such as "icon-reload". */
  iconCls: string;
  /** What it does: the user reads it when he points at the sign. */
  text: string;
  /** It has been pressed. */
  handler(this: HTMLElement, event: JQuery.ClickEvent): void;
}

export interface BoxOptions extends ContentOptions {
  /** The heading. */
  title?: string | Element | JQuery;
  /** The class of the sign before the heading, such as "icon-user". */
  iconCls?: string;
  /** How wide it is: in pixels, or a text such as "50%". */
  width?: number | string;
  /** How high it is: in pixels, or a text such as "50%". */
  height?: number | string;
  /** `false` leaves out the lines around it. */
  border?: boolean;
  /** Signs at the end of the heading, as a list, or the element that moves there: `'#search'`. */
  tools?: Tool[] | string;
  /** Buttons below the content, `[{text:'Close',onclick:closeIt}]`, or the element that moves there: `'#orderButtons'`. */
  buttons?: ButtonOptions[] | string;
}

export interface Box {
  outer: HTMLElement;
  head: HTMLElement;
  body: HTMLElement;
  foot: HTMLElement;
  /** The options that it shows. */
  shown: BoxOptions;
}

const boxes = new WeakMap<Element, Box>();
export const boxOf = (body?: Element): Box | undefined => (body ? boxes.get(body) : undefined);

const part = (name: string): HTMLElement => $(`<div class="panel-${name}" hidden></div>`).get(0) as HTMLElement;

/** Builds the box around an element, which becomes its body. */
export function makeBox(body: HTMLElement, tag: 'div' | 'dialog'): Box {
  const outer = document.createElement(tag);
  const box = { outer, head: part('head'), body, foot: part('foot'), shown: {} };
  outer.className = 'panel';
  if (body.parentNode) body.replaceWith(outer);
  outer.append(box.head, body, box.foot);
  $(box.head).append('<span class="panel-title"></span><span class="panel-tools"></span>');
  // Its options have the sizes, and the whole box takes them; whether it shows is for the box, too.
  $(body).addClass('panel-body').css({ width: '', height: '', display: '' }).prop('hidden', false);
  boxes.set(body, box);
  return box;
}

/** A button with a sign alone, as heads and strips have them. */
export const signButton = ({ iconCls, text, handler }: Tool): JQuery =>
  $('<button type="button" class="tool"><span aria-hidden="true"></span></button>')
    .attr({ 'aria-label': text.trim(), title: text.trim() })
    .on('click', handler)
    .children()
    .addClass(iconCls)
    .end();

/** A part of the page that moves into head or foot. What it holds starts here: whoever starts the rest may look for it where it was. */
function adopt(bar: JQuery, found: string): void {
  bar.append($(found));
  parse(bar);
}

function showButtons(foot: HTMLElement, buttons: BoxOptions['buttons']): void {
  $(foot).children('.panel-buttons').remove();
  const bar = $('<div class="panel-buttons"></div>').appendTo(foot);
  if (typeof buttons === 'string') adopt(bar, buttons);
  for (const button of Array.isArray(buttons) ? buttons : [])
    start('linkbutton', $('<button type="button"></button>').appendTo(bar), button);
}

export function setIcon({ head }: Box, iconCls?: string): void {
  const icon = $(head).children('.panel-icon');
  if (!iconCls) icon.remove();
  else if (icon.length) icon.attr('class', `panel-icon ${iconCls}`);
  else $('<span aria-hidden="true"></span>').addClass(`panel-icon ${iconCls}`).prependTo(head);
}

/** As high, or wide, as its content is what the sheet makes of it. */
const sizeOf = (size: number | string = 'auto'): number | string => (size === 'auto' ? '' : size);

/** Shows what has changed among the options; what a page has added to head and foot stays. */
export function dress(box: Box, options: BoxOptions): void {
  const { head, foot, outer, body, shown } = box;
  const { title, iconCls, tools, buttons, width, height } = options;
  const isNew = (...names: (keyof BoxOptions)[]): boolean => names.some((name) => shown[name] !== options[name]);
  const heading = $(head).children('.panel-title');
  if (typeof title === 'string') heading.text(title);
  else if (isNew('title')) heading.empty().append(title ?? []);
  if (isNew('iconCls')) setIcon(box, iconCls);
  if (isNew('tools')) {
    const bar = $(head).children('.panel-tools');
    bar.empty();
    if (typeof tools === 'string') adopt(bar, tools);
    else bar.append((tools ?? []).map(signButton));
  }
  if (isNew('buttons')) showButtons(foot, buttons);
  if (isNew('content', 'href', 'frame')) fill(body, options, heading.text());
  if (isNew('width', 'height')) $(outer).css({ width: sizeOf(width), height: sizeOf(height) });
  outer.classList.toggle('panel-plain', options.border === false);
  if (heading.text().trim() || iconCls || tools) head.hidden = false;
  else if (shown.title && !head.querySelector('button')) head.hidden = true; // the last that stood there has gone
  if (buttons) foot.hidden = false;
  box.shown = { ...options };
}

/** The buttons of a part stand beside its title, or over it where it has none. Those that its page has put into another head stay there. */
export function placeBar(bar: JQuery, body: HTMLElement, over: (bar: JQuery) => void): void {
  const { head, shown } = boxOf(body) ?? {};
  if (!bar.addClass('datagrid-toolbar').length || bar.closest('.panel-head, .datagrid').length) return;
  if (head && shown?.title) $(head).children('.panel-tools').append(bar);
  else over(bar);
}

/** The operations that everything with such a box has. */
export const boxMethods = <O extends BoxOptions>(name: ControlName) => {
  const change = (set: JQuery, options: BoxOptions): void => start(name, set, options);
  const parts = (set: JQuery, which: 'head' | 'foot' | 'outer'): JQuery => $(set.get().flatMap((body) => boxOf(body)?.[which] ?? []));
  return {
    options: (set: JQuery): O => optionsOf<O>(set, name) ?? ({} as O),
    /** The bar with the heading, for elements of the page's own. */
    head: (set: JQuery): JQuery => parts(set, 'head').prop('hidden', false),
    /** The bar below the content. */
    foot: (set: JQuery): JQuery => parts(set, 'foot').prop('hidden', false),
    setTitle: (set: JQuery, title: BoxOptions['title']): void => change(set, { title }),
    setIconCls: (set: JQuery, iconCls: string): void => change(set, { iconCls }),
    /** Gives it another size: `{width:400,height:300}`. */
    resize: (set: JQuery, size: Pick<BoxOptions, 'width' | 'height'>): void => change(set, size),
    /** Reads the content of the `href` again, or of another one. */
    refresh(set: JQuery, href?: string): void {
      for (const body of set.get()) {
        const options = optionsOf<O>(body, name);
        if (options) fill(body, href === undefined ? options : Object.assign(options, { href }));
      }
    },
    /** Takes it out of the page with all that it holds. */
    destroy: (set: JQuery): void => void parts(set, 'outer').remove(),
  };
};
