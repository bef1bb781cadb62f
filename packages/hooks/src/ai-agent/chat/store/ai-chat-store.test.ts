/*
 * Tests the joined chat store: what opening, starring and archiving a conversation change, and
 * which drafts and picks belong to which conversation, Environment, Agent or app. Several slices
 * react to the same change of the open conversation, so the tests call actions in a realistic
 * order and check the state as a whole. Requests are answered by hand, which allows another
 * conversation to open first.
 */
import { AUTO, exactPick } from '@velmora/core/ai-agent/send-box/menu-pick';
import { recordOtherAction } from '@velmora/core/web/press/at-press';
import { aiConversation } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandAiChat, HAND_AGENTS } from '@velmora/test-kit/ai-agent/hand-ai-chat';
import { expect, test } from 'vitest';
import { sendBoxOnScreen } from './conversation-slice';

const [A, B] = [aiConversation('A'), aiConversation('B', { custom_agent_id: 'writer' })];

test('opening a conversation marks it as read once; if offline, this happens later, while the page is visible', async () => {
  let visible = false;
  const { state, site, setOnline } = createHandAiChat({ visibility: { isVisible: () => visible } });
  const openOffline = async (conversation: typeof A) => {
    setOnline(false);
    await state().selectConversation(conversation);
    setOnline(true);
    void state().backOnline();
  };

  // A is opened offline and the connection returns while the page is hidden, so nothing is sent.
  await openOffline(A);
  visible = true;
  await state().backOnline();
  // A is already open, so selecting it again sends nothing either. The first request is the one
  // for B, which comes back online on a visible page, and A gets its own when it is opened after
  // B.
  await state().selectConversation(A);
  await openOffline(B);
  void state().selectConversation(A);

  await site.next();
  expect(site.requests.map(({ line }) => line)).toEqual(['POST ~/B/mark-read', 'POST ~/A/mark-read']);
});

test.each([
  ['the same conversation', A, { is_starred: true }, null],
  ['another conversation', B, B, B],
])(
  'what the responses to a star and an archive change if %s is open when they arrive',
  async (_, open, afterStar, afterArchive) => {
    const { state, site } = createHandAiChat();
    state().setActiveConversation(A);
    // Both requests start while A is open. The other conversation opens only afterwards, so the
    // answers have to find their own conversation by id.
    const [starring, archiving] = [state().toggleStar(), state().toggleArchive()];
    state().setActiveConversation(open);

    (await site.next()).answer({ is_starred: true });
    await starring;
    expect(state().activeConversation).toMatchObject(afterStar);
    (await site.next()).answer({ is_archived: true });
    await archiving;
    // Archiving closes A if it is still open, which leaves `null`. If B is open by then, it stays
    // as it was.
    expect(state().activeConversation).toEqual(afterArchive);
  },
);

test('an archived conversation stays open if the person is already writing in it', async () => {
  const { state, site } = createHandAiChat();
  state().setActiveConversation(A);
  const archiving = state().toggleArchive();
  // This action falls between the request and its answer. Without it the archived conversation
  // would close, as in the test above.
  recordOtherAction();
  (await site.next()).answer({ is_archived: true });
  await archiving;
  expect(state().activeConversation).toEqual({ ...A, is_archived: true });
});

test('the state of one conversation is cleared when another opens, but not for a newer copy of the same one', () => {
  const { state } = createHandAiChat();
  state().setActiveConversation(A);
  state().setConversationMode('task');
  state().startEditDraft('A', 'prompt', '舊的');
  // The message is meant for B while A is still open. It has to survive the change to B and be
  // dropped when the person goes on to A.
  state().showMessageOnOpen('B', 'hit');

  // A new object with the same id is only a newer copy, so the mode and the edit draft stay.
  state().setActiveConversation({ ...A, title: '新標題' });
  expect(state()).toMatchObject({ conversationMode: 'task', editDrafts: { A: { startedAt: 1 } } });
  state().setActiveConversation(B);
  expect(state()).toMatchObject({
    conversationMode: 'auto',
    messageToShow: { messageId: 'hit' },
    selectedAgent: 'writer',
  });
  state().setActiveConversation(A);
  expect(state()).toMatchObject({ messageToShow: null, selectedAgent: 'default' });
  // The Agent of this conversation was deleted. The model that belongs to another Agent must not be sent with it.
  state().setActiveConversation(aiConversation('C', { custom_agent_id: 'gone' }));
  expect(state()).toMatchObject({ selectedAgent: 'gone', selectedModel: exactPick('') });
  state().startDraft();
  expect(state()).toMatchObject({ selectedAgent: 'default', selectedModel: AUTO });
});

test('text typed for one Environment is not in the draft of another', () => {
  const { state } = createHandAiChat();
  const boxOf = (environmentId?: string) => {
    state().startDraft(environmentId);
    return sendBoxOnScreen(state());
  };
  // Opens two drafts in turn and keeps the send box of each.
  const [books, shop] = [boxOf('books'), boxOf('shop')];
  // The draft without an Environment has a third box, which makes three different ones. Opening
  // `books` again gives the same box as the first time.
  expect([new Set([books, shop, boxOf()]).size, boxOf('books')]).toEqual([3, books]);
});

test('the draft of each Environment keeps the Agent that was picked for it', () => {
  const { state } = createHandAiChat();
  state().seedPicks(HAND_AGENTS);
  state().startDraft('books');
  state().choosePickerAgent('writer');
  state().startDraft('shop');
  state().choosePickerAgent('default');

  // The last pick was `default`, but it was made for `shop`. Going back to `books` must bring
  // `writer` back.
  state().startDraft('books');
  expect(state().selectedAgent).toBe('writer');
  // The person comes back from another app.
  state().seedPicks(HAND_AGENTS);
  expect(state().selectedAgent).toBe('writer');
  state().startDraft('shop');
  expect(state().selectedAgent).toBe('default');
});

test('the device remembers the Agent for each app and the model for each Agent, but not the picks of a task', () => {
  const { state, parts } = createHandAiChat();
  state().seedPicks(HAND_AGENTS);
  expect(state()).toMatchObject({
    selectedAgent: 'default',
    selectedModel: AUTO,
    selectedThinkingLevel: AUTO,
  });
  // Picked while the Agent is `default`, so `deep` belongs to that Agent. The later `prose`
  // belongs to `writer`.
  state().pickModel(exactPick('deep'));
  state().choosePickerAgent('writer');
  state().pickModel(exactPick('prose'));
  state().pickThinkingLevel(exactPick('high'));
  // Shows the picks of a task. They must not replace `prose` and `high` in the memory of the
  // device.
  state().showPicks({ model: exactPick('quick'), thinkingLevel: exactPick('low') });

  // Builds a second chat on the same local memory, as if the person entered an app again.
  const entering = (app?: typeof parts.app) => {
    const next = createHandAiChat({ localMemory: parts.localMemory, app });
    next.state().seedPicks(HAND_AGENTS);
    const { selectedAgent, selectedModel, selectedThinkingLevel } = next.state();
    return [selectedAgent, selectedModel, selectedThinkingLevel];
  };
  expect(entering()).toEqual(['writer', exactPick('prose'), exactPick('high')]);
  // No Agent was picked in `coding`, so it starts with `default` and the model remembered for that
  // Agent, `deep`. The thinking level `high` carries over although it was picked with `writer`.
  expect(entering('coding')).toEqual(['default', exactPick('deep'), exactPick('high')]);
});
