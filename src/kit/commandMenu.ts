// The small menu of commands behind a button of a row or list item. It shows while the button, or the menu itself, has the focus.
import $ from 'jquery';

export interface Command {
  text: string;
  run(): void;
}

function buttons(commands: Command[], close: () => void): JQuery {
  const group = $('<div class="btn-group command-menu" role="group"></div>');
  for (const { text, run } of commands) {
    const button = $('<button type="button" class="btn btn-default"></button>').text(text).appendTo(group);
    button.on('click', (event) => {
      event.stopPropagation();
      close();
      run();
    });
  }
  // The press must not take the focus from the menu's button: that would close the menu before the click.
  return group.on('mousedown', (event) => event.preventDefault());
}

/**
 * Gives the buttons that match, now and later, a menu with the commands that `commands` names when it opens.
 * One plug-in serves them all.
 */
export function commandMenu(
  container: JQuery,
  selector: string,
  commands: (button: HTMLElement) => Command[],
  placement = 'auto left',
): void {
  let goesTo: EventTarget | null = null;
  container.off('.commandMenu');
  container.on('focusout.commandMenu', selector, (event) => {
    goesTo = (event as unknown as FocusEvent).relatedTarget;
  });
  container.on('hide.bs.popover.commandMenu', selector, (event) => {
    if (!$(goesTo as Element).closest('.command-menu').length) return;
    event.preventDefault();
    $(goesTo as Element)
      .closest('.popover')
      .one('focusout', () => $(event.target as Element).popover('hide'));
  });
  container.on('keydown.commandMenu', selector, ({ key, target }) => {
    if (key === 'Escape') $(target).popover('hide');
    if (key === 'Enter' || key === ' ') $(target).popover('show');
  });
  container.popover({
    selector,
    trigger: 'focus',
    placement,
    html: true,
    title: '',
    content(this: Element) {
      const button = this as HTMLElement;
      const close = (): void => {
        goesTo = null;
        $(button).popover('hide').trigger('blur');
      };
      return buttons(commands(button), close);
    },
  });
}
