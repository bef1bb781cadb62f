/*
 * Checks that `chatConfigOf` turns an incomplete or malformed answer into a config with usable
 * values.
 */
import { expect, test } from 'vitest';
import { chatConfigOf } from './chat-config';

test('a field that is missing or has a wrong type gets its default', () => {
  const old = chatConfigOf({ currentUserId: 'lin' }, { initMessage: '你好' }, null);
  expect(old).toMatchObject({
    currentUserId: 'lin',
    initMessage: '你好',
    allThinkingLevels: [],
    features: [],
    workKinds: [],
    powersyncUrl: '',
    cloudEnvironments: false,
    unreadCount: 0,
  });
  // `toEqual` treats an undefined field like a missing one but would fail on null, so this proves
  // that the null token was converted.
  expect({ messageToken: old.messageToken, currentUserAvatarUrl: old.currentUserAvatarUrl }).toEqual({
    messageToken: undefined,
    currentUserAvatarUrl: undefined,
  });

  // The text 'true' is not the boolean, so the flag stays false. The number is dropped from the
  // features, and the site address loses its path and query.
  const odd = { cloudEnvironments: 'true', features: ['a', 1, 'b'], siteUrl: 'https://site.example/x?y' };
  expect(chatConfigOf(odd, {}, 'token')).toMatchObject({
    cloudEnvironments: false,
    features: ['a', 'b'],
    siteUrl: 'https://site.example',
    messageToken: 'token',
  });
  expect(chatConfigOf({ siteUrl: 'ftp://site.example' }, {}, null).siteUrl).toBeUndefined();
});
