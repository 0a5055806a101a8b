// A web address inside the app: a bar that leads home, and the address in a frame below it.
import $ from 'jquery';
import { allowedFor, isPageAddress } from '../../platform/address';

export function startBrowserPage(): void {
  $(() => {
    const wanted = $.getParameter('url');
    const address = isPageAddress(wanted) ? wanted : 'about:blank';
    $('<iframe class="browser-frame">')
      .attr({ allow: allowedFor(address), src: address })
      .appendTo(document.body);
  });
}
