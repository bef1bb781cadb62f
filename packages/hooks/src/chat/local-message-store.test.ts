/*
 * Tests the message store against a small chat store and a source whose reads and subscriptions
 * are promises that the test settles by hand. `storeOn` starts the store and returns both as
 * arrays in the order they began, whichever conversation they belong to, so the index in a test
 * depends on all earlier calls. Settling one also waits a turn, so that the store can take in the
 * result before the next line. `shown` turns the state into a short string to compare.
 */
import type { Message } from '@velmora/core/conversation/message';
import { createListeners } from '@velmora/core/async/listeners';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { aiPrompt as message } from '@velmora/test-kit/ai-agent/ai-records';
import { nextTurn } from '@velmora/test-kit/ai-agent/hand-site';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import { createStore } from 'zustand/vanilla';
import { createLocalMessageStore, type LocalMessageSource } from './local-message-store';

function deferred<Value>(id: string) {
  let resolve!: (value: Value) => void;
  let reject!: (error: Error) => void;
  // The promise runs this function at once, so both variables are set before `deferred` returns.
  // That is why they can be declared with `!`.
  const promise = new Promise<Value>((...settle) => ([resolve, reject] = settle));
  return {
    id,
    promise,
    succeed: (value: Value) => (resolve(value), nextTurn()),
    fail: () => (reject(new Error('refused')), nextTurn()),
  };
}

/** A started store with conversation A. The test decides when reads and subscriptions end. */
const storeOnA = () => storeOn({ id: 'A' });

function storeOn(activeConversation: { id: string } | null) {
  const chat = createStore(() => ({
    activeConversation,
    overlay: [] as readonly Message[],
    hiddenMessageIds: [] as readonly string[],
  }));
  const reads: ReturnType<typeof deferred<Message[]>>[] = [];
  const subscribes: ReturnType<typeof deferred<void>>[] = [];
  const firstSync = deferred<void>('sync');
  const subscribed = new Set<string>();
  const changes = createListeners();

  const timers = createHandTimers();
  const source: LocalMessageSource = {
    label: 'test',
    tables: ['ai_messages'],
    // `push` returns the new length, so minus one is the index of the read just added, and the
    // test settles it under that index.
    read: (_, id) => reads[reads.push(deferred(id)) - 1]!.promise,
    async subscribe(_, id) {
      await subscribes[subscribes.push(deferred(id)) - 1]!.promise;
      // Reached only when the test lets the subscription succeed. One that succeeds after its
      // conversation was closed is therefore added too, and stays in the set unless the store ends
      // it.
      subscribed.add(id);
      return { waitForFirstSync: () => firstSync.promise, unsubscribe: () => void subscribed.delete(id) };
    },
  };
  const store = createLocalMessageStore(chat, source, timers);
  const database = { onChange: ({ onChange }: { onChange(): void }) => changes.on(onChange) };
  const reader = { queryBuilder() {}, powerSync: () => database } as unknown as LocalChatReader;
  store.getState().start(reader);

  const shown = () =>
    store.getState().loading
      ? 'loading'
      : store
          .getState()
          .messages.map(({ id }) => id)
          .join(' ');
  return { timers, chat, store, reader, reads, subscribes, firstSync, subscribed, changes, shown };
}

test('rows on the device are shown at once, and changes during a read cause one more read', async () => {
  const { chat, store, reads, changes, shown } = storeOnA();
  await reads[0]!.succeed([message('1')]);
  expect(shown()).toBe('1');

  const { messages } = store.getState();
  // Neither a new object with the same id nor an overlay message of another conversation may
  // change anything: the array stays the same one, and no read begins.
  chat.setState({ activeConversation: { id: 'A' }, overlay: [message('b', { conversation_id: 'B' })] });
  expect(store.getState().messages).toBe(messages);
  expect(reads).toHaveLength(1);

  // The first change starts read 1. The other two arrive while it runs and share read 2, which
  // makes three reads in all.
  for (let change = 0; change < 3; change++) changes.tell();
  await reads[1]!.succeed([message('1')]);
  await reads[2]!.succeed([message('1'), message('2')]);
  expect([shown(), reads.length]).toEqual(['1 2', 3]);
});

