// The page's frame: what makes this page out of the workspace that it has in common with others.
import { text } from '../../data/texts';
import { workspace } from '../../kit/desktop/workspace';

/** What the page in a tab says of itself; one of another site, or without an answer, holds nothing. */
export function holdsUnsaved(panel: HTMLElement): boolean {
  const [frame] = panel.getElementsByTagName('iframe');
  try {
    return (frame?.contentWindow as { hasUnsaved?(): boolean } | null)?.hasUnsaved?.() === true;
  } catch {
    return false;
  }
}

export const place = workspace({
  themeCookie: 'mainTheme',
  userLabel: ({ userName }) => `${text('user').trim()}: ${userName ?? ''}`,
  holdsUnsaved,
  tell: (message) => window.alert(message),
  afterLogoff: () => window.location.reload(),
});
