// A typed text of several lines in an editor's window.
import $ from 'jquery';
import { linesAsGiven, plainLines } from '../../data/lines';
import { check } from '../../kit/desktop/fields/rules';
import { alert } from '../../kit/desktop/messages';

export interface LongText {
  area: JQuery;
  write(text: unknown): void;
  /** To the letter as it was written, while nobody changes it. */
  read(): string;
  /** Puts another text in its place; the user can take that back. */
  rewrite(text: string): void;
  /** Goes on when the text has no tag in it, and else tells. What is stored may have one: whoever has only looked is let go. */
  ifNoTag(then: () => void): void;
}

export function longText(label: string): LongText {
  const area = $('<textarea class="sql-text" spellcheck="false"></textarea>').attr('aria-label', label);
  const field = area[0] as HTMLTextAreaElement;
  let given = '';
  const read = (): string => linesAsGiven(given, field.value);
  return {
    area,
    read,
    write(text) {
      given = `${text ?? ''}`;
      field.value = given;
      field.setSelectionRange(0, 0);
    },
    rewrite(text) {
      if (text === read()) return;
      field.focus();
      field.select();
      if (!document.execCommand(text ? 'insertText' : 'delete', false, plainLines(text))) field.value = text;
    },
    ifNoTag(then) {
      const fault = read() === given ? '' : check('crossSiteScript', read());
      if (fault) void alert(fault, { title: 'Error', icon: 'error' });
      else then();
    },
  };
}
