import { expect, test } from 'vitest';
import { mergedList, mergedRecord } from './merged-list';

test('saving a list keeps the entries that others added or removed while the form was open', () => {
  const lists = { before: ['a', 'b', 'left'], changed: ['b', 'left', 'new'], newest: ['a', 'b', 'joined'] };
  expect(mergedList(lists, String)).toEqual(['b', 'new', 'joined']);
});

test('an entry that was changed here is kept, even if another window removed it', () => {
  const before = { mine: '1', theirs: '1', gone: '1' };
  const newest = { theirs: '2', added: '2' };
  expect(mergedRecord({ before, changed: { ...before, mine: '3' }, newest })).toEqual({
    mine: '3',
    theirs: '2',
    added: '2',
  });
});
