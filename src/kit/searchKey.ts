// Enter in a field searches: whoever looks for something has his hands on the keyboard.

/** Binds the key in a form, as long as that is there to search. Fields that do something else at Enter come first. */
export function searchByEnter(form: JQuery, search: () => void, isSearch = (): boolean => true): void {
  form.off('keydown.searching').on('keydown.searching', 'input', (event) => {
    const field = event.target as HTMLInputElement;
    if (event.key !== 'Enter' || event.isDefaultPrevented() || event.originalEvent?.isComposing || !isSearch()) return;
    event.preventDefault(); // or the key would press the button that gets the keyboard back when a dialog closes
    if (event.originalEvent?.repeat) return; // still held from opening the form
    if (window.matchMedia('(pointer: coarse)').matches) field.blur(); // a phone's keyboard covers what is found
    search();
  });
}
