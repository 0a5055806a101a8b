// What a press on a link does, unless the page's own script has taken it; and the field in use stays in view.
import $ from 'jquery';
import { askToLeave, changePage, goBack, leaveFor } from './changes';
import { closePopup, openPopup } from './popups';

const staysBeside = (link: HTMLAnchorElement): boolean =>
  link.hasAttribute('download') || !['', '_self'].includes(link.target) || !/^https?:$/.test(link.protocol);

$(document).on('click.links', 'a, [data-rel="back"]', (event) => {
  const link: HTMLAnchorElement = event.currentTarget;
  const href = link.getAttribute('href');
  if (event.isDefaultPrevented() || event.ctrlKey || event.metaKey || event.shiftKey) return;
  if (link.dataset.rel === 'back') {
    event.preventDefault();
    const around = $(link).closest<HTMLElement>('.ui-popup-active')[0];
    if (around) closePopup(around);
    else goBack();
    return;
  }
  if (href === null || staysBeside(link)) return;
  if (link.relList.contains('external')) {
    const asked = askToLeave();
    if (!asked && navigator.onLine) return;
    event.preventDefault();
    void Promise.resolve(asked ?? true).then((agreed) => (agreed ? leaveFor(link.href) : undefined));
    return;
  }
  event.preventDefault();
  const popup = $('[data-role="popup"]')
    .get()
    .find(({ id }) => id && href === `#${id}`);
  const { transition, direction } = link.dataset;
  if (popup) openPopup(popup, { near: link });
  else if (href !== '#') changePage(href, { transition, isReverse: direction === 'reverse' });
});

/** A keyboard takes half of the screen from the page, and what fits the page to the screen moves the field away. */
function keepFieldInView(): void {
  const field = document.activeElement;
  if (field?.matches('input, textarea, select')) window.requestAnimationFrame(() => field.scrollIntoView({ block: 'nearest' }));
}
window.addEventListener('resize', keepFieldInView);
window.visualViewport?.addEventListener('resize', keepFieldInView);
