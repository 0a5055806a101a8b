import type { Reporter, TestCase, TestModule, Vitest } from 'vitest/node';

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

/** Longer than a test of pages takes with its second try, or an engine with its start. */
const LONGEST = 8 * 60_000;

/** Vitest waits for ever for a page that has crashed and kept its connection: a run from which nothing more comes is ended, and says where. */
export function watch(longest = LONGEST): Reporter {
  const running = new Set<TestModule>();
  let vitest: Vitest;
  let timer: NodeJS.Timeout | undefined;
  const giveUp = async (): Promise<void> => {
    const files = [...running];
    const places = files.map(({ project, relativeModuleId }) => `\n  ${project.name} ${relativeModuleId}`);
    console.error(`\nNo test has ended for ${longest / 60_000} minutes. Still waiting for:${places.join('')}`);
    process.exitCode = 1;
    await vitest.exit(true);
  };
  /** Files outside of pages end in time by themselves. */
  const look = () => ([...running].every(({ project }) => project.isBrowserEnabled()) ? giveUp() : goOn());
  const goOn = (): void => {
    clearTimeout(timer);
    timer = setTimeout(look, longest);
  };
  return {
    onInit(started) {
      vitest = started;
    },
    onTestRunStart: goOn,
    onTestModuleStart: (file) => void running.add(file),
    onTestCaseResult: goOn,
    onTestModuleEnd: (file) => void running.delete(file),
    onTestRunEnd: () => clearTimeout(timer),
  };
}
