/*
 * Runs the address writer inside an opened shell with a document app and a board app. The helper
 * collects the moves that the router has finished and hands out the writers of the app and of a
 * page nested in it. The tests then mix writes with router moves and compare the shown path with
 * the collected moves.
 */
import { openShell } from '@velmora/test-kit/apps/open-shell';
import { Route, Routes } from 'react-router';
import { expect, test } from 'vitest';
import { decodedPath, type AddressWriter } from './address-writer';
import { useAddressWriter } from './use-address-writer';

/** Renders an app that gives the test its address writer. */
async function openWriter(at: string) {
  // Every render stores its writer here again, so a test can compare the latest one with the `app`
  // it got at the start.
  const writers: { app?: AddressWriter; page?: AddressWriter } = {};
  function Page() {
    writers.page = useAddressWriter();
    return <p>一頁</p>;
  }
  function App() {
    writers.app = useAddressWriter();
    return (
      <main>
        <h1>文檔</h1>
        <Routes>
          <Route path="page" element={<Page />} />
          <Route path="*" element={null} />
        </Routes>
      </main>
    );
  }
  const shell = await openShell({ at, apps: { document: App, board: () => <main>看板</main> } });
  await expect.element(shell.screen.getByRole('heading', { name: '文檔' })).toBeVisible();
  const moves: string[] = [];
  shell.router.subscribe(({ location, historyAction, navigation }) => {
    const move = `${historyAction} ${decodedPath(location.pathname)}`;
    // Subscribers are also called while a move is loading, so only idle states count. Equal
    // neighbours are merged, so the same move twice in a row would show up once.
    if (navigation.state === 'idle' && moves.at(-1) !== move) moves.push(move);
  });
  return { ...shell, moves, writers, app: writers.app! };
}

const push = { replace: false };

test('the current address is not written again, in whatever spelling, even if it is not rendered yet', async () => {
  const { app, moves, path } = await openWriter(`/document/${encodeURI('讀書筆記')}`);
  app.write('/document/讀書筆記', push);
  app.write('/document/讀書筆記', { replace: true });
  expect(moves).toEqual([]);

  app.write('/document/食譜', push);
  // The first write may not be rendered yet, so this one has to be recognised from `shownPath`.
  // Together with the write after the poll, three writes give one PUSH.
  app.write('/document/食譜', push);
  expect(decodedPath(app.shownPath())).toBe('/document/食譜');
  await expect.poll(() => decodedPath(path())).toBe('/document/食譜');
  app.write('/document/食譜', push);
  expect(moves).toEqual(['PUSH /document/食譜']);

  // A lone percent sign is not valid percent-encoding, so a plain `decodeURI` would throw on it.
  // Only the first of the two writes adds a move, from 1 to 2.
  app.write('/document/100%', push);
  app.write('/document/100%', push);
  await expect.poll(() => moves.length).toBe(2);
});

test('a write between a move of the router and its render uses the new address', async () => {
  const { app, router, moves, path } = await openWriter('/document/a');
  app.write('/document/b', push);
  await router.navigate('/document/c');
  app.write('/document/b', push);
  // The history is now a, b, c, b, and one step back leads to c. Writing b again must then push,
  // although b was also the last path written.
  await router.navigate(-1);
  expect(app.shownPath()).toBe('/document/c');
  app.write('/document/b', push);
  await expect.poll(path).toBe('/document/b');
  expect(moves).toEqual([
    'PUSH /document/b',
    'PUSH /document/c',
    'PUSH /document/b',
    'POP /document/c',
    'PUSH /document/b',
  ]);
});

test('an app that was left writes nothing until its address is open again', async () => {
  const { app, writers, router, screen, path } = await openWriter('/document/a');
  await router.navigate('/board');
  // The router is already at the board, whether or not the board is rendered. The same write is
  // tried again once it is visible.
  app.write('/document/b', { replace: true });
  await expect.element(screen.getByRole('main')).toHaveTextContent('看板');
  app.write('/document/b', { replace: true });
  expect(path()).toBe('/board');

  // The save was started when the app was open for the first time, and ends after it was opened again.
  await router.navigate(-1);
  // Opening the app again creates a new writer, so a different object shows that the app was
  // mounted a second time.
  await expect.poll(() => writers.app === app).toBe(false);
  app.write('/document/b', { replace: true });
  await expect.poll(path).toBe('/document/b');
  expect(writers.app?.shownPath()).toBe('/document/b');
});

test('a save that ends after its page was closed uses the current address', async () => {
  const { writers, app, router, path, moves } = await openWriter('/document/page');
  const gone = writers.page!;
  app.write('/document/b', push);
  await expect.poll(() => document.body.textContent).not.toContain('一頁');
  await router.navigate('/document/c');
  // The page of this writer is gone, but it still has to know that c is current, so nothing is
  // pushed here. The next write names another path and is pushed.
  gone.write('/document/c', push);
  expect(gone.shownPath()).toBe('/document/c');
  gone.write('/document/page', push);
  await expect.poll(path).toBe('/document/page');
  expect(moves).toEqual(['PUSH /document/b', 'PUSH /document/c', 'PUSH /document/page']);
});
