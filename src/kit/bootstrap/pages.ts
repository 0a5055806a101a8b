// A list of pages is drawn anew after every read; the keyboard stays at the sign that it has pressed.

export function showPages(list: JQuery, entries: string | JQuery[]): void {
  const value = list.children().has(':focus-visible').attr('value');
  list.empty().append(entries as string);
  if (value === undefined) return;
  const same = list.children(`[value="${value}"]`).not('.disabled');
  (same.length ? same : list.children('.active')).find('a').trigger('focus');
}
