// Property grids in browser tests, each in a designer of its own.
import $ from 'jquery';
import type { PropertyRow } from '../../src/data/properties/rows';
import { showProperties } from '../../src/designer/properties/grid';
import '../../src/designer/properties/table';
import { idle, press, resetServer, until } from './console';
import { tell } from './tell';

/** What the server answers from now on, by what is in the request; first it refuses one once. */
export async function serve(answers: Record<string, unknown>, refused?: string): Promise<void> {
  await resetServer();
  if (refused) await tell('next', { match: refused, status: 500, text: 'refused' });
  for (const [match, answer] of Object.entries(answers))
    await tell('next', { match, text: typeof answer === 'string' ? answer : JSON.stringify(answer), times: 99 });
}

/** Takes away what a former test has left. */
export function clearDesigners(): void {
  $('dialog, .tarn-designer').remove();
  if (!$('base').length) $('<base href="/console/">').prependTo(document.head);
}

export const designerPlace = (): JQuery => $('<div class="tarn-designer" style="width:320px;height:400px"></div>').appendTo(document.body);
export const showRows = (...rows: PropertyRow[]): JQuery => showProperties(designerPlace(), { data: rows });

/** The window on top. */
export const top = (): JQuery => $('dialog[open]').last();

/** Presses the value of a property by its name, in the window on top or else in a designer. */
export async function openValue(name: string, designer = $('.tarn-designer')): Promise<void> {
  const within = top().length ? top() : designer;
  within.find(`td:has([data-name="${name}"]) + td`)[0].click();
  await idle();
}

/** Presses OK in the window on top, and waits until it has gone. */
export async function take(): Promise<void> {
  const count = $('dialog[open]').length;
  press('OK', top());
  await until(() => $('dialog[open]').length < count);
}
