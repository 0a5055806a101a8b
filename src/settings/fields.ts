// The fields of a form by their names or IDs; a page may lack any of them.

export type Field = HTMLInputElement | HTMLSelectElement;

export const byId = <T extends HTMLElement = HTMLElement>(id: string): T | null => document.getElementById(id) as T | null;

export const fieldOf = (form: HTMLElement, name: string): Field | null =>
  form.querySelector<Field>(`input[name="${name}"], select[name="${name}"]`) ?? form.querySelector<Field>(`input#${name}, select#${name}`);

export const readField = (form: HTMLElement, name: string): string => fieldOf(form, name)?.value ?? '';
