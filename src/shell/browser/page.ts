// A web address inside the app: a bar that leads home, and the address in a frame below it.
import $ from 'jquery';
import { isPageAddress } from '../../platform/address';

export function startBrowserPage(): void {
  $(() => {
    const address = $.getParameter('url');
    const frame = $('<iframe class="browser-frame" allow="camera; microphone; geolocation">');
    $(document.body).append(frame.attr('src', isPageAddress(address) ? address : 'about:blank'));
  });
}
