// The way between the app's own pages. Each takes the place of the one before, so that none of them is left behind in the history.

let leaving = false;

/** Whether this page has already been sent to another one. */
export const isLeaving = (): boolean => leaving;

export function leaveFor(page: string): void {
  leaving = true;
  window.location.replace(page);
}

export const LOGON = 'index.html';
export const LOGON_AGAIN = 'index.html?relogin';
export const MAIN = 'main.html';
export const START = 'default.htm';
export const TIME_OUT = 'timeout.html';
