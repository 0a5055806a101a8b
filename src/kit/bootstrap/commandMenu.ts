// The small menu of commands behind a button of a row or list item.
import $ from 'jquery';
import { noteChange } from '../doublePress';
import type { MenuCommand } from '../skin';

let close: (() => void) | undefined;

/** What the command opens gives the focus back to the menu's own button. */
function buttonOf({ text, icon, run }: MenuCommand, opener: HTMLElement): JQuery {
  const button = $('<button type="button" class="btn btn-default" role="menuitem"></button>').append($('<span></span>').text(text));
  if (icon) button.prepend(`<i class="glyphicon glyphicon-${icon}" aria-hidden="true"></i>`);
  return button.on('click', () => {
    close?.();
    opener.focus({ preventScroll: true });
    run();
  });
}

/** What a key does in the open menu; false for a key that is not the menu's. */
function press(key: string, buttons: HTMLElement[], opener: HTMLElement): boolean {
  const step = { ArrowDown: 1, ArrowUp: -1 }[key];
  if (step) buttons[(buttons.indexOf(document.activeElement as HTMLElement) + step + buttons.length) % buttons.length].focus();
  else if (key !== 'Escape') return false;
  else {
    close?.();
    opener.focus();
  }
  return true;
}

/** Opens a menu beside its button, or closes it there. It closes as soon as the focus or a touch goes elsewhere. */
export function toggleMenu(opener: HTMLElement, commands: readonly MenuCommand[], placement = 'auto left'): void {
  const isOpen = opener.getAttribute('aria-expanded') === 'true';
  close?.();
  if (isOpen) return;
  const menu = $('<div class="command-menu btn-group-vertical" role="menu"></div>').append(
    commands.map((command) => buttonOf(command, opener)),
  );
  const container = $(opener).closest('.modal').get(0) ?? 'body'; // what clips its rows does not clip the menu
  // The page kit's cleaner takes buttons out of texts; an element goes in as it is.
  const viewport = { selector: 'body', padding: 8 };
  // Without a fade: the page kit cannot take away, nor open again, what is still on its way.
  $(opener).popover({ content: menu, html: true, title: '', trigger: 'manual', animation: false, placement, container, viewport });
  const inside = (target: EventTarget | null): boolean => opener.contains(target as Node) || !!menu.get(0)?.contains(target as Node);
  close = () => {
    close = undefined;
    $(document).off('.commandmenu');
    opener.setAttribute('aria-expanded', 'false');
    $(opener).popover('destroy');
  };
  opener.setAttribute('aria-expanded', 'true');
  $(opener).popover('show');
  noteChange();
  const buttons = menu.children().get();
  buttons[0]?.focus({ preventScroll: true });
  $(document).on('mousedown.commandmenu touchstart.commandmenu', ({ target }) => {
    if (!inside(target)) close?.();
  });
  // Safari gives the focus not to a pressed button, but to what lies around it.
  $(document).on('focusin.commandmenu', ({ target }) => {
    if (!inside(target) && !target.contains(opener)) close?.();
  });
  menu.on('keydown', (event) => {
    if (!press(event.key, buttons, opener)) return;
    event.preventDefault();
    event.stopPropagation();
  });
}
