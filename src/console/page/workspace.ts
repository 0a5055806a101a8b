// The console's workspace: who works here, in which tabs and colours, and the ways out.
import $ from 'jquery';
import { text } from '../../data/texts';
import { page } from '../../designer/support/page';
import { caption } from '../../designer/support/words';
import { alert } from '../../kit/desktop/messages';
import { holdsUnsaved, makeWorkspace } from '../../kit/desktop/workspace';
import { install } from './design';

/** The tab that the page itself holds; it always stays. */
export const HOME = 0;

export const workspace = makeWorkspace({
  themeCookie: 'theme',
  userLabel: ({ userName, designer }) => {
    // Only a `designer` that is exactly `true` gives the cloud user; a missing flag or another
    // truthy value gives the administrator.
    const type = designer === true ? `${text('cloud')}${text('user')}` : text('admin');
    return `${caption('user')}: ${userName}(${type.trim()})`;
  },
  // Either mark is enough: the `changed` flag in the panel's jQuery data, or what the kit itself
  // finds unsaved in it. The flag is looked at first and spares the second check.
  holdsUnsaved: (panel) => !!$(panel).data('changed') || holdsUnsaved(panel),
  tell: (message) => alert(message),
  afterLogoff: () => window.location.assign('../design'),
  logoffFailed: (request) => page.showError(request),
});

export const tabs = (): JQuery => $('#tabMain');

interface Theme {
  value: string;
}

const handlers = {
  onThemeComboboxSelect: ({ value }: Theme): void => workspace.chooseTheme(value),
  changePassword: (): void => workspace.changePassword(),
  logoff: (): void => workspace.logoff(),
};
install(handlers);

const { resizeLayout, changePasswordCallback } = workspace;
// These two are put on the global object as well, so code that doesn't import this module can call
// them by name.
Object.assign(globalThis, { resizeLayout, changePasswordCallback });

type Handlers = typeof handlers;

declare module './design' {
  interface Design extends Handlers {}
}
