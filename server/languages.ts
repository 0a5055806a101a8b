// In which language somebody asks, and what he reads in it.
import type { Request } from 'express';
import type { Captions } from './data/menus.ts';

export function cookie(header: string | undefined, name: string): string | undefined {
  const found = header?.split(/; */).find((part) => part.startsWith(`${name}=`));
  return found && decodeURIComponent(found.slice(name.length + 1));
}

/** What the user has chosen, where a page has said so, else the browser's first language. */
export const languageOf = (request: Request): string => cookie(request.headers.cookie, 'language') || request.acceptsLanguages()[0] || '';

export function inLanguage([english, traditional, simplified]: Readonly<Captions>, language: string): string {
  if (/^zh-(tw|hk|hant)/i.test(language)) return traditional;
  return /^zh/i.test(language) ? simplified : english;
}
