// The captions that the server's message table brings for the pages of the workflow client.
import $ from 'jquery';
import { setCaption } from '../control/markup';
import { sysmsgTable } from '../texts';

/** A message of several captions, by place; nothing when the table lacks it. */
export function captionsIn(path: string, joint: ',' | ';'): string[] | undefined {
  const text = `${sysmsgTable('getValue', path) ?? ''}`;
  return text ? text.split(joint) : undefined;
}

/** Puts captions into elements, named by their selectors; one that the message lacks stays as it is. */
export function label(root: JQuery | undefined, captions: string[] | undefined, places: Record<string, number>): void {
  for (const [selector, place] of Object.entries(places)) {
    const caption = captions?.[place]?.trim();
    if (caption !== undefined) setCaption((root ?? $(document.body)).find(selector), caption);
  }
}

/** The titles of the action pages, wherever in the document they stand. */
export const labelTitles = (): void =>
  label(undefined, captionsIn('FLClientControls/FLNavigator/NavText', ';'), {
    'h1.SubmitTitle': 16,
    'h1.ApproveTitle': 17,
    'h1.ReturnTitle': 18,
    'h1.NotifyTitle': 20,
    'h1.PlusTitle': 22,
  });
