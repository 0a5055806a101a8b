// The end of lib.js, which only pages load that list their scripts themselves: the parts that such a page uses and does not know by name.
// They are written beside this script and wait until core.js has run.
const { src } = document.currentScript;
const uses = (controls) =>
  !document.body || controls.some((name) => document.querySelector(`.bootstrap-${name}, [data-options*="type:'${name}'"]`));
for (const [part, controls] of Object.entries(PARTS)) {
  if (uses(controls)) document.write(`<script src="${src.replace('lib.js', `${part}.js`)}"></script>`);
}
