/*
 * Runs the conversation app in a browser against a practice site, and checks that the address, the
 * history and the open conversation agree. `openAt` opens the app at an address, the tests then
 * press rows or drive the router, and `expectShown` compares the path and the screen. Where the
 * order of events matters, `prepare` pauses the sync and holds or disturbs a response.
 */
import { conversationEndpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { chatScreen, SEEDED_CHATS as CHATS } from '@velmora/test-kit/conversation/conversation-screen';
import type { RemoteSite } from '@velmora/test-kit/site/remote-site';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import ConversationApp from '../conversation-app';

const { row, tab, title, button } = chatScreen;
const INTERNAL = '/conversation/internal';
const NOWHERE = 'c0000000-0000-4000-8000-999999999999';

const openAt = (at: string, more: Partial<OpenAppOptions> = {}) =>
  openApp({ app: ConversationApp, at, seed: ['conversation'], ...more });
const nothingOpen = page.getByText('選擇對話或開始新對話');

/**
 * Both checks wait, because the path and the screen may change after the step that causes it has
 * returned. Null for `open` expects the empty page instead of a title.
 */
async function expectShown(path: string, open: string | null) {
  await expect.poll(() => location.pathname).toBe(path);
  if (open) await expect.element(title).toHaveTextContent(open);
  else await expect.element(nothingOpen).toBeVisible();
}

test('each opened row and tab adds one entry to the history, and Back and Forward return to them', async () => {
  const { router, connect } = await openAt('/conversation?from=mail#top');
  await connect();
  await expectShown(INTERNAL, null);
  expect(location.search + location.hash).toBe('?from=mail#top');

  await row('陳柏翰').click();
  await row('吳思穎').click();
  await tab('客戶').click();
  await expectShown('/conversation/external', null);

  // The history now contains the list, the first row, the second row and the external tab, in this
  // order. Three steps back reach the list, and two forward from there land on the second row.
  await router.navigate(-1);
  await expectShown(`${INTERNAL}/${CHATS.withWu}`, '吳思穎');
  await router.navigate(-1);
  await expectShown(`${INTERNAL}/${CHATS.withChen}`, '陳柏翰');
  await router.navigate(-1);
  await expectShown(INTERNAL, null);
  await router.navigate(2);
  await expectShown(`${INTERNAL}/${CHATS.withWu}`, '吳思穎');
});

test('the Navigation Rail keeps the open conversation inside of the app, and opens the list from another app', async () => {
  const { router } = await openAt(`/conversation/external/${CHATS.line}`, {
    apps: { board: () => <p>看板頁</p> },
  });
  await expect.element(title).toHaveTextContent('許小芸');
  // The element is kept to tell a header that stayed mounted from one that was drawn anew with the
  // same title.
  const header = await title.findElement();
  await router.navigate('/conversation');
  await expectShown(`/conversation/external/${CHATS.line}`, '許小芸');
  expect(header.isConnected).toBe(true);

  await router.navigate('/board');
  await expect.element(page.getByText('看板頁')).toBeVisible();
  await expect.poll(() => header.isConnected).toBe(false);
  await router.navigate('/conversation');
  await expectShown(INTERNAL, null);
});

test('the address of a missing conversation, or of one under the wrong tab, is replaced', async () => {
  const { router } = await openAt(`/conversation/external/${NOWHERE}`);
  await expectShown('/conversation/external', null);
  expect(router.state.historyAction).toBe('REPLACE');
  await expect.element(page.getByText('找不到這個對話')).toBeVisible();

  await router.navigate(`${INTERNAL}/${CHATS.line}`);
  await expectShown(`/conversation/external/${CHATS.line}`, '許小芸');
  await router.navigate(`${INTERNAL}/${NOWHERE}`);
  await expectShown(INTERNAL, null);
  // The entries are now the external list, the external chat and the internal list, because each
  // wrong address was replaced in its own entry. Two steps back therefore reach the external list.
  await router.navigate(-2);
  await expectShown('/conversation/external', null);
});

test('a conversation that the site cannot read for a moment is not reported as deleted', async () => {
  const { expectError } = await openAt(`${INTERNAL}/${CHATS.withChen}`, {
    async prepare(practiceSite) {
      // Sync is paused so that the conversation has to be asked for at the read endpoint.
      await practiceSite.sync.pause();
      await practiceSite.disturb({
        method: 'GET',
        path: conversationEndpoints.read.path,
        answer: { status: 500 },
      });
    },
  });
  await expect.element(page.getByText('現在讀不到這個對話')).toBeVisible();
  await expectError('Error fetching conversation:');
});

test('a conversation that is opened while the one in the first address is still being read stays open', async () => {
  let held!: Awaited<ReturnType<RemoteSite['hold']>>;
  const { site, router } = await openAt(`${INTERNAL}/${CHATS.withChen}`, {
    async prepare(practiceSite) {
      await practiceSite.sync.pause();
      held = await practiceSite.hold(conversationEndpoints.read);
    },
  });
  // Makes sure that the first read is under way before the address changes.
  await held.arrived();
  await router.navigate(`${INTERNAL}/${CHATS.withWu}`);
  await held.release();
  await expectShown(`${INTERNAL}/${CHATS.withWu}`, '吳思穎');
  // The array must have exactly this one entry, so the first conversation, whose read ended late,
  // may not have been marked as read.
  await expect
    .poll(() => site.askedFor(conversationEndpoints.markRead))
    .toMatchObject([{ path: expect.stringContaining(CHATS.withWu) }]);
});

test('archiving closes the conversation and changes the address', async () => {
  await openAt(`${INTERNAL}/${CHATS.withWu}`);
  await expect.element(row('吳思穎')).toBeVisible();
  // The store has no active conversation after this, and the follower answers that by writing the
  // address of the list.
  await button('封存對話').click();
  await expectShown(INTERNAL, null);
  await expect.element(row('吳思穎')).not.toBeInTheDocument();
});
