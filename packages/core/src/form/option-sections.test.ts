/*
 * Checks that a section ends as soon as the group or its key changes.
 */
import { expect, test } from 'vitest';
import { sectionsOf } from './option-sections';

test('options of the same group that are not adjacent, or have different keys, form separate sections', () => {
  // "A:2" is group A with key 2, and undefined is an option without a group.
  const runs = ['A', 'A', undefined, 'A', 'A:2'].map((text, value) => {
    const [group, groupKey] = text?.split(':') ?? [];
    return { value, label: '', group, groupKey };
  });
  expect(sectionsOf(runs).map(({ group, options }) => `${group} ${options.length}`)).toEqual([
    'A 2',
    'null 1',
    'A 1',
    'A 1',
  ]);
});
