import { expect, test } from 'vitest';
import { mergedList, mergedRecord } from './merged-list';

test('a save of a list keeps who joined and who left while its form was open', () => {
  const lists = { before: ['a', 'b', 'left'], changed: ['b', 'left', 'new'], newest: ['a', 'b', 'joined'] };
  expect(mergedList(lists, String)).toEqual(['b', 'new', 'joined']);
});

test('an entry that was changed here stays as it is here, even if another window took it out', () => {
  const before = { mine: '1', theirs: '1', gone: '1' };
  const newest = { theirs: '2', added: '2' };
  expect(mergedRecord({ before, changed: { ...before, mine: '3' }, newest })).toEqual({
    mine: '3',
    theirs: '2',
    added: '2',
  });
});
