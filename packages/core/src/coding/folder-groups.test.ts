/*
 * Checks how Environments are grouped by place and how coding conversations are assigned to them
 * and ordered. The fixtures are listed out of order, so the expected order can come only from the
 * sorting.
 */
import { conversationWith } from '@velmora/test-kit/chat-records';
import { expect, test } from 'vitest';
import type { Environment } from '../ai-agent/environments/environment';
import {
  codingConversationsIn,
  codingConversationsWithoutEnvironment,
  codingEnvironmentGroups,
} from './folder-groups';

/**
 * The name doubles as the id, so expected results can be read as names. A null computer makes a
 * Cloud Environment.
 */
const on = (computer_id: string | null, name: string, wsl_distribution: string | null = null) =>
  ({ id: name, name, kind: computer_id ? 'local' : 'cloud', computer_id, wsl_distribution }) as Environment;

const ENVIRONMENTS = [
  on('twin', 'f'),
  on('office', 'd 10'),
  on('office', 'd 2'),
  on(null, 'c'),
  on('here', 'b'),
  on('here', 'a', 'Linux'),
];
/**
 * Two computers are both called Desk. They must stay separate groups, because the key of a group
 * holds the computer's id.
 */
const COMPUTERS = Object.entries({ here: 'Home', office: 'Desk', twin: 'Desk' }).map(([id, name]) => ({
  id,
  name,
  platform: 'linux',
  reported_at: null,
}));

// With null, no computer counts as this one, so Home is sorted by name among the others.
test.each([
  ['here', ['這台電腦: a,b', '雲端: c', 'Desk: d 2,d 10', 'Desk: f']],
  [null, ['雲端: c', 'Desk: d 2,d 10', 'Desk: f', 'Home: a,b']],
])('on the computer %s, the Environments are grouped as %j', (thisComputerId, places) => {
  const groups = codingEnvironmentGroups(ENVIRONMENTS, COMPUTERS, [], { thisComputerId });
  expect(
    groups.map(
      ({ title, environments }) =>
        `${title}: ${environments.map(({ environment }) => environment.id).join()}`,
    ),
  ).toEqual(places);
});

test('conversations are listed under their Environment, the most recent first', () => {
  const coding = (id: string, work_folder_id: string | null, last_message_at: string, is_coding = true) =>
    conversationWith({ id, work_folder_id, last_message_at, is_coding });
  // 09:00+08:00 is 01:00 UTC, so `earlier` is the oldest although its text sorts last. The two
  // conversations with equal times are given in reverse, to show that a tie has a fixed order.
  const conversations = [
    coding('earlier', 'a', '2026-07-01T09:00:00+08:00'),
    coding('later 2', 'a', '2026-07-01T02:00:00Z'),
    coding('later 1', 'a', '2026-07-01T02:00:00Z'),
    coding('not coding', 'a', '2026-07-02T02:00:00Z', false),
    coding('not synced', 'z', '2026-07-02T02:00:00Z'),
    coding('deleted', null, '2026-07-02T02:00:00Z'),
  ];
  expect(codingConversationsIn('a', conversations).map(({ id }) => id)).toEqual([
    'later 1',
    'later 2',
    'earlier',
  ]);
  // `not synced` names an Environment that is not known here, which is not the same as having
  // none.
  expect(codingConversationsWithoutEnvironment(conversations).map(({ id }) => id)).toEqual(['deleted']);
});
