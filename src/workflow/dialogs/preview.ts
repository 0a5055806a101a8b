// An item's flow as a picture that can be zoomed and moved.
import $ from 'jquery';
import type { FlowRow } from '../../data/workflow/item';
import { encodePath } from '../../platform/address';
import { baseAddress } from '../../platform/settings';
import { caption } from '../captions';
import { flow } from '../flow';
import { isException, messageOf } from '../send';
import { buildDialog, closeButton, part } from './builder';

async function makeZoomable(picture: HTMLElement): Promise<void> {
  const { zoom } = await import('../../lazy/zoom');
  zoom(picture);
}

/** The answer names the picture's file; an empty one means that there is none. */
export function openPreview(item: FlowRow): void {
  flow.previewFlow(item, (result) => {
    if (isException(result)) {
      $.alert(messageOf(result), 'danger');
      return;
    }
    const file = messageOf(result).trim();
    if (!file) return;
    $('#flowPreviewModal').remove();
    const body = $('<div id="divImage" class="flow-preview"></div>');
    const dialog = buildDialog({ id: 'flowPreviewModal', title: caption('preview'), parts: [body], buttons: [closeButton()] });
    const address = `${baseAddress()}/WorkflowFiles/PreView/${encodePath(file)}`;
    const picture = $('<img class="zoom">')
      .attr({ src: address, alt: `${item.FORM_PRESENT_CT ?? ''}` })
      .appendTo(part(dialog, 'divImage'));
    dialog.one('shown.bs.modal', () => void makeZoomable(picture[0])).modal('show');
  });
}
