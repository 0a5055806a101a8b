// The home area holds one thing at a time: the tiles of a menu level, or one framed page.
import $ from 'jquery';
import { noteChange } from '../../kit/doublePress';
import { showHomeTab } from './tabs';

export interface HomeTurn {
  /** Whether nothing else was opened in the home area since. */
  isCurrent(): boolean;
  /** Marks the area as waiting for its content. */
  wait(waiting: boolean): void;
  fill(...content: JQuery[]): void;
}

let turn = 0;

/** Empties the home area for the next content. */
export function clearHome(): HomeTurn {
  const mine = ++turn;
  const home = $('#home').empty().removeAttr('aria-busy');
  $(document.body).removeClass('page-open');
  showHomeTab();
  const isCurrent = (): boolean => mine === turn;
  return {
    isCurrent,
    wait: (waiting) => void (isCurrent() && home.attr('aria-busy', waiting ? 'true' : null)),
    fill(...content) {
      noteChange();
      home.empty().append(content);
    },
  };
}

/** The address that the open page's frame was given, or undefined while tiles are shown. */
export const framedAddress = (): string | undefined => $('#home > iframe').attr('src');
