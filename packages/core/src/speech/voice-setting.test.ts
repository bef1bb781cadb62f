/*
 * Checks how a stored setting is matched against the voices on offer, and what becomes of an old
 * choice on the device. The first table runs the pure functions on a fixed catalogue. The second
 * answers each request by hand: first the read, with no setting, then the save, with the status of
 * the row.
 */
import { createHandSite } from '@velmora/test-kit/ai-agent/hand-site';
import { expect, test } from 'vitest';
import { readVoiceSettingMovingOldPick } from './old-voice-pick';
import { usableSetting, repairedSetting } from './voice-setting';

const named = (value: string) => ({ value, label: value });
/**
 * `silent` has no voices, so `north` is the first source that can be used.
 */
const sources = [
  { ...named('silent'), voices: [] },
  { ...named('north'), voices: ['anna', 'ben'].map(named) },
  { ...named('south'), voices: ['cleo'].map(named) },
];
const setting = (source: string, voice: string, speed: string) => ({ source, voice, speed });

// In the third row `south` does not have `gone`, so its first voice `cleo` is used and the speed
// stays. The first row needs no repair, because nothing was stored.
test.each([
  [null, setting('north', 'anna', 'standard'), false],
  [setting('north', 'ben', 'quick'), setting('north', 'ben', 'quick'), false],
  [setting('south', 'gone', 'slow'), setting('south', 'cleo', 'slow'), true],
  [setting('silent', 'cleo', 'warp'), setting('north', 'anna', 'standard'), true],
])('the stored setting %j is used as %j', (stored, usable, isRepaired) => {
  expect(usableSetting(sources, stored)).toEqual(usable);
  expect(repairedSetting(sources, stored)).toEqual(isRepaired ? usable : null);
  expect(repairedSetting([], stored)).toBeNull();
});

// After a 500 the error is thrown before the keys are forgotten, so both remain.
test.each([
  [200, setting('north', 'ben', 'standard'), 0],
  [422, null, 0],
  [500, 'failed', 2],
])(
  'what happens to an old choice on the device if saving it gives a %i',
  async (status, outcome, keysLeft) => {
    const site = createHandSite();
    // No speed is kept here, so the saved setting gets `standard`.
    const kept = new Map([
      ['voice-source', 'north'],
      ['voice', 'ben'],
    ]);
    const memory = {
      read: (key: string) => kept.get(key) ?? null,
      forget: (key: string) => kept.delete(key),
      write() {},
      keys: () => [],
    };
    const read = readVoiceSettingMovingOldPick(site.http, memory).catch(() => 'failed');

    (await site.next()).answer({ source: null, voice: null, speed: null });
    const save = await site.next();
    save.answer(save.json, status);
    expect(await read).toEqual(outcome);
    expect(kept.size).toBe(keysLeft);
  },
);
