import { createPendingChildBlocks } from '@velmora/core/document/child-blocks/pending-child-blocks';
import { NO_REACH } from '@velmora/core/document/page-reach';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createListeners } from '@velmora/core/async/listeners';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createDocumentStartState } from './document-start-state';
import type { OpenedDocumentStore } from './document-startup';
import { startDocument } from './start-document';

/** A visit in which the test decides when the local database opens or fails. */
function startVisit() {
  let opening!: { resolve(store: OpenedDocumentStore): void; reject(error: Error): void };
  const connection = createListeners<[boolean]>();
  const connectPageSync = vi.fn();
  const state = createDocumentStartState();
  const stop = startDocument(
    {
      http: {} as HttpClient,
      personId: 'lin',
      parts: {
        openLocalDocumentStore: () => new Promise((resolve, reject) => (opening = { resolve, reject })),
        linkQueue: createPendingChildBlocks({ read: () => null, write() {} }),
        connectivity: { isOnline: () => true, subscribe: connection.on },
        connectPageSync,
      },
      host: () => ({
        personId: 'lin',
        writeAddress() {},
        mayLeave: () => true,
        shownPath: () => '/document/plan',
        serverPage: null,
        socketReady: () => null,
        warn() {},
      }),
    },
    state,
  );
  onTestFinished(stop);
  return { state, stop, opening, newestOpening: () => opening, connection, connectPageSync };
}

test('a visit that ends while the database is being opened starts no watches and no connection', async () => {
  const { state, stop, opening, connection, connectPageSync } = startVisit();
  const { tree } = state.getState().stores!;
  const watchSidebar = vi.fn();
  stop();
  opening.resolve({ watchSidebar } as unknown as OpenedDocumentStore);
  await tree.getState().start();
  await new Promise(setImmediate);
  connection.tell(true);

  expect(state.getState()).toEqual({ stores: null, store: null, pageBodies: null });
  expect(watchSidebar).not.toHaveBeenCalled();
  expect(connectPageSync).not.toHaveBeenCalled();
});

test('without a database, a visit still opens the address and connects, also when the connection returns', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());
  const { state, opening, newestOpening, connection, connectPageSync } = startVisit();
  connection.tell(false);
  connection.tell(true);
  expect(connectPageSync).toHaveBeenCalledTimes(1);

  opening.reject(new Error('No room.'));
  await expect.poll(() => connectPageSync.mock.calls.length).toBe(2);
  expect(state.getState()).toMatchObject({ store: null, pageBodies: null });
  expect(state.getState().stores?.openPage.getState().waitingPart).toBe('plan');
  expect(warn).toHaveBeenCalledTimes(1);

  // If the database opens at the second try, the bodies of the pages are available too.
  state.getState().stores!.tree.getState().readAgain();
  const store = {
    watchSidebar(onSnapshot: (snapshot: object) => void) {
      onSnapshot({ rows: [], favoritePageIds: [], reach: NO_REACH, caughtUp: true });
      return () => {};
    },
  };
  newestOpening().resolve(store as unknown as OpenedDocumentStore);
  await expect.poll(() => state.getState().store).toBe(store);
});
