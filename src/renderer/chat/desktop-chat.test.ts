/*
 * Checks createDesktopChat and createDesktopPlatform with hand-made parts, without a main process.
 * The tests settle the alert flag themselves and read the effects, in order, from arrays that the
 * fakes push to. The parts are cast to their full types, so a fake holds only what these tests
 * touch.
 */
import type { FileUpload } from '@velmora/core/platform/platform-interfaces';
import { expect, test } from 'vitest';
import { createDesktopChat, type DesktopChatParts } from './desktop-chat';
import { createDesktopPlatform } from './desktop-platform';

/** A main process for which the test decides which window shows alerts. */
function alertingByHand() {
  // Both are placeholders. `change` is replaced when createDesktopChat subscribes, and `answer` at
  // once, because a promise runs its executor synchronously.
  let change = (_isAlerting: boolean) => {};
  let answer = (_isAlerting: boolean) => {};
  const isAlerting = new Promise<boolean>((resolve) => (answer = resolve));
  return {
    programWindows: {
      isAlerting: () => isAlerting,
      onAlertingChange(listener: (isAlerting: boolean) => void) {
        change = listener;
        return () => {};
      },
    } as DesktopChatParts['programWindows'],
    change: (isAlerting: boolean) => change(isAlerting),
    async answer(isAlerting: boolean) {
      answer(isAlerting);
      // Lets the `then` callback in followWindowFlag run, so that the caller sees the flag as it
      // is after the response.
      await Promise.resolve();
      await Promise.resolve();
    },
  };
}

const chatOver = (hand: ReturnType<typeof alertingByHand>, log: string[] = []) =>
  createDesktopChat(
    {
      siteAddress: 'https://site.example',
      window: { bringToFront: async () => void log.push('front') },
      programWindows: hand.programWindows,
    } as DesktopChatParts,
    (address) => log.push(`load ${address}`),
  );

test('the main process decides which window shows alerts, and a change counts more than the first response', async () => {
  const asked = alertingByHand();
  const first = chatOver(asked).pageParts;
  // Nobody has responded yet, so the window shows alerts by default.
  expect(first.alertsHere!()).toBe(true);
  await asked.answer(false);
  expect(first.alertsHere!()).toBe(false);

  const told = alertingByHand();
  const second = chatOver(told).pageParts;
  // The change arrives first and says true. The later response says false and is ignored, because
  // it is older.
  told.change(true);
  await told.answer(false);
  expect(second.alertsHere!()).toBe(true);
});

test('clicking an alert navigates inside the program if there is a shell, and otherwise loads the page', () => {
  const log: string[] = [];
  const chat = chatOver(alertingByHand(), log);
  chat.pageParts.openAddress('/conversation/1');
  chat.followTheRouter((address) => log.push(`move ${address}`));
  // The same chat now uses the shell's function, because openAddress reads `move` at each click.
  chat.pageParts.openAddress('/conversation/2');
  expect(log).toEqual(['front', 'load /conversation/1', 'front', 'move /conversation/2']);
});

test("links to the site's pages have the address at which people open the site, and downloads that of the program's requests", () => {
  const saved: string[] = [];
  const platformOf = (publicSiteAddress: string | null) =>
    createDesktopPlatform({
      siteAddress: 'https://site.example',
      publicSiteAddress,
      files: { saveFrom: async (address) => void saved.push(address) },
      fileUpload: {} as FileUpload,
      window: { regainKeyboard: async () => {} },
    });
  const people = platformOf('https://people.example');
  expect(people.sitePages!.address('/board/1')).toBe('https://people.example/board/1');
  // The origin stays that of the requests, even where a public address is set.
  expect(people.sitePages!.origin()).toBe('https://site.example');
  expect(platformOf(null).sitePages!.address('/board/1')).toBe('https://site.example/board/1');
  // saveAddress does not wait for the file, but it calls saveFrom synchronously, so `saved` is
  // filled before the next line.
  void people.fileDownload!.saveAddress({ address: '/files/a.pdf', name: 'a.pdf' });
  expect(saved).toEqual(['https://site.example/files/a.pdf']);
});
