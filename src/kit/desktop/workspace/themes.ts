// The colours that the user has chosen: a small sheet of each page, named by the theme, which the server writes from a cookie.
import { cookies } from '../../../platform/storage';

const DAYS = 365;

function* framesOf(page: Window): Generator<Window> {
  yield page;
  for (let index = 0; index < page.length; index++) yield* framesOf(page[index]);
}

function change(page: Window, theme: string): void {
  try {
    const link = page.document.getElementById('theme') as HTMLLinkElement;
    link.href = link.href.replace(/[^/]+(?=\.css)/, theme);
  } catch {
    // a page of another site, or one that has no themes
  }
}

/** Changes this page and all that it shows in frames. */
export function chooseTheme(cookie: string, theme: string): void {
  cookies.set(cookie, theme, DAYS);
  for (const page of framesOf(window)) change(page, theme);
}
