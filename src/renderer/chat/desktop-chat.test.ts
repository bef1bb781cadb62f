import type { FileUpload } from '@velmora/core/platform/platform-interfaces';
import { expect, test } from 'vitest';
import { createDesktopChat, type DesktopChatParts } from './desktop-chat';
import { createDesktopPlatform } from './desktop-platform';

/** A main process that names the Last-used Window when the test says so. */
function lastUsedByHand() {
  let change = (_isLastUsed: boolean) => {};
  let answer = (_isLastUsed: boolean) => {};
  const isLastUsed = new Promise<boolean>((resolve) => (answer = resolve));
  return {
    programWindows: {
      isLastUsed: () => isLastUsed,
      onLastUsedChange(listener: (isLastUsed: boolean) => void) {
        change = listener;
        return () => {};
      },
    } as DesktopChatParts['programWindows'],
    change: (isLastUsed: boolean) => change(isLastUsed),
    async answer(isLastUsed: boolean) {
      answer(isLastUsed);
      await Promise.resolve();
      await Promise.resolve();
    },
  };
}

const chatOver = (hand: ReturnType<typeof lastUsedByHand>, log: string[] = []) =>
  createDesktopChat(
    {
      siteAddress: 'https://site.example',
      window: { bringToFront: async () => void log.push('front') },
      programWindows: hand.programWindows,
    } as DesktopChatParts,
    (address) => log.push(`load ${address}`),
  );

test('alerts show in the Last-used Window, where a change counts more than the first answer', async () => {
  const asked = lastUsedByHand();
  const first = chatOver(asked).pageParts;
  expect(first.alertsHere!()).toBe(true);
  await asked.answer(false);
  expect(first.alertsHere!()).toBe(false);

  const told = lastUsedByHand();
  const second = chatOver(told).pageParts;
  told.change(true);
  await told.answer(false);
  expect(second.alertsHere!()).toBe(true);
});

test('a pressed alert moves inside the program once there is a shell, and loads the page before', () => {
  const log: string[] = [];
  const chat = chatOver(lastUsedByHand(), log);
  chat.pageParts.openAddress('/conversation/1');
  chat.followTheRouter((address) => log.push(`move ${address}`));
  chat.pageParts.openAddress('/conversation/2');
  expect(log).toEqual(['front', 'load /conversation/1', 'front', 'move /conversation/2']);
});

test("pages of the site have people's address, files and the origin that of the program", () => {
  const saved: string[] = [];
  const platformOf = (publicSiteAddress: string | null) =>
    createDesktopPlatform({
      siteAddress: 'https://site.example',
      publicSiteAddress,
      files: { saveFrom: async (address) => void saved.push(address) },
      fileUpload: {} as FileUpload,
      regainKeyboard: async () => {},
    });
  const people = platformOf('https://people.example');
  expect(people.sitePages!.address('/board/1')).toBe('https://people.example/board/1');
  expect(people.sitePages!.origin()).toBe('https://site.example');
  expect(platformOf(null).sitePages!.address('/board/1')).toBe('https://site.example/board/1');
  void people.fileDownload!.saveAddress({ address: '/files/a.pdf', name: 'a.pdf' });
  expect(saved).toEqual(['https://site.example/files/a.pdf']);
});
