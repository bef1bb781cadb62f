/*
 * Tests the rules for a conversation's title, its admins and members, and the choices made when
 * starting a chat. The records are built in memory, and 'me' is the signed-in person in the title
 * and avatar cases.
 */
import { conversationWith, participantWith } from '@velmora/test-kit/chat-records';
import { expect, test } from 'vitest';
import { channelAdminIds, channelMemberIds, withParticipantToggled } from './channel-editing';
import type { Conversation } from './conversation';
import { getDisplayTitle } from './display-title';
import { mayCreateChat, NEW_CHAT_START, withKindPicked, withPeopleTicked } from './new-chat-choice';
import { getGroupAvatarParticipants, isConversationAdmin } from './participants';

const me = participantWith('me', '我');
/**
 * The ids come from the position, p0, p1 and so on, so two calls within one conversation would
 * repeat them.
 */
const named = (...names: string[]) => names.map((name, index) => participantWith(`p${index}`, name));
/**
 * The workflow has the admin role on purpose, so the tests show that its type excludes it whatever
 * its role.
 */
const workflow = participantWith('w', '週報', { participant_type: 'workflow', role: 'admin' });

// The long group case skips the workflow, the person and the blank name, then stops after three
// names, which leaves out D. If no other member has a name, a group shows the person's own, while
// a one-on-one chat gets the general words.
test.each<[Partial<Conversation>, string]>([
  [{ title: '木作', participants: named('A') }, '木作'],
  [{ participants: [me, ...named('A')] }, 'A'],
  [{ participants: [me, ...named('')] }, '內部對話'],
  [{ is_group: true, participants: [workflow, me, ...named('A', '', 'B', 'C', 'D')] }, 'A, B, C'],
  [{ is_group: true, participants: [me, ...named('')] }, '我'],
  [{ is_group: true }, '內部對話'],
  [{ type: 'external', external_platform: 'facebook' }, 'FACEBOOK 客戶'],
  [{ type: 'external' }, '外部 客戶'],
  [{ type: 'ai', custom_agent_id: 'a1' }, '會計'],
])('the title of a conversation (%#)', (fields, title) => {
  expect(getDisplayTitle(conversationWith(fields), [{ id: 'a1', name: '會計' }], 'me')).toBe(title);
});

test('the creator of a group stays an admin after giving up the role, and a workflow never is one', () => {
  // This admin comes last in both the list and the alphabet, so the first place among the avatars
  // below can only come from the role.
  const admin = participantWith('boss', 'Z', { role: 'admin' });
  const group = conversationWith({
    is_group: true,
    creator_id: 'me',
    participants: [me, workflow, ...named('A', 'B', 'C'), admin],
  });
  expect(channelAdminIds(group)).toEqual(['me', 'boss']);
  // As both creator and admin, 'boss' would be listed twice if duplicates were kept.
  expect(channelAdminIds({ ...group, creator_id: 'boss' })).toEqual(['boss']);
  expect(['me', 'boss', 'p0', 'w'].map((id) => isConversationAdmin(group, id))).toEqual([
    true,
    true,
    false,
    false,
  ]);
  expect(channelMemberIds(group)).not.toContain('w');
  expect(getGroupAvatarParticipants(group, 'me').map(({ name }) => name)).toEqual(['Z', 'A', 'B']);
  // Toggling an admin changes nothing, while the ordinary member p0 is removed.
  expect(withParticipantToggled(['boss', 'p0'], 'boss', ['boss'])).toEqual(['boss', 'p0']);
  expect(withParticipantToggled(['boss', 'p0'], 'p0', ['boss'])).toEqual(['boss']);
});

test('picking a second person makes a group, and only choosing the kind makes it a one-on-one chat again', () => {
  // Two ticks turn the start choice into a group, and clearing them does not turn it back. Picking
  // one-on-one keeps only the first person, 'a'.
  const two = withPeopleTicked(NEW_CHAT_START, ['a', 'b']);
  const emptied = withPeopleTicked(two, []);
  const oneAgain = withKindPicked(two, 'one-on-one');
  expect([two.kind, emptied.kind, oneAgain.participantIds]).toEqual(['group', 'group', ['a']]);
  // A group may be created with nobody ticked, but the untouched start choice may not.
  expect([NEW_CHAT_START, emptied, oneAgain].map(mayCreateChat)).toEqual([false, true, true]);
});
