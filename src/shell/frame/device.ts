// Shows and hides the elements that are meant for one kind of device.
import $ from 'jquery';
import { leaveFor } from '../../kit/leaving';

const KINDS = ['android', 'blackberry', 'ios', 'windows'] as const;
type Kind = (typeof KINDS)[number];

const PATTERNS: Record<Kind | 'opera', RegExp> = {
  android: /Android/i,
  blackberry: /BlackBerry/i,
  ios: /iPhone|iPad|iPod/i,
  opera: /Opera Mini/i,
  windows: /IEMobile/i,
};

function showOnly(kind: Kind): void {
  for (const other of KINDS) $(`.show-${other}`).toggleClass('disabled', other !== kind);
  $('.show-download').addClass('disabled');
  if (kind !== 'android') $('.sidebar-scroll').css('right', 0);
  if (kind === 'android' || kind === 'ios') $('.set-today').addClass('mobile-date-correction');
}

/** Of several kinds that a user agent names, the last one's elements stay shown. */
export function detectDevice(agent = navigator.userAgent): void {
  if (!Object.values(PATTERNS).some((pattern) => pattern.test(agent))) {
    for (const kind of KINDS) $(`.show-${kind}`).addClass('disabled');
    $('.show-no-detection').removeClass('disabled');
  }
  if (PATTERNS.android.test(agent)) $('head').append('<meta name="theme-color" content="#000000">');
  for (const kind of KINDS) if (PATTERNS[kind].test(agent)) showOnly(kind);
}

/** An app that was put on the home screen keeps links to its own site in its own window. */
export function keepLinksInside(): void {
  if (!(navigator as { standalone?: boolean }).standalone) return;
  document.addEventListener('click', (event) => {
    const link = (event.target as Element).closest('a');
    if (!link?.href || event.defaultPrevented) return;
    if (/^http/.test(link.href) && !link.href.includes(window.location.host)) return;
    event.preventDefault();
    const isElsewhere = /^http/.test(link.href) && !link.getAttribute('href')?.startsWith('#');
    if (isElsewhere) leaveFor(link.href);
    else window.location.href = link.href;
  });
}
