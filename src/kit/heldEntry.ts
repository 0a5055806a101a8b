// A drop-down list shows the value that it holds, also one that no entry has: nobody stores what he doesn't see.

/** Under which words each list has shown its value last. */
const known = new WeakMap<HTMLSelectElement, HTMLOptionElement>();

/** Before the entries go. */
export function noteEntry(select: HTMLSelectElement): void {
  const [entry] = select.selectedOptions;
  if (entry?.value) known.set(select, entry);
}

/** Chooses the entry of the value. One that is missing gets an entry of its own, until another value is set. */
export function chooseEntry(select: HTMLSelectElement, value: string): void {
  const held = select.querySelector<HTMLOptionElement>('[data-held]');
  if (held) known.set(select, held);
  held?.remove();
  select.value = value;
  if (!value || select.value === value) return;
  const before = known.get(select);
  const entry = new Option(before?.value === value ? before.text : value, value, false, true);
  entry.dataset.held = '';
  select.append(entry);
}
