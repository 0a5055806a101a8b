/*
 * Checks what guardPage does with requests and with the page once localStorage names another user.
 * It is installed a single time for the module, over mocks for the question, the silent renewal
 * and both manners, so its flags, open question and waiting requests pass from one test to the
 * next. Putting demo back before each test closes a question that the last one left open.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { noteLogon } from '../data/reader';
import { patience } from '../platform/leaving';
import { send, sendOnLeaving } from '../platform/requests';
import { guardPage, manners } from './guard';

const place = ['DW_CRUD', 'SOLUTION1'] as const;
const [database, solution] = place;

/** Another window logs somebody on; the device may know somebody else for its silent log-ons. */
function logOnBeside(user: string, userID = user): void {
  Object.assign(localStorage, { logon: JSON.stringify([user, ...place]), userID, database, solution });
  // Browsers send storage events only to windows other than the one that wrote, so the test has to
  // send its own.
  window.dispatchEvent(new Event('storage'));
}

const end = vi.fn();
const askWho = vi.fn(() => end);
const renew = vi.fn();
const steps = { startAfresh: vi.fn(), isInUse: vi.fn(() => true) };
Object.assign(manners, steps);
patience.moment = 0;
guardPage(async () => ({ askWho }), renew);

beforeEach(() => {
  logOnBeside('demo');
  noteLogon();
  vi.clearAllMocks();
});

const request = (sync = false) => {
  const steps = { success: vi.fn(), failure: vi.fn() };
  send('/handler/readConfig.ashx', { mode: 'minVersion' }, { sync, ...steps, failure: steps.failure });
  return steps;
};

it('who has typed something is asked who goes on, and nothing goes out before he is back', async () => {
  const sent = vi.spyOn(XMLHttpRequest.prototype, 'send');
  const beacon = vi.spyOn(navigator, 'sendBeacon');
  logOnBeside('anna');
  await vi.waitFor(() => expect(askWho).toHaveBeenCalledOnce());
  const late = request();
  // A synchronous request is not kept for later: it fails at once with the guard's 401.
  expect(request(true).failure).toHaveBeenCalledWith(expect.objectContaining({ status: 401 }), 'error');
  sendOnLeaving('/handler/readConfig.ashx', { mode: 'logout' });
  // A third user, while the question is open, must neither bring a second one nor end the first.
  logOnBeside('carl');
  expect([sent.mock.calls, beacon.mock.calls, askWho.mock.calls.length, end.mock.calls]).toEqual([[], [], 1, []]);
  logOnBeside('demo');
  await vi.waitFor(() => expect([end.mock.calls.length, late.failure.mock.calls.length + late.success.mock.calls.length]).toEqual([1, 1]));
  expect(sent).toHaveBeenCalledOnce();
});

it('a page on which nothing was typed begins afresh, once for all that a log-on writes', async () => {
  steps.isInUse.mockReturnValue(false);
  const begun = (): number => steps.startAfresh.mock.calls.length;
  for (let written = 0; written < 3; written++) logOnBeside('anna');
  expect([begun(), askWho.mock.calls.length]).toEqual([1, 0]);
  // While a fresh start is under way, look returns early. Each try therefore logs on again, and
  // the first one after that flag falls makes the count 2.
  await vi.waitFor(() => {
    logOnBeside('anna'); // the page still stands
    expect(begun()).toBe(2);
  });
  steps.isInUse.mockReturnValue(true);
  await vi.waitFor(() => {
    logOnBeside('anna');
    expect(askWho).toHaveBeenCalled();
  });
});

it("after a developer's log-on the device's own user is logged on again as soon as something goes out, and asked only where that fails", async () => {
  logOnBeside('anna', 'demo');
  renew.mockImplementationOnce((_sync, done) => {
    noteLogon();
    done();
  });
  // The renewal finishes within the first request, so the second finds the page's user back and
  // renew runs once for both.
  const sent = [request(), request()];
  await vi.waitFor(() => expect(sent.map(({ failure, success }) => failure.mock.calls.length + success.mock.calls.length)).toEqual([1, 1]));
  expect([renew.mock.calls.length, askWho.mock.calls.length]).toEqual([1, 0]);

  logOnBeside('anna', 'demo');
  // Whatever truthy value done gets counts as a refusal and leads to the question.
  renew.mockImplementationOnce((_sync, done) => done({ message: 'Locked' }));
  request();
  await vi.waitFor(() => expect(askWho).toHaveBeenCalledOnce());
});
