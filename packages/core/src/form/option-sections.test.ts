import { expect, test } from 'vitest';
import { sectionsOf } from './option-sections';

test('a group that comes again, or has another key, is a section of its own', () => {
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
