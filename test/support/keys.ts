import { it } from 'vitest';
import { server } from 'vitest/browser';

/** Only this engine has a driver that presses keys. */
export const withKeys = it.runIf(server.browser === 'chromium');