test('a conversation without rows is loading until its first sync was read, even if that contains none', async () => {
  const { reads, subscribes, firstSync, changes, shown } = storeOnA();
  await reads[0]!.succeed([]);
  await subscribes[0]!.succeed();
  // The rows of another conversation have synced.
  changes.tell();
  // An empty result before the first sync does not prove that the conversation is empty, so it
  // must not end the loading.
  await reads[1]!.succeed([]);
  expect(shown()).toBe('loading');
  // The end of the first sync causes read 2 without any change in the tables. Only the result of
  // that read can show that there are no messages.
  await firstSync.succeed();
  await reads[2]!.succeed([]);
  expect(shown()).toBe('');
});

test('a new chat is never loading', async () => {
  const { chat, shown } = storeOn(null);
  expect(shown()).toBe('');
  chat.setState({ activeConversation: { id: 'A' } });
  expect(shown()).toBe('loading');
});

test('a failed read or subscription is repeated, and until then the conversation is loading and not empty', async () => {
  const { expectError } = watchConsoleErrors();
  const { timers, chat, reads, subscribes, firstSync, shown } = storeOnA();
  await reads[0]!.succeed([]);
  await subscribes[0]!.fail();
  await expectError('[test] subscribe failed:');
  expect(shown()).toBe('loading');
  // The repeat is set by a timer, so the second subscription exists only after this time has
  // passed.
  await timers.pass(1000);
  await subscribes[1]!.succeed();
  await firstSync.succeed();
  await reads[1]!.succeed([message('1')]);
  expect(shown()).toBe('1');

  chat.setState({ activeConversation: { id: 'B' } });
  await reads[2]!.fail();
  await expectError('[test] read failed:');
  expect(shown()).toBe('loading');
  await timers.pass(1000);
  await reads[3]!.succeed([message('2')]);
  expect(shown()).toBe('2');

  chat.setState({ activeConversation: { id: 'C' } });
  await reads[4]!.fail();
  await expectError('[test] read failed:');
  // Closing the conversation also cancels the repeat of its failed read, so even a minute later
  // there are still five reads.
  chat.setState({ activeConversation: null });
  await timers.pass(60_000);
  expect(reads).toHaveLength(5);
});

test('after a conversation was closed, none of its rows are shown or subscribed', async () => {
  const { chat, store, reader, reads, subscribes, subscribed, changes, shown } = storeOnA();
  await reads[0]!.succeed([message('a')]);
  // Starts read 1 for A, which is still running when B is opened. The first read of B is therefore
  // entry 2.
  changes.tell();
  chat.setState({ activeConversation: { id: 'B' } });
  expect(store.getState().messages).toEqual([]);
  await reads[2]!.succeed([message('b')]);
  // The late rows of A must be dropped, although they arrive after those of B.
  await reads[1]!.succeed([message('a')]);
  await subscribes[1]!.succeed();
  await subscribes[0]!.succeed();
  expect([shown(), [...subscribed]]).toEqual(['b', ['B']]);

  // A second `start` must not add another listener or subscription, because the single `dispose`
  // below has to end everything.
  store.getState().start(reader);
  store.getState().dispose();
  expect([subscribed.size, changes.hasListeners()]).toEqual([0, false]);
});

test('a sent message that leaves the overlay stays on the screen until its row was read', async () => {
  const { chat, store, reads, changes } = storeOnA();
  await reads[0]!.succeed([message('old')]);
  // The overlay message stands for the row `new` through its `realId`, while the row `old` is
  // hidden, as when a new reply replaces an earlier one.
  chat.setState({ overlay: [message('streamed', { realId: 'new' })], hiddenMessageIds: ['old'] });
  // Records the list at every change of the store, so a message that vanishes or returns for a
  // moment would add a frame.
  const frames: string[] = [];
  store.subscribe(({ messages }) => frames.push(messages.map(({ id }) => id).join(' ')));

  // This read began before the new row was synced, and ends after the chat store has seen the row.
  changes.tell();
  chat.setState({ overlay: [] });
  chat.setState({ hiddenMessageIds: [] });
  await reads[1]!.succeed([message('old')]);
  // Read 1 began before the two releases, so its result leaves the streamed message in place and
  // `old` hidden. Read 2 began after them, so its rows replace both, and the screen changes just
  // once.
  await reads[2]!.succeed([message('new')]);
  expect(frames).toEqual(['new']);
});
