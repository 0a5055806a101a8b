// Style sheets that come with a lazily loaded part.

/** Loads a sheet of the app's `styles` folder once; a page without it is still usable. `from` is the address of the part's script. */
export function loadSheet(name: string, from: string): Promise<void> {
  const { href } = new URL(`../../styles/${name}.css`, from);
  if ([...document.styleSheets].some((sheet) => sheet.href === href)) return Promise.resolve();
  return new Promise((done) => {
    const link = Object.assign(document.createElement('link'), { rel: 'stylesheet', href, onload: () => done(), onerror: () => done() });
    document.head.append(link);
  });
}
