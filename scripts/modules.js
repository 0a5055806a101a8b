// The beginning of base.js: how the scripts of a page share their modules.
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
};
document.addEventListener('DOMContentLoaded', () => {
  for (const { script } of modules.waiting) console.error(`scripts/${script}.js does nothing: this page lacks a script that it needs.`);
});
