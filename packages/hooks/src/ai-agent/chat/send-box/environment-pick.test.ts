/*
 * Checks to which conversation a choice of Environment applies, and what a task's message waits
 * for before it is sent. `openOn` opens a chat, a task or a draft on a site where a request stays
 * pending until the test answers it. This lets a test place a later choice, a switch of
 * conversation or a message between a request and its answer, and then compare the requests and
 * what the chat store remembers.
 */
import type { Conversation } from '@velmora/core/conversation/conversation';
import { aiConversation } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandAiChat } from '@velmora/test-kit/ai-agent/hand-ai-chat';
import { nextTurn } from '@velmora/test-kit/ai-agent/hand-site';
import { describe, expect, test } from 'vitest';
import { createEnvironmentSaveStore } from '../../environments/environment-save-store';
import type { AiChatParts } from '../ai-chat-parts';
import { createAiConversationListStore } from '../list/ai-conversation-list-store';
import { createEnvironmentChooser } from './environment-pick';
import { chooseModel } from './task-settings';

const BOOKS = { id: 'books', name: '帳本' };
const THE_DEFAULT = { id: 'default', name: '預設環境' };
const FIND_THE_DEFAULT = 'POST /ai-agent/api/environments/default';

/**
 * With null no conversation is opened, so picks are kept under the draft's key, `__draft__`.
 */
function openOn(conversation: Conversation | null) {
  const defaultFolder = async () => ({ computerKey: 'key', path: '/home/lin/預設環境', name: '預設環境' });
  const hand = createHandAiChat({
    folderPicking: { defaultFolder } as unknown as AiChatParts['folderPicking'],
  });
  if (conversation) hand.state().setActiveConversation(conversation);
  const list = createAiConversationListStore(hand.parts);
  return {
    ...hand,
    list,
    pick: createEnvironmentChooser({ ...hand, list, environmentSaves: createEnvironmentSaveStore() }),
  };
}

const task = (fields: Parameters<typeof aiConversation>[1] = {}) =>
  aiConversation('T', { mode: 'task', ...fields });

test('offline, a pick for a draft is remembered, but that of a task does not change', async () => {
  // A draft's pick stays in the chat store and needs no site. A task's pick has to be saved on the
  // site, so offline it is dropped, and `choose` still returns null.
  for (const [conversation, picked] of [
    [null, { __draft__: BOOKS }],
    [task(), {}],
  ] as const) {
    const { pick, site, state, setOnline } = openOn(conversation);
    setOnline(false);
    expect(await pick.choose(BOOKS)).toBeNull();
    expect(state().pickedEnvironments).toEqual(picked);
    expect(site.requests).toEqual([]);
  }
});

test('改用預設環境 changes the conversation in which it was pressed', async () => {
  const { pick, site, state } = openOn(aiConversation('A'));
  const chosen = pick.chooseTheDefault();
  // The target was fixed at the press, when chat A was open. The answer arrives with task T on
  // screen and must still go to A.
  state().setActiveConversation(task());
  (await site.next()).answer({ data: THE_DEFAULT });
  await chosen;
  expect(state().pickedEnvironments).toEqual({ A: THE_DEFAULT });
});

test('while 改用預設環境 waits for the site, a message does not go to the previous Environment, and a later pick stands', async () => {
  const { pick, site, state } = openOn(task({ work_folder_id: 'shop' }));
  void pick.chooseTheDefault();
  let isReady = false;
  const ready = pick
    .readyForTaskMessage()()
    .then(() => (isReady = true));
  // The message waits for the whole choice, the search for the default as well as the save that
  // follows it, so `isReady` is still false when the save goes out.
  (await site.next()).answer({ data: THE_DEFAULT });
  const save = await site.next();
  expect([isReady, save.json]).toEqual([false, { work_folder_id: 'default' }]);
  save.answer({ data: task() });
  await ready;

  const late = pick.chooseTheDefault();
  const find = await site.next();
  const chosen = pick.choose(BOOKS);
  (await site.next()).answer({ data: task() });
  await chosen;
  // The pick of `BOOKS` has replaced this search as the newest choice, so the default that it
  // finds is not saved.
  find.answer({ data: THE_DEFAULT });
  await late;
  expect(state().taskEnvironments).toMatchObject({ T: { environment: BOOKS } });

  void pick.chooseTheDefault();
  const waiting = pick.readyForTaskMessage()();
  const slowFind = await site.next();
  void pick.choose({ id: 'shop', name: '店' });
  const refusedSave = await site.next();
  slowFind.answer({ data: THE_DEFAULT });
  // Lets the overtaken search see that the save of `shop` is still running and take over its
  // result. The waiting message then learns of the refusal, and as the task still has `BOOKS`, it
  // is not sent.
  await nextTurn();
  refusedSave.answer({ message: '環境已刪除' }, 422);
  expect(await waiting).toBe('環境沒有換成，所以訊息未送出');

  const draft = openOn(null);
  await draft.pick.choose(BOOKS);
  const refused = draft.pick.chooseTheDefault();
  // The draft's pick is forgotten at the press, so that a task started meanwhile uses the default.
  // When the site refuses, `BOOKS` is put back.
  expect(draft.state().pickedEnvironments).toEqual({});
  (await draft.site.next()).answer({}, 422);
  await refused;
  expect(draft.state().pickedEnvironments).toEqual({ __draft__: BOOKS });
});

