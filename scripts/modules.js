// The beginning of base.js: how the scripts of a page share their modules.
const { src } = document.currentScript;
const failures = {};

globalThis.modules = {
  given: {},
  waiting: [],
  give(more) {
    Object.assign(this.given, more);
    for (const run of this.waiting.splice(0)) run();
  },
  /** Runs a script now, or once the scripts that it needs have run. */
  run(name, needed, script) {
    if (needed.every((number) => number in this.given)) script();
    else this.waiting.push(Object.assign(() => this.run(name, needed, script), { script: name }));
  },
  /** Brings a part of this release. Some browsers keep a failure for good, so that the next try needs an address of its own. */
  load(name) {
    const tries = failures[name] ?? 0;
    return import(`${src.replace('base.js', `lazy/${name}.js`)}#${tries}`).catch((error) => {
      failures[name] = tries + 1;
      throw error;
    });
  },
};
document.addEventListener('DOMContentLoaded', () => {
  for (const { script } of modules.waiting) console.error(`scripts/${script}.js does nothing: this page lacks a script that it needs.`);
});
