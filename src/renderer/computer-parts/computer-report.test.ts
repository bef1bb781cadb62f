/*
 * Drives createComputerReport with a fake bridge, timers moved by hand and an HTTP client whose
 * requests stay open until the test settles them. The length of `reports` is the number of
 * requests sent so far, and calling an entry settles that request, even long after its series was
 * stopped.
 */
import { type HttpClient, HttpError } from '@velmora/core/http/http-client';
import { createFakeDesktopBridge } from '@velmora/test-kit/fake-desktop-bridge';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { Companion } from './companion';
import { createComputerReport } from './computer-report';

/** Each report waits in `reports` until the test responds to it. */
async function start() {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());
  const bridge = createFakeDesktopBridge();
  const timers = createHandTimers();
  const reports: ((answer: object) => void)[] = [];
  const send = () =>
    new Promise((resolve, reject) => {
      // An Error makes the request fail. Other objects become the data of the response, next to
      // the id.
      reports.push((answer) =>
        answer instanceof Error ? reject(answer) : resolve({ data: { id: 'pc', ...answer } }),
      );
    });
  const report = createComputerReport({
    computer: bridge.desktop.computer,
    programWindows: bridge.desktop.programWindows,
    platform: 'windows',
    timers,
  });
  const told = { times: 0 };
  // Registered before the counting listener, so `told.times` grows only if this failure is caught.
  report.onReported(() => {
    throw new Error('The other listeners must still be called.');
  });
  report.onReported(() => (told.times += 1));
  const http = { json: send } as unknown as HttpClient;
  onTestFinished(report.companion({ http } as Parameters<Companion>[0]));
  // Lets the pending promises settle, so that the first report is already in `reports` when the
  // test begins.
  await timers.pass(0);

  async function setLastUsed(isLastUsed: boolean) {
    bridge.tell('programWindows', 'onLastUsedChange', isLastUsed);
    await timers.pass(0);
  }
  return { timers, reports, told, setLastUsed };
}

// The columns are the site's response, the wait in seconds and how often listeners are told.
// Anything but a positive number leads to 60 seconds, and a failed report tells nobody.
test.each([
  [{ report_again_in: 30 }, 30, 1],
  [{ report_again_in: 0 }, 60, 1],
  [{ report_again_in: -5 }, 60, 1],
  [{ report_again_in: '30' }, 60, 1],
  [{}, 60, 1],
  [new HttpError(500, 'Refused.'), 60, 0],
])('after %o the next report comes in %i seconds', async (answer, seconds, timesTold) => {
  const { timers, reports, told } = await start();
  reports[0]!(answer);
  // One millisecond before the end of the wait there is still one report. The next millisecond
  // sends the second.
  await timers.pass(seconds * 1000 - 1);
  expect([reports.length, told.times]).toEqual([1, timesTold]);
  await timers.pass(1);
  expect(reports).toHaveLength(2);
});

test('a report that ends after the person has left the window starts no second series of reports', async () => {
  const { timers, reports, told, setLastUsed } = await start();
  await setLastUsed(false);
  await setLastUsed(true);
  // The first report belongs to the stopped series, so it tells nobody and plans nothing. The
  // second tells the listener once and plans the third, which makes 3 reports and 1 call.
  for (const answer of reports) answer({});
  await timers.pass(60_000);
  expect([reports.length, told.times]).toEqual([3, 1]);

  reports[2]!({});
  await timers.pass(0);
  // The third report has planned a fourth, and leaving the window must cancel that timer.
  await setLastUsed(false);
  await timers.pass(600_000);
  expect(reports).toHaveLength(3);
});

test('a build that the site has refused never reports again', async () => {
  const { timers, reports, setLastUsed } = await start();
  reports[0]!(new HttpError(426, 'Refused.'));
  await timers.pass(600_000);
  await setLastUsed(false);
  // Coming back starts a new series, but the refusal is remembered across series.
  await setLastUsed(true);
  expect(reports).toHaveLength(1);
});
