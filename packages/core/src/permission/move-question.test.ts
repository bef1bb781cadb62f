/*
 * Follows one sample draft, a move to 私人, through the questions and the line shown before it is
 * saved. The losers are found by comparing `savedGrants` with the list that will be sent, and each
 * test changes only the part of the draft it is about.
 */
import { GRANTEE_KINDS, grantOf } from '@velmora/test-kit/permission-records';
import { expect, test } from 'vitest';
import {
  droppedByMove,
  executorMoveQuestion,
  moveQuestion,
  placeGroupsHeldToEdit,
  type MovingDraft,
} from './move-question';
import { keptListLine } from './move-words';

const agent = grantOf('agent', '1', '助理');
/**
 * The name holds an invisible zero-width space, which the question must spell out as `[U+200B]`.
 */
const workflow = grantOf('workflow', '1', '週\u200B報');
const projectAgents = grantOf('project_agents', '1', '專案的');
const privateAgents = grantOf('private_agents', '1', '私人的', ['edit']);
const [person, role] = [grantOf('user', '1', '小明'), grantOf('role', '1', '設計')];

/**
 * Of the six saved rows, `role`, `workflow` and `projectAgents` are missing from `grants`.
 */
const draft: MovingDraft = {
  moves: true,
  handsOver: false,
  place: { value: 'private', label: '私人', candidates: '', grants: [person, agent, privateAgents] },
  kinds: GRANTEE_KINDS,
  savedGrants: [person, role, agent, workflow, projectAgents, privateAgents],
  grants: [person, agent, privateAgents],
};

test('a move names the agents and workflows that are no longer in the sent list', () => {
  expect(moveQuestion({ ...draft, moves: false, handsOver: true })).toBeNull();
  // 設計 is dropped as well, but a role is not named here.
  expect(moveQuestion(draft)).toEqual({
    destination: '私人',
    losers: { agent: ['專案的'], workflow: ['週[U+200B]報'] },
  });
  // Handing over also costs `privateAgents` its access, though it is still in `grants`.
  expect(moveQuestion({ ...draft, handsOver: true })?.losers.agent).toEqual(['專案的', '私人的']);
});

test('a move that replaces the list names each listed agent and workflow once', () => {
  // Without a new place there is nothing to ask.
  expect(executorMoveQuestion({ name: 'x' }, draft)).toBeNull();
  expect(executorMoveQuestion({ place: 'private' }, draft)?.losers).toEqual({
    agent: ['專案的', '助理'],
    workflow: ['週[U+200B]報'],
  });
});

test('a move that keeps the list tells what it adds and who loses access', () => {
  const dropped = droppedByMove(draft, [role, workflow, grantOf('role', '2', '門市')]);
  expect(keptListLine('清單', '私人', dropped, placeGroupsHeldToEdit(draft, draft.grants))).toBe(
    '清單會保留可以放到「私人」的對象，並加上「私人的」，都是「編輯」。這些對象不能放到「私人」，會從清單拿掉：設計、門市。',
  );
  // The group now has only `view` and the draft does not move, so both optional parts of the line
  // disappear.
  const groups = placeGroupsHeldToEdit(draft, [{ ...privateAgents, words: ['view'] }]);
  expect(keptListLine('清單', '私人', droppedByMove({ ...draft, moves: false }), groups)).toBe(
    '清單會保留可以放到「私人」的對象。',
  );
});
