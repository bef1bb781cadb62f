/*
 * Checks which Grant List counts for a row, what a save of its permissions sends and how its share
 * link is built, by calling the helpers directly with plain data.
 */
import { expect, test } from 'vitest';
import { followSaveBody } from '../../permission/follow-save-body';
import { rowFollows, rowFollowedList } from './row-follow';
import { rowShareAddress } from './row-share';

const list = [{ kind: 'user', id: 'may', name: 'May', words: ['view'] }];
const fields = { follows: true, followed_list: { title: '書', grants: list } };

test('a row counts as having its own Grant List until its permissions are read', () => {
  // The first argument wins over the fields that were read: null leaves the answer to them, while
  // false holds although they say true.
  expect([rowFollows(null, null), rowFollows(null, fields), rowFollows(false, fields)]).toEqual([
    false,
    true,
    false,
  ]);
  // The table name that is passed in replaces the title that was read, 書目 over 書, and a null name
  // falls back to that title.
  expect(rowFollowedList(fields, true, '書目')).toEqual({ title: '書目', grants: list });
  expect(rowFollowedList(fields, true, null)?.title).toBe('書');
  expect(rowFollowedList(fields, false, '書目')).toBeNull();
  expect(rowFollowedList({ ...fields, followed_list: null }, true, '書目')).toBeNull();
});

test('a row that uses the Grant List of its table sends no list, but does send a new owner', () => {
  const grants = [{ kind: 'user', id: 'may', words: ['view'] }];
  expect(followSaveBody({ grants, owner_id: 'may' }, true)).toEqual({ owner_id: 'may', follows: true });
  expect(followSaveBody({ grants }, false)).toEqual({ grants, follows: false });
});

test('the link of a row contains its view', () => {
  const view = { kind: 'board', id: 'v' } as const;
  expect(rowShareAddress(view, 'r')).toBe('/board-share/v/data/r');
  expect(rowShareAddress(view, 'r', 'https://site')).toBe('https://site/board-share/v/data/r');
});
