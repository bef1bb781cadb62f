/*
 * Tests when the gate lets the selected page be drawn, with socket answers, body searches,
 * connection and time all controlled by hand. The helper selects page a, starts the gate and then
 * hands it the stored bodies, which triggers the first decision. The tests read the editor key and
 * the drawing number, which rises with each new mount.
 */
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import { createListeners } from '@velmora/core/async/listeners';
import { treeRow } from '@velmora/test-kit/document/page-records';
import { openHandTree } from '@velmora/test-kit/document/hand-tree';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createPageOpenGate } from './page-open-gate';
import { createOpenPageStore } from './open-page-store';

const SOCKET = {} as CollabSocket;

async function open(online: boolean) {
  const { tree } = await openHandTree([treeRow('a'), treeRow('b')]);
  const openPage = createOpenPageStore({ tree, writeAddress() {} });
  const changes = createListeners();
  const socketReady = handCalls<[], CollabSocket | null>();
  const holdsBody = handCalls<[string], boolean>();
  const connectivity = {
    isOnline: () => online,
    subscribe: (handle: (now: boolean) => void) => changes.on(() => handle(online)),
  };
  const timers = createHandTimers();
  const gate = createPageOpenGate({ openPage, socketReady, connectivity, timers }).getState;
  const { select } = openPage.getState();
  select('a');
  gate().start();
  gate().setBodies({ holdsBody });
  const setOnline = (next: boolean) => {
    // Changed before the listeners are told, because the gate reads isOnline while it handles the
    // change.
    online = next;
    changes.tell();
  };
  // Shows the state in place of the key while no editor is drawn.
  const shown = () => [gate().editorKey ?? gate().state, gate().drawing];
  return { gate, select, socketReady, holdsBody, setOnline, shown, timers };
}

test('online, a page waits for the socket, and stays open during a short gap, and during a long one only if its body has loaded', async () => {
  const { gate, select, socketReady, holdsBody, setOnline, shown, timers } = await open(true);
  // A second start has no effect, so the socket is still requested once.
  gate().start();
  expect([...shown(), socketReady.calls.length]).toEqual(['waiting', null, 1]);
  await socketReady.at(0).answer(SOCKET);
  expect([...shown(), gate().socket]).toEqual(['a:open', 1, SOCKET]);

  gate().bodyLoaded(1);
  setOnline(false);
  await holdsBody.at(-1).answer(false);
  expect(shown()).toEqual(['a:open', 1]);

  setOnline(true);
  select('b');
  // This is a late load from the mount of page a. Page b has number 2, so its body still counts as
  // not loaded, and the long gap below replaces its editor.
  gate().bodyLoaded(1);
  setOnline(false);
  await holdsBody.at(-1).answer(true);
  await timers.pass(9999);
  expect([...shown(), gate().isCutOff]).toEqual(['b:open', 2, false]);
  // Completes the 10,000 ms after which a gap is long. The editor is mounted again as number 3,
  // without a socket.
  await timers.pass(1);
  expect([...shown(), gate().socket]).toEqual(['b:open-offline', 3, null]);
  setOnline(true);
  expect(shown()).toEqual(['b:open', 4]);
});

test('if the socket fails, the page opens without one, and it is only requested again for another page', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => logged.mockRestore());
  const { gate, select, socketReady, setOnline, shown } = await open(true);
  await socketReady.at(0).fail();
  gate().bodyLoaded(1);
  setOnline(false);
  // Page a is already open without a socket, so the return of the connection does not request one.
  setOnline(true);
  expect([...shown(), gate().socket, socketReady.calls.length]).toEqual(['a:open', 1, null, 1]);
  expect(logged).toHaveBeenCalledOnce();

  select('b');
  gate().stop();
  // The answer comes after stop and is dropped.
  await socketReady.at(1).answer(SOCKET);
  expect(shown()).toEqual(['waiting', null]);
});

test('offline, only the newest search for a stored body counts', async () => {
  const { select, holdsBody, shown } = await open(false);
  select('b');
  select('a');
  // This search was also for page a, so comparing page ids would not reject it. The gate has to
  // know that newer searches have begun.
  await holdsBody.at(0).answer(true);
  await holdsBody.at(1).answer(true);
  expect(shown()).toEqual(['waiting', null]);
  await holdsBody.at(2).answer(false);
  expect(shown()).toEqual(['not-on-device', null]);
});
