// Which solution a request belongs to. A session has one, which its user may change in another window; made pages name theirs in their address.
import type { Request } from 'express';
import { solutions } from './data/places.ts';
import type { Session } from './world.ts';

const named = (address = ''): string | undefined => {
  const wanted = URL.canParse(address, 'http://server') && new URL(address, 'http://server').searchParams.get('solution');
  return solutions.find(({ ID }) => ID === wanted)?.ID;
};

/** These come from a solution; whatever else is asked comes from one of them, or from the app. */
const PAGES = /^\/(main|client|bootstrap|semantic|report)\b/;

/** That of the page itself, or of the one that asks; else the session's. */
export function solutionOf({ method, path, originalUrl, headers }: Request, session?: Session): string {
  const page = method === 'GET' && PAGES.test(path) ? originalUrl : headers.referer;
  return named(page) ?? session?.solution ?? solutions[0].ID;
}
