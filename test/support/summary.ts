import type { Reporter, TestCase } from 'vitest/node';

/** Where a test is, and what it said when it failed. */
function told(test: TestCase): string {
  const [error] = test.result().errors ?? [];
  const place = error?.stacks?.[0];
  const reason = `${error?.message}`.split('\n')[0] + (place ? ` (line ${place.line})` : '');
  return `  ${test.project.name} ${test.module.relativeModuleId} > ${test.fullName}\n    ${reason}`;
}

/** The end of a test run: what passed only when it ran again, the engines that are `missing` on this machine, and the plain count. */
export const summary = (missing: string[]): Reporter => ({
  onTestRunEnd(files) {
    const tests = files.flatMap((file) => [...file.children.allTests()]);
    const count = (state: string) => tests.filter((test) => test.result().state === state).length;
    const unsteady = tests.filter((test) => test.diagnostic()?.flaky);
    if (unsteady.length) console.log(`\nUnsteady, passed only when run again:\n${unsteady.map(told).join('\n')}`);
    if (missing.length && files.some(({ project }) => project.isBrowserEnabled()))
      console.log(`\nNot tested in ${missing.join(' and ')}: not installed here.`);
    console.log(`\n${count('passed')} passed, ${count('failed')} failed, ${count('skipped')} skipped`);
  },
});
