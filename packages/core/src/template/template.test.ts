import { expect, test } from 'vitest';
import { templateCardsShown } from './template-cards';
import { goodRatingRateOf, withHeldTemplateRating } from './template-rating';
import type { TemplateSource } from './template-records';
import { templateSyncState } from './template-sync';
import { templateNumbersLine, templateNumbersWords, templateOwnerWord } from './template-words';

test('the share of good ratings is a whole percentage, and a half is rounded up', () => {
  expect([
    goodRatingRateOf(1, 7),
    goodRatingRateOf(1, 2),
    goodRatingRateOf(2, 1),
    goodRatingRateOf(0, 0),
  ]).toEqual([13, 33, 67, null]);
});

test('a card shows how often its template was used and when it changed, and its owner also sees the number of ratings', () => {
  expect(templateNumbersLine({ adoption_count: 2 })).toBeNull();
  expect(templateNumbersLine({ adoption_count: 0, template_updated_on: '2026-07-01' })).toBe(
    '尚無評價 · 採用 0 次 · 更新於 2026-07-01',
  );
  expect(
    templateNumbersWords({
      adoption_count: 2,
      good_rating_count: 0,
      bad_rating_count: 1,
      good_rating_rate: 0,
    }),
  ).toBe('採用 2 次 · 好評 0 · 差評 1 · 好評率 0%');
  expect(['', 'A1'].map((owner_code) => templateOwnerWord({ owner_code, owner_name: '林' }))).toEqual([
    '林',
    'A1',
  ]);
});

test('the response to a save does not replace the rating in the list', () => {
  const source: TemplateSource = { listing_id: '1', name: '', owner_name: '', is_shared: true };
  const saved = {
    id: 'a',
    template_source: { ...source, is_synced: true, my_rating: 'good' as const, bad_rating_count: 4 },
  };
  const held = { ...source, is_synced: false, my_rating: null };
  expect(withHeldTemplateRating({ template_source: held }, saved).template_source).toEqual({
    ...saved.template_source,
    my_rating: null,
  });
  expect(withHeldTemplateRating({ template_source: { ...held, listing_id: '2' } }, saved)).toBe(saved);
  expect(withHeldTemplateRating(undefined, saved)).toBe(saved);
});

test.each([
  [{ is_shared: true, is_synced: false }, true, 'ready'],
  [{ is_shared: true, is_synced: true }, true, 'synced'],
  [{ is_shared: true, is_synced: false }, false, 'none'],
  [{ is_shared: false, is_synced: false }, true, 'none'],
  [{ is_shared: true }, true, 'none'],
])('同步 of %o for an editor (%s) is %s', (source, mayEdit, state) => {
  expect(templateSyncState(source, mayEdit)).toBe(state);
});

test('a search includes names and descriptions, and never hides the picked card', () => {
  const cards = [
    { id: 'a', name: 'weekly', description: '' },
    { id: 'b', name: '', description: 'A Week' },
    { id: 'c', name: '盤點', description: '' },
  ];
  const shown = (query: string, pickedId: string | null = null) =>
    templateCardsShown(cards, query, pickedId)
      .map(({ id }) => id)
      .join('');
  expect([shown('\u3000WEEK '), shown('  '), shown('none', 'c')]).toEqual(['ab', 'abc', 'c']);
});
