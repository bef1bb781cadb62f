/*
 * Checks how card settings are cleaned when read, filtered by field type, merged after the dialog
 * and prepared for sending, and how prefixes and suffixes are shown. Entries go through the real
 * layout schema first, so the tests also cover that it lets odd values and unknown keys pass.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { appliedSettings, cardSettingsOf, settingsAsSent, settingsForCard } from './card-settings';
import { affixOf, pickedAffixes, withAffix } from './field-affix';
import { fieldLayoutEntryShape, type CardSettings } from './field-layout';

/**
 * `settings` is spread last, so a test can replace the `entry` token too.
 */
const entryOf = (settings: object) => v.parse(fieldLayoutEntryShape, { entry: 'field:1', ...settings });

// `later` stands for a setting that only a newer version of the program knows.
test.each<[object, object]>([
  [
    { prefix: ' $ ', suffix: '  ', required: 'yes', default_value: '　', later: [1] },
    { prefix: '$', later: [1] },
  ],
  [{ keeps_default_filter: true, default_filter: {} }, {}],
  [{ keeps_default_filter: true, default_filter: ['a'] }, {}],
  [{ default_value: [] }, {}],
  [{ default_value: null, prefix: 5 }, {}],
  [
    { default_value: 0, required: true },
    { default_value: 0, required: true },
  ],
  [{ default_value: ' 早 ' }, { default_value: ' 早 ' }],
  [
    { default_value: false, toString: 'a' },
    { default_value: false, toString: 'a' },
  ],
])('reads the settings of %j', (stored, settings) => {
  // `keeps_default_filter` disappears in the second and third cases because cleaning removes its
  // filter. The `toString` case proves that a key inherited by every object is not mistaken for a
  // known rule.
  expect(cardSettingsOf(entryOf(stored))).toEqual(settings);
});

test('a field uses the settings that suit its type, and has the others again when its type is changed back', () => {
  const settings = { prefix: '$', default_value: 'a', required: true, later: 1 } as CardSettings;
  // Joins the remaining keys, in their original order, so one text shows what was kept.
  const kept = (card: Parameters<typeof settingsForCard>[1]) =>
    Object.keys(settingsForCard(settings, card)).join(' ');
  const relation = { field: { type: 'relation' } };
  expect(kept({ field: { type: 'string' } })).toBe('prefix default_value required later');
  expect(kept(relation)).toBe('required later');
  expect(kept({ field: { type: 'newer' } })).toBe('later');
  expect(kept('content')).toBe('default_value required later');
  // Nothing was applied, so `required` and `later` are gone. Only the two settings that a relation
  // field refuses survive.
  expect(appliedSettings(settings, {}, relation)).toEqual({ prefix: '$', default_value: 'a' });
});

test('people are sent as their ids', () => {
  const lin = { id: 'lin', name: '林', avatarUrl: null };
  expect(settingsAsSent({ default_value: [lin, 'current_user'] })).toEqual({
    default_value: ['lin', 'current_user'],
  });
  // A record without an `id` is not a person and stays whole.
  expect(settingsAsSent({ default_value: { start: 'a', end: null } })).toEqual({
    default_value: { start: 'a', end: null },
  });
  expect(settingsAsSent({ default_filter: { any: ['lin'], people: [lin] } })).toEqual({
    default_filter: { any: ['lin'] },
  });
});

test('a prefix and a suffix are only shown for typed values', () => {
  const sides = { prefix: ' ', suffix: 'kg' };
  expect(affixOf(sides, { type: 'select' })).toBeNull();
  expect(withAffix('10', affixOf(sides, { type: 'number' }))).toBe('10kg');
  // The blank prefix leaves `field:2` without an affix, so it is missing from the result, as is
  // `title`, which has no entry.
  const layout = [entryOf(sides), entryOf({ entry: 'field:2', prefix: ' ' })];
  expect(pickedAffixes(['title', 'field:2', 'field:1'], layout)).toEqual([['field:1', '', 'kg']]);
});