test('a pick made after the switch to a task, but before the task has synced, is saved for the task', async () => {
  const { pick, site, state, list } = openOn(aiConversation('T'));
  // The row in the list still says chat while the open conversation already says task. If the row
  // decided, the pick would stay in the chat store and no request would go out.
  list.setState({ conversations: [aiConversation('T')] });
  state().setActiveConversation(task());
  void pick.choose(BOOKS);
  expect((await site.next()).json).toEqual({ work_folder_id: 'books' });
});

describe('before the message of a task is sent', () => {
  // The first task is left alone because its row names an Environment. The second has none, but
  // `is_coding` keeps it from getting the default.
  test.each([
    ['that has an Environment', task({ work_folder_id: 'books' })],
    ['of the Coding App', task({ is_coding: true })],
  ])('the Environment of a task %s is not changed', async (_case, conversation) => {
    const { pick, site } = openOn(conversation);
    await pick.readyForTaskMessage()();
    expect(site.requests).toEqual([]);
  });

  test('an Environment that the person has removed counts as none, even if the row still names it', async () => {
    const { pick, site, state } = openOn(task({ work_folder_id: 'books' }));
    // What was remembered after a save outranks the row, so null here means no Environment
    // although the row says `books`.
    state().rememberTaskEnvironment('T', { environment: null, savedAt: '2026-07-01T03:00:00Z' });
    void pick.readyForTaskMessage()();
    expect((await site.next()).line).toBe(FIND_THE_DEFAULT);
  });

  test('a message waits for a save that is under way, and uses its result', async () => {
    const { pick, site } = openOn(task());
    void pick.choose(BOOKS);
    const ready = pick.readyForTaskMessage()();
    (await site.next()).answer({ data: task() });
    await ready;
    // The finished save has left `BOOKS` in the chat store, so the task has an Environment and the
    // default is not requested.
    expect(site.requests).toHaveLength(1);
  });

  test.each([
    ['another Environment', BOOKS],
    ['none', null],
  ])('after a refused change to %s, no message is sent to the previous Environment', async (_, wanted) => {
    const { pick, site } = openOn(task({ work_folder_id: 'shop' }));
    void (wanted ? pick.choose(wanted) : pick.clear());
    const ready = pick.readyForTaskMessage()();
    (await site.next()).answer({ message: '環境已刪除' }, 422);
    // The task is still in `shop`, which the person wanted to leave, so the message is held back.
    expect(await ready).toBe('環境沒有換成，所以訊息未送出');
    expect(site.requests).toHaveLength(1);
    // The refusal holds back just the message that waited for it. The next one finds no save
    // running and goes to `shop`.
    expect(await pick.readyForTaskMessage()()).toBeNull();
  });

  test('after a refused save the default is used, even if the person has opened another conversation', async () => {
    const { pick, site, state } = openOn(task());
    const chosen = pick.choose(BOOKS);
    // Called while T is open, so the returned function still works on T after `startDraft` has
    // left it.
    const isReady = pick.readyForTaskMessage();
    // The files of the message may still be uploading.
    state().startDraft();
    const ready = isReady();
    (await site.next()).answer({ message: '環境已刪除' }, 422);
    expect(await chosen).toBe('環境已刪除');

    // Unlike a task that would stay in its previous Environment, this one has none, so after the
    // refusal the default is looked up and saved, and the message may go.
    (await site.next()).answer({ data: THE_DEFAULT });
    const save = await site.next();
    expect([save.line, save.json]).toEqual(['PUT ~/T', { work_folder_id: 'default' }]);
    save.answer({ data: task() });
    await ready;
    expect(state().taskEnvironments).toMatchObject({ T: { environment: THE_DEFAULT } });
  });
});

test('a model that is picked right after a chat has become a task is saved for the task, although its row is still a chat', async () => {
  const { site, state, list, ...stores } = openOn(aiConversation('T'));
  list.setState({ conversations: [aiConversation('T')] });
  state().setActiveConversation(task());
  // Has the same mismatch between row and open conversation as the Environment pick above: the
  // model must reach the site as a change to task T.
  void chooseModel({ ...stores, list }, 'deep');
  const request = await site.next();
  expect([request.line, request.json]).toEqual(['PUT ~/T', { model: 'deep' }]);
});
