// Small behaviours that the page's markup asks for by class: ripples, folds, and elements that a tap hides.
import $ from 'jquery';

const SLIDE = 250;
const RIPPLE = 800;

/** A light circle that spreads from the touched point. */
export function ripple(this: HTMLElement, { pageX = 0, pageY = 0 }: { pageX?: number; pageY?: number }): void {
  const { left, top } = $(this).offset() ?? { left: 0, top: 0 };
  const side = $(this).height() ?? 0;
  const circle = $('<div class="button-effect">').css({
    width: side,
    height: side,
    left: pageX - left - side / 2,
    top: pageY - top - side / 2,
    background: 'rgba(255,255,255,0.5)',
  });
  circle.appendTo(this);
  setTimeout(() => circle.remove(), RIPPLE);
}

const RIPPLED = '.button, .icon, .footer-menu-item i, .footer-menu-controls a, .mobileui-home a i';

/** What a tap does on elements of these classes; the tap does nothing else. */
const taps: Record<string, (block: JQuery) => void> = {
  '.tap-hide': (block) => void block.slideUp(),
  '.activate-toggle': (block) => {
    const parent = block.parent();
    parent.find('.toggle-content').slideToggle(SLIDE);
    for (const input of parent.find('input').get()) input.checked = !input.checked;
    parent.find('.toggle-45').toggleClass('rotate-45 color-red-dark');
    parent.find('.toggle-180').toggleClass('rotate-180 color-red-dark');
  },
  '.accordion-item': (block) => {
    block.find('.accordion-content').slideToggle(SLIDE);
    block.find('i').toggleClass('rotate-135 color-red-dark');
  },
  '.dropdown-toggle': (block) => {
    block.parent().find('.dropdown-content').slideToggle(SLIDE);
    block.find('i').last().toggleClass('rotate-135');
  },
};

export function startBlocks(): void {
  $(RIPPLED).on('click', ripple);
  for (const [selector, tap] of Object.entries(taps)) {
    $(selector).on('click', function () {
      tap($(this));
      return false;
    });
  }
}
