/*
 * Tests moving a page under another parent: where a move starts from, where a failure is shown,
 * and what happens without a connection. The helper plays the page's row and dialog through the
 * mutable `page`, and the requests are answered by hand.
 */
import { OFFLINE_WORDS } from '@velmora/core/http/failure-lines';
import { HttpError, type HttpClient } from '@velmora/core/http/http-client';
import { handHttp } from '@velmora/test-kit/hand-http';
import { expect, test } from 'vitest';
import { createPageMoveStore } from './page-move-store';

function open(connection?: HttpClient['connection']) {
  const { http, requests } = handHttp();
  const page = { parent: 'a' as string | null, dialogOpen: true, said: '', moves: [] as string[] };
  const store = createPageMoveStore({
    http: { ...http, connection },
    pageId: 'p',
    rowParentId: () => page.parent,
    dialogOpen: () => page.dialogOpen,
    flash: (words) => (page.said = words),
    sayFailure: (words) => (page.said = words),
    closeDialog() {},
    onMoved: (_id, from, to) => page.moves.push(`${from}>${to}`),
  }).getState;
  return { store, page, requests };
}

test('a move starts from the parent that the previous move has set, until the row has another', async () => {
  const { store, page, requests } = open();
  async function moveTo(parentId: string | null) {
    void store().movePageTo(parentId);
    // The first move is still unanswered, so this one must be ignored. Otherwise `pressed twice`
    // would appear in `moves`.
    void store().movePageTo('pressed twice');
    await requests.at(-1).answer(null);
  }
  await moveTo('b');
  await moveTo(null);
  // Until now the row has stayed at `a`, yet the second move started from `b`, the parent set by
  // the first. A row that changes to another parent takes over again.
  page.parent = 'elsewhere';
  await moveTo('c');
  expect(page.moves).toEqual(['a>b', 'b>null', 'elsewhere>c']);
});

test('a refusal is shown in the dialog, or as a notice if that was closed', async () => {
  const { store, page, requests } = open();
  void store().movePageTo('b');
  await requests.at(0).fail(new HttpError(422, '', { message: '不能移到這裡。' }));
  expect([store().moveError, page.said]).toEqual(['不能移到這裡。', '']);
  void store().movePageTo('b');
  // The dialog closes while the request is under way, so the failure goes to `said`, and
  // `moveError` no longer holds the earlier refusal.
  page.dialogOpen = false;
  await requests.at(1).fail(new HttpError(500, ''));
  expect([store().moveError, page.said, page.moves]).toEqual([null, '移動失敗，請再試一次。', []]);
});

test('a move that waits for the connection is given up before a colleague may have moved the page', async () => {
  // The connection is offline and never announces a change, so the move can only end by being
  // given up, with no request sent.
  const { store, requests } = open({ isOnline: () => false, subscribe: () => () => {} });
  await store().movePageTo('b');
  expect([store().moveError, requests.calls.length]).toEqual([OFFLINE_WORDS, 0]);
});
