/*
 * Checks which Grant List a page takes over from its parent, and which agents the question before
 * a move names. Each test combines a draft with the fields of the page, which know only the place
 * `there`.
 */
import type { PermissionDraft } from '../permission/permission-draft';
import { GRANTEE_KINDS, grantOf } from '@velmora/test-kit/permission-records';
import { expect, test } from 'vitest';
import { pageFollowedList, pageSaveQuestion } from './page-follow';

const [chen, lin, wu] = ['chen', 'lin', 'wu'].map((id) => grantOf('user', id));
const [ownAgent, childAgent] = ['own', 'child'].map((id) => grantOf('agent', id));

const draftOf = (moves: boolean) =>
  ({
    moves,
    place: { value: 'there', label: '那裡', candidates: '' },
    owner: { id: 'lin', name: '林' },
    kinds: GRANTEE_KINDS,
    grants: [ownAgent],
    savedGrants: [ownAgent],
  }) as Partial<PermissionDraft> as PermissionDraft;

/**
 * The parent has chen now and would have lin and wu after the move, so the result shows which list
 * was used.
 */
const fieldsOf = (follows: boolean) => ({
  follows,
  parent_list: { title: '手冊', grants: [chen!], moved: { there: [lin!, wu!] } },
  other_lists_lose: { there: [childAgent!] },
});

// In the last case lin is left out because the draft names lin as the owner, so only wu remains.
test.each([
  ["the parent's list while nothing moves", false, false, [chen]],
  ["the draft's list for a page that followed already", true, true, [ownAgent]],
  ["the parent's list in the new place, without the owner", true, false, [wu]],
])('a page that uses another Grant List shows %s', (_name, moves, followed, grants) => {
  expect(pageFollowedList(draftOf(moves), fieldsOf(followed), true)).toEqual({ title: '手冊', grants });
});

test("a move names the agents that lose access, also those in the page's own list if it will use that of its parent", () => {
  // With `follows`, the page would use [wu], which lacks the page's own saved agent, so that agent
  // is lost as well.
  const losers = (follows: boolean) =>
    pageSaveQuestion(draftOf(true), fieldsOf(false), follows)?.losers.agent;
  expect([losers(false), losers(true)]).toEqual([[childAgent!.name], [ownAgent!.name, childAgent!.name]]);
  expect(pageSaveQuestion(draftOf(false), fieldsOf(false), false)).toBeNull();
});
