// The floors of the house, from the ground up. A module imports from its own folder and from the floors below it.
const FLOORS = [
  ['platform'],
  ['data'],
  ['kit'],
  ['core'],
  ['controls'],
  ['designer'],
  ['settings', 'shell', 'workflow', 'variants', 'mobile', 'desktop', 'console'],
  ['bundles'],
];

/** `imports`: each module with those that it imports. */
export function refuseClimbing(imports) {
  const folder = (file) => file.split('/')[1];
  const floor = (file) => FLOORS.findIndex((names) => names.includes(folder(file)));
  for (const [file, others] of imports) {
    const wrong = others.find((other) => floor(other) >= floor(file) && folder(other) !== folder(file));
    if (wrong && floor(file) >= 0) throw new Error(`${file} imports ${wrong}, but imports point down: see CONTRIBUTING.md`);
  }
}
