import { NEW_ITEM_REQUEST } from '@velmora/shell/new-item-request';
import { openShell } from '@velmora/test-kit/apps/open-shell';
import { useState } from 'react';
import { useLocation } from 'react-router';
import { expect, test, vi } from 'vitest';
import { useNewItemRequest } from './use-new-item-request';

test('a new item is made once for each request, when the app is ready and still on screen', async () => {
  const start = vi.fn();
  function DocumentApp() {
    const [ready, setReady] = useState(false);
    useNewItemRequest('/document', ready, () => start(ready));
    return (
      <>
        <p>{useLocation().pathname}</p>
        <button onClick={() => setReady(true)}>準備好了</button>
      </>
    );
  }
  const { screen, router } = await openShell({
    at: '/document/a',
    apps: { document: DocumentApp, board: () => <main>一塊看板</main> },
  });
  const request = { state: NEW_ITEM_REQUEST };
  const readyButton = screen.getByRole('button', { name: '準備好了' });
  const requestInAddress = () => router.state.location.state as unknown;

  // The person leaves before the app is ready. The request stays on its own address.
  await router.navigate('/document', request);
  await expect.element(screen.getByText('/document', { exact: true })).toBeVisible();
  // The app becomes ready after the router has moved, but before the page is rendered again.
  const moved = router.navigate('/board');
  ((await readyButton.findElement()) as HTMLElement).click();
  await moved;
  await expect.element(screen.getByText('一塊看板')).toBeVisible();
  await expect.element(readyButton).not.toBeInTheDocument();
  expect(start).not.toHaveBeenCalled();

  await router.navigate(-1);
  await readyButton.click();
  await expect.poll(() => start.mock.calls).toEqual([[true]]);
  expect(requestInAddress()).toBeNull();

  // The person opens another address of the app, then goes back to the one with the request.
  await router.navigate('/document/b', request);
  await router.navigate(-1);
  await router.navigate('/document?from=menu#top', request);
  await expect.poll(() => start.mock.calls).toHaveLength(2);
  await expect.poll(requestInAddress).toBeNull();
  const { pathname, search, hash } = router.state.location;
  expect(pathname + search + hash).toBe('/document?from=menu#top');
});
