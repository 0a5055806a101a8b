// A list of pages is drawn anew after every read; the keyboard stays at the sign that it has pressed.

/** What can be pressed of an entry: its link, or itself. */
const pressed = (entry: JQuery): JQuery => entry.find('a').addBack('button');

export function showPages(list: JQuery, entries: string | JQuery[]): void {
  const value = list.find(':focus-visible').closest('[value]').attr('value');
  list.empty().append(entries as string);
  if (value === undefined) return;
  const same = list.children(`[value="${value}"]`).not('.disabled');
  pressed(same.length ? same : list.children('.active')).trigger('focus');
}
