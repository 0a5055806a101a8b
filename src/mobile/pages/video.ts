// Links to videos in grids and lists: a press plays the file over the page.
import $ from 'jquery';
import { encodePath } from '../../platform/address';
import { baseAddress } from '../../platform/settings';
import { kit } from '../control/kit';
import { tell } from '../texts/messages';

const CLOSE =
  '<a href="#" class="ui-btn-right" data-rel="back" data-role="button" data-icon="delete" data-iconpos="notext" title="Close">Close</a>';

function play(file: string, folder = '', volume = ''): void {
  const path = [folder, file].filter(Boolean).join('/');
  // The element throws on a volume outside 0 to 1, so "3" becomes 1 and "-1" becomes 0. Missing or
  // unreadable text gives 0, which plays without sound.
  const loud = Math.min(Math.max(Number(volume) || 0, 0), 1);
  const video = Object.assign(document.createElement('video'), { controls: true, autoplay: true, playsInline: true, volume: loud });
  video.className = 'popphoto';
  const popup = $('<div data-role="popup" class="ui-content"></div>').append(CLOSE, video);
  video.addEventListener('error', () => {
    // A video that was closed before its error arrived has nobody waiting for it.
    if (!video.isConnected) return;
    kit().closePopup(popup[0]);
    void tell(video.error?.message || file);
  });
  // Out of the page it falls silent, also where it hasn't begun yet.
  popup.on('popupclosed', () => {
    video.pause();
    popup.remove();
  });
  // In the page before src is set, so that the error handler finds the video connected.
  popup.appendTo(kit().activePage() ?? document.body);
  kit().openPopup(popup[0]);
  video.src = `${baseAddress()}/${encodePath(path)}`;
}

// Bound to the document, so links that a grid draws later work too. In HTML documents the selector
// ignores the case of the attribute's name.
$(document).on('click.video', 'a[mediaFileName]', (event) => {
  event.preventDefault();
  const link = event.currentTarget as HTMLElement;
  play(link.getAttribute('mediaFileName') ?? '', link.dataset.folder, link.dataset.volume);
});
