// The app's own folder, in which scripts/ stands. The pages that belong to the app lie there, wherever the page that asks does.

/** Known only while the script loads. */
const script = typeof document !== 'undefined' && document.currentScript instanceof HTMLScriptElement ? document.currentScript.src : '';

export const appPage = (name: string): string => (script ? new URL(`../${name}`, script).href : name);
