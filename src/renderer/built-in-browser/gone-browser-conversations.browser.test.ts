import { createListeners } from '@velmora/core/async/listeners';
import { createLocalChatStore } from '@velmora/sync/local-chat-store/local-chat-reader';
import { createTestStore, fillSynced } from '@velmora/test-kit/local-store';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type BrowserConversationRows, pageBrowserConversationRows } from './browser-conversation-rows';
import { goneBrowserConversations, type GoneBrowserConversationsParts } from './gone-browser-conversations';

function start(
  open: string[],
  parts: Partial<GoneBrowserConversationsParts> & { rows: BrowserConversationRows },
) {
  const withTabs = new Set(open);
  const lastUsed = createListeners<[boolean]>();
  const stop = goneBrowserConversations({
    thisComputer: { id: async () => 'here' },
    programWindows: { isLastUsed: async () => false, onLastUsedChange: lastUsed.on },
    builtInBrowser: {
      conversations: async () => [...withTabs],
      closeConversation: async (id) => void withTabs.delete(id),
    },
    browserComputerOf: async () => null,
    ...parts,
  })();
  onTestFinished(stop);
  return { withTabs, lastUsed, stop };
}

function handRows() {
  const reads = createListeners<[[]]>();
  return { reads, rows: { watchRows: reads.on, firstSync: async () => {} } };
}

test("closes the tabs of each conversation that no longer uses this computer's browser, when the rows change", async () => {
  const store = createTestStore();
  onTestFinished(() => store.clearAndClose());
  const chat = createLocalChatStore({ workspaceStore: store });
  const database = await chat.openLocal();
  // Simulates that the first sync has ended, which this store does not have.
  Object.assign(database, { currentStatus: { hasSynced: true } });
  await fillSynced(database, 'ai_conversations', [
    { id: 'own', browser_computer_id: 'here' },
    { id: 'moves', browser_computer_id: 'here' },
    { id: 'elsewhere', browser_computer_id: 'there' },
    { id: 'none' },
    { id: 'deleted', browser_computer_id: 'here', deleted_at: '2026-07-15T02:00:00.000Z' },
  ]);
  const rows = { ...pageBrowserConversationRows(async () => chat), firstSync: async () => {} };
  const { withTabs, lastUsed } = start(['own', 'moves', 'elsewhere', 'none', 'deleted', 'unknown'], { rows });

  lastUsed.tell(true);
  await expect.poll(() => [...withTabs]).toEqual(['own', 'moves']);
  await fillSynced(database, 'ai_conversations', [{ id: 'moves', browser_computer_id: 'there' }]);
  await expect.poll(() => [...withTabs]).toEqual(['own']);
});

test("asks the site before it closes tabs, because a new conversation's row may not have arrived yet", async () => {
  const { reads, rows } = handRows();
  let isOffline = true;
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());
  const { withTabs, lastUsed } = start(['new', 'gone'], {
    rows,
    async browserComputerOf(id) {
      if (isOffline) throw new Error('offline');
      return id === 'new' ? 'here' : 'there';
    },
  });
  lastUsed.tell(true);
  await expect.poll(reads.hasListeners).toBe(true);

  reads.tell([]);
  await expect
    .poll(() => warn.mock.calls[0]?.[0])
    .toBe('[GoneBrowserConversations] the tabs were not closed');
  expect([...withTabs]).toEqual(['new', 'gone']);

  isOffline = false;
  reads.tell([]);
  await expect.poll(() => [...withTabs]).toEqual(['new']);
});

test('only watches while the window is the last used, and closes nothing after it was stopped', async () => {
  const { reads, rows } = handRows();
  const { withTabs, lastUsed, stop } = start(['gone'], { rows });
  lastUsed.tell(true);
  await expect.poll(reads.hasListeners).toBe(true);
  lastUsed.tell(false);
  expect(reads.hasListeners()).toBe(false);

  lastUsed.tell(true);
  await expect.poll(reads.hasListeners).toBe(true);
  reads.tell([]);
  stop();
  await new Promise((resolve) => setTimeout(resolve));
  expect([...withTabs]).toEqual(['gone']);
});

test('does not watch while this computer has no id from the site', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());
  const { reads, rows } = handRows();
  start(['gone'], { rows, thisComputer: { id: () => Promise.reject(new Error('offline')) } }).lastUsed.tell(
    true,
  );
  await expect
    .poll(() => warn.mock.calls[0]?.[0])
    .toBe('[GoneBrowserConversations] this computer is not known');
  expect(reads.hasListeners()).toBe(false);
});
