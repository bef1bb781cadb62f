/*
 * Opens the shell with small apps in a browser and checks how it switches, loads, guards and
 * closes them. The tests move by links, by the router, by the browser's history or by an app's own
 * navigate function, and then compare the address with what is drawn. An app on its way out stays
 * in the document while it is animated, so the helpers first wait for the start or the end of that
 * phase. Questions to the person are either collected in `asked` and answered by the test, or
 * answered from a prepared list whose rest shows how many were asked.
 */
import { animationsEnded } from '@velmora/test-kit/animations-ended';
import { FORM_APP_QUESTION, FormApp } from '@velmora/test-kit/apps/form-app';
import { openShell } from '@velmora/test-kit/apps/open-shell';
import { pickUp } from '@velmora/test-kit/mouse';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { offerLostWords } from '@velmora/core/workspace/lost-words';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { sidebarApp } from '@velmora/test-kit/apps/sidebar-app';
import { withMotion } from '@velmora/test-kit/with-motion';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useState } from 'react';
import { useNavigate, type NavigateFunction } from 'react-router';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { NEW_ITEM_REQUEST } from '../new-item-request';
import { createGuardedNavigate } from './leave-question/guarded-navigate';
import { loadAppAhead } from './app-host/lazy-app-of';

withMotion();

/** Two apps with a sidebar. `opened` has their names in the order in which they appeared. */
function twoApps() {
  const opened: string[] = [];
  // Each opening overwrites the entry of its name. A test that needs the function of an earlier
  // opening has to keep it before the app opens again.
  const navigates: Record<string, NavigateFunction> = {};
  const app = (name: string, width: number) =>
    sidebarApp({
      name,
      width,
      onOpen(navigate) {
        opened.push(name);
        navigates[name] = navigate;
      },
    });
  return { opened, navigates, apps: { board: app('看板', 256), calendar: app('行事曆', 320) } };
}

/**
 * Settles at the moment when an app begins to leave. Polling could be too late, because the animation may already
 * have ended.
 */
const appLeaves = () =>
  new Promise<void>((resolve) => {
    const observer = new MutationObserver(() => {
      if (!document.querySelector('[data-leaving="true"]')) return;
      observer.disconnect();
      resolve();
    });
    // `attributeFilter` also turns on the watching of attributes, so both an added element and a
    // changed attribute wake the observer. The state at the start is not looked at, so the promise
    // has to be created before the move that it waits for.
    observer.observe(document.body, { subtree: true, childList: true, attributeFilter: ['data-leaving'] });
  });

/** Waits until no app is being animated any more. */
async function motionEnds(): Promise<void> {
  // The frames come first, so that a change that was only just requested can be drawn and start
  // its animation. One round may end while an app is still marked as leaving, hence the loop.
  do {
    await nextFrames();
    await animationsEnded();
  } while (document.querySelector('[data-leaving="true"]'));
}

test('if the person goes back before the animation ends, the other app is never drawn, and the first one is drawn again', async () => {
  const { opened, apps } = twoApps();
  const { screen, router, path } = await openShell({ at: '/board', apps });
  await expect.element(screen.getByText('看板：first')).toBeVisible();
  expect(path()).toBe('/board/first');

  // Created before the press, because a leave that began earlier would be missed.
  const leaving = appLeaves();
  // The element's own `click()` returns as soon as its handlers have run. The locator's click is
  // asynchronous and could use up part of the short animation.
  ((await screen.getByRole('link', { name: '行事曆' }).findElement()) as HTMLElement).click();
  await leaving;
  expect(path()).toBe('/calendar');
  await router.navigate('/board/second');
  await expect.element(screen.getByText('看板：second')).toBeVisible();
  await motionEnds();
  // The calendar is missing although the address was `/calendar` for a moment, so it was never
  // opened. The second entry is a new opening of the board, not the first one brought back.
  expect(opened).toEqual(['看板', '看板']);
  expect(document.querySelectorAll('[data-leaving="true"]')).toHaveLength(0);
});

test('an app that is leaving stays complete and cannot change the address', async () => {
  const { opened, navigates, apps } = twoApps();
  const { screen, router, path } = await openShell({ at: '/board/first', apps });
  await expect.element(screen.getByText('看板：first')).toBeVisible();
  expect(document.title).toBe('board - Velmora');
  // Kept now, because the board's second opening below replaces the entry in `navigates`.
  const oldBoard = navigates.看板;

  await router.navigate('/calendar/second');
  // The old board redirects after the router has changed the address, but before the next render.
  await oldBoard?.('/board/second');
  expect(path()).toBe('/calendar/second');
  // The leaving app has to show its own last page. If it followed the new address, or the one that
  // it asked for itself, this text would be gone.
  await expect
    .poll(() => document.querySelector('[data-leaving="true"]')?.textContent)
    .toContain('看板：first');
  // A replacing navigation adds no history entry but would still change the address, so it has to
  // be refused as well.
  await oldBoard?.('/board/second', { replace: true });
  expect(path()).toBe('/calendar/second');

  await expect.element(screen.getByText('行事曆：second')).toBeVisible();
  expect(document.title).toBe('calendar - Velmora');

  // The old board may not change the address either when that belongs to a later opening of the board.
  await router.navigate('/board/first');
  // The third entry shows that the board has been opened anew. From here on, `oldBoard` and
  // `navigates.看板` belong to different openings.
  await expect.poll(() => opened).toEqual(['看板', '行事曆', '看板']);
  await oldBoard?.('/board/second');
  expect(path()).toBe('/board/first');
  // The same request as two lines above, but from the opening that is on screen. It shows that the
  // shell judges by the opening, not by the name of the app or the target.
  await navigates.看板?.('/board/second');
  expect(path()).toBe('/board/second');
});

test('an app that is leaving saves the name that is being typed, and takes no more words', async () => {
  // Gets one entry for each time the field loses focus, so its length also tells whether the field
  // was focused again later.
  const saved: string[] = [];
  const NameApp = () => (
    <main>
      <input aria-label="名稱" onBlur={({ target }) => saved.push(target.value)} />
    </main>
  );
  const { screen, router } = await openShell({
    at: '/board',
    apps: { board: NameApp, calendar: twoApps().apps.calendar },
  });
  const name = screen.getByLabelText('名稱');
  await name.click();
  await userEvent.keyboard('Atrium');
  // The shell loads its animations late, and without them the old app would be gone at once.
  await import('./app-switch/page-switch-motion');
  const { animate } = Element.prototype;
  const held: Animation[] = [];
  // Calls the real `animate` and pauses the result at once, which keeps the old app in the
  // document until the test finishes the animations. It has to be a `function`, because `this` is
  // the element to be animated.
  const holding = vi.spyOn(Element.prototype, 'animate').mockImplementation(function (this: Element, ...how) {
    const animation = animate.apply(this, how);
    animation.pause();
    held.push(animation);
    return animation;
  });
  // Covers a failure before the end of the test. Otherwise the spy would go on pausing the
  // animations of later tests.
  onTestFinished(() => holding.mockRestore());

  await router.navigate('/calendar');
  // A held animation proves that the leaving phase has begun. A press before that would still
  // reach a working app.
  await expect.poll(() => held).not.toEqual([]);
  const press = await pickUp(name);
  await press.release();
  await userEvent.keyboard(' hall');
  await expect.element(name).toHaveValue('Atrium');
  // One entry means that the switch itself took the focus away and so saved the name. Neither the
  // press nor the typing gave the field a second focus to lose.
  expect(saved).toEqual(['Atrium']);

  // Restored before the held animations finish, so that those that start from now on run by
  // themselves.
  holding.mockRestore();
  for (const animation of held) animation.finish();
  await expect.element(screen.getByText('行事曆：first')).toBeVisible();
  expect(saved).toEqual(['Atrium']);
});

test('an app that is still loading when the address changes is never drawn, and its loading bar ends', async () => {
  const { opened, apps } = twoApps();
  let arrive = () => {};
  const late = new Promise<void>((resolve) => {
    // The executor runs at once, so `arrive` already is the real function when the shell calls
    // `load`. The import then stays pending until the test lets it go.
    arrive = resolve;
  });
  const load = async () => {
    await late;
    return { default: apps.board };
  };
  const { screen, router, services, path } = await openShell({
    at: '/board',
    apps: { ...apps, board: { title: 'Board', load } },
  });
  await expect.poll(() => services.loadingBar.getState().visible).toBe(true);

  await router.navigate('/calendar');
  await expect.element(screen.getByText('行事曆：first')).toBeVisible();
  // The board's code arrives only after the calendar is on screen. This is the late result that
  // must not be drawn over the newer app.
  arrive();
  await expect.poll(() => services.loadingBar.getState().visible).toBe(false);
  await motionEnds();
  // The board never reported an opening, neither while its code was awaited nor after it had
  // arrived.
  expect(opened).toEqual(['行事曆']);
  expect(path()).toBe('/calendar/first');
});

test('an app is not rendered again when only the shell around it changes', async () => {
  let draws = 0;
  const Counted = () => `看板 ${++draws}`;
  const { screen, services } = await openShell({ at: '/board', apps: { board: Counted } });
  await expect.element(screen.getByText(/看板 \d/)).toBeVisible();
  // The count so far is the baseline instead of a fixed 1, because React may draw a component more
  // than once before it settles.
  const drawn = draws;

  await screen.getByRole('button', { name: /^通知/ }).click();
  await expect.element(screen.getByRole('dialog')).toBeVisible();
  services.railLayout.getState().toggle();
  services.railLayout.getState().toggle();
  await motionEnds();
  // Compared only after the motion has ended, so that a late draw caused by the dialog or the rail
  // would be counted too.
  expect(draws).toBe(drawn);
});

test('an app that cannot be loaded shows a message, and the next opening tries again', async () => {
  // Keeps the expected error out of the output and lets the test read the message from the first
  // call.
  const told = vi.spyOn(console, 'error').mockImplementation(() => {});
  try {
    const { apps } = twoApps();
    // The first call fails and each later one succeeds, so the board can only appear if the shell
    // calls `load` again.
    const load = vi
      .fn<() => Promise<{ default: typeof apps.board }>>()
      .mockRejectedValueOnce(new Error('no such file'))
      .mockResolvedValue({ default: apps.board });
    const { screen, router } = await openShell({
      at: '/board',
      apps: { ...apps, board: { title: 'Board', load } },
    });
    await expect.poll(() => told.mock.calls[0]?.[0]).toBe('The Workspace App could not be opened.');
    await expect.element(screen.getByText('這個頁面暫時無法顯示')).toBeVisible();
    // The failure stays inside the app's area. The rail is still there, and the person can leave
    // by it.
    await expect.element(screen.getByRole('link', { name: '行事曆' })).toBeVisible();

    await router.navigate('/calendar');
    await expect.element(screen.getByText('行事曆：first')).toBeVisible();
    await router.navigate('/board');
    await expect.element(screen.getByText('看板：first')).toBeVisible();
    // One call for the failed opening and one for the next. A remembered failure would leave the
    // count at 1.
    expect(load).toHaveBeenCalledTimes(2);
  } finally {
    told.mockRestore();
  }
});

test('an app whose code was loaded early is drawn with the shell, and one that failed to load is loaded when it is opened', async () => {
  const { apps } = twoApps();
  // Would be called if the shell had to draw something in the board's place before its code is
  // there, so it reveals even a gap of one draw.
  const placeholder = vi.fn(() => null);
  const board = { title: 'Board', placeholder, load: async () => ({ default: apps.board }) };
  const load = vi
    .fn<() => Promise<{ default: typeof apps.calendar }>>()
    .mockRejectedValueOnce(new Error('no such file'))
    .mockResolvedValue({ default: apps.calendar });
  const calendar = { title: 'Calendar', load };
  // The calendar's first load fails here. The early load has to swallow that, because a rejection
  // would make `Promise.all` reject and end the test.
  await Promise.all([loadAppAhead(board), loadAppAhead(calendar)]);

  const { screen, router } = await openShell({ at: '/board', apps: { board, calendar } });
  await expect.element(screen.getByText('看板：first')).toBeVisible();
  expect(placeholder).not.toHaveBeenCalled();
  await router.navigate('/calendar');
  await expect.element(screen.getByText('行事曆：first')).toBeVisible();
  // The failed early call and the one at the opening. The early failure must not count as the
  // app's final result.
  expect(load).toHaveBeenCalledTimes(2);
});

test('再試一次 reloads the page if the code of an app could not be loaded, because a second import would fail too', async () => {
  const { expectError } = watchConsoleErrors();
  // Stands in for the service that reloads, so the press can be counted without losing the page in
  // which the test runs.
  const reload = vi.fn<() => void>();
  const { screen } = await openShell({
    at: '/board',
    apps: { board: { title: 'Board', load: () => Promise.reject(new Error('no such file')) } },
    services: { reload },
  });
  await expectError('no such file');
  await expectError('did not load');
  await screen.getByRole('button', { name: '再試一次' }).click();
  // One press is enough here, while an app that threw an error while drawing is first drawn again,
  // as the next test shows.
  expect(reload).toHaveBeenCalledOnce();
});

test('再試一次 draws an app that threw an error again, and offers a reload if that fails too', async () => {
  const { expectError } = watchConsoleErrors();
  // Stays true during the first retry, so the board fails a second time and the button for a
  // reload appears.
  let isBroken = true;
  function Board() {
    if (isBroken) throw new Error('a fault in the board');
    return <p>看板的內容</p>;
  }
  const reload = vi.fn<() => void>();
  const { screen } = await openShell({ at: '/board', apps: { board: Board }, services: { reload } });
  await screen.getByRole('button', { name: '再試一次' }).click();

  await expectError('a fault in the board');
  await screen.getByRole('button', { name: '重新載入' }).click();
  expect(reload).toHaveBeenCalledOnce();

  // The replaced `reload` leaves the page as it is, so the message is still on screen and the
  // retry can now succeed.
  isBroken = false;
  await screen.getByRole('button', { name: '再試一次' }).click();
  await expect.element(screen.getByText('看板的內容')).toBeVisible();
});

test('a Back with unsaved changes shows one question: "no" keeps the address, and "yes" goes back once', async () => {
  const { apps } = twoApps();
  const { screen, router, asked, path } = await openShell({
    at: '/board/first',
    apps: { ...apps, workflow: FormApp },
  });
  // Builds the history board, calendar, form. One step back from the form is the calendar, and two
  // steps are the board.
  await router.navigate('/calendar/first');
  await router.navigate('/workflow');
  await screen.getByLabelText('內容').fill('新的流程');

  const moves: string[] = [];
  const stop = router.subscribe(({ location }) => {
    // The router also reports changes that leave the address alone. Equal paths in a row are kept
    // once, so the list shows only real moves.
    if (moves.at(-1) !== location.pathname) moves.push(location.pathname);
  });
  window.history.back();
  await expect.poll(() => asked).toHaveLength(1);
  expect(asked[0]?.question).toBe(FORM_APP_QUESTION);
  // The question may appear before the router has undone the navigation.
  await expect.poll(path).toBe('/workflow');
  asked[0]?.answer(false);
  // Gives a wrong late move the time to happen before the address and the text are checked.
  await motionEnds();
  expect(path()).toBe('/workflow');
  await expect.element(screen.getByLabelText('內容')).toHaveValue('新的流程');

  window.history.back();
  await expect.poll(() => asked).toHaveLength(2);
  asked[1]?.answer(true);
  await expect.poll(path).toBe('/calendar/first');
  await expect.element(screen.getByText('行事曆：first')).toBeVisible();
  // The refused Back leaves only `/workflow` in the list, and the confirmed one adds
  // `/calendar/first`. If the calendar had been shown before the answer, it would appear more than
  // once, with `/workflow` between.
  expect(moves).toEqual(['/workflow', '/calendar/first']);
  expect(asked).toHaveLength(2);
  stop();

  // The history is unchanged: it is still possible to go back once and forward twice, without further questions.
  window.history.back();
  await expect.poll(path).toBe('/board/first');
  // From the first entry, two steps forward pass the calendar and reach the form. This only works
  // if the confirmed Back neither added nor dropped an entry.
  window.history.go(2);
  await expect.poll(path).toBe('/workflow');
  expect(asked).toHaveLength(2);
});

test('a native dialog that blocks the whole page can also decide about a Back', async () => {
  // The first question gets "no" and the second "yes". The rest of the list counts the questions:
  // `[true]` after one, `[]` after two.
  const answers = [false, true];
  const { apps } = twoApps();
  const { screen, router, path } = await openShell({
    at: '/board/first',
    apps: { ...apps, workflow: FormApp },
    askToConfirm: {
      // Like the browser's own dialog, it blocks everything else until it is answered.
      ask: async () => {
        const end = performance.now() + 50;
        // A busy loop holds the thread for 50 ms, so no event or timer can run meanwhile. Awaiting
        // a timer would let the router go on and would not be like a native dialog.
        while (performance.now() < end);
        return answers.shift() ?? false;
      },
    },
  });
  await router.navigate('/workflow');
  await screen.getByLabelText('內容').fill('新的流程');
  window.history.back();
  await expect.poll(() => answers).toEqual([true]);
  await motionEnds();
  expect(path()).toBe('/workflow');

  window.history.back();
  await expect.poll(path).toBe('/board/first');
  await expect.element(screen.getByText('看板：first')).toBeVisible();
  expect(answers).toEqual([]);
});

test('the rail asks before it leaves the current address, but not if the address stays the same', async () => {
  const { apps } = twoApps();
  const { screen, asked, path } = await openShell({
    at: '/workflow',
    apps: { ...apps, workflow: FormApp },
  });
  await screen.getByLabelText('內容').fill('新的流程');
  // This link leads to the address that is already open. Nothing would be lost, so the unsaved
  // text alone is no reason to ask.
  await screen.getByRole('link', { name: '工作流' }).click();
  expect(asked).toHaveLength(0);

  await screen.getByRole('link', { name: '看板' }).click();
  await expect.poll(() => asked).toHaveLength(1);
  asked[0]?.answer(false);
  expect(path()).toBe('/workflow');

  await screen.getByRole('button', { name: '儲存' }).click();
  await screen.getByRole('link', { name: '看板' }).click();
  await expect.element(screen.getByText('看板：first')).toBeVisible();
  // Still the one question from before. After the save the form has nothing to lose, and the same
  // link works at once.
  expect(asked).toHaveLength(1);
});

test('a navigation by the client, such as one from a menu, asks before it closes a form with changes', async () => {
  const answers = [false, true];
  const askToConfirm = { ask: async () => answers.shift() ?? false };
  const { apps } = twoApps();
  const { screen, router, path } = await openShell({
    at: '/workflow',
    apps: { ...apps, workflow: FormApp },
    askToConfirm,
  });
  // Made from the router outside any component, as code without a React context has to do it. It
  // shares the list of answers with the shell, so questions from both are counted together.
  const move = createGuardedNavigate(router, askToConfirm);
  await screen.getByLabelText('內容').fill('新的流程');
  await move('/board/first', { state: NEW_ITEM_REQUEST });
  expect(path()).toBe('/workflow');
  // Just one answer is used up. If the guard and the shell both asked about the same move, the
  // "yes" would be gone too and the form would close.
  expect(answers).toEqual([true]);

  await move('/board/first', { state: NEW_ITEM_REQUEST });
  expect(path()).toBe('/board/first');
  // The state given to the guarded move has to survive the question, because the opened app reads
  // its request from the location.
  expect(router.state.location.state).toEqual(NEW_ITEM_REQUEST);
  await expect.element(screen.getByText('看板：first')).toBeVisible();
  // The answers are used up, so a question would now get "no" and hold the move. Arriving shows
  // that none was asked once the form was closed.
  await move('/calendar/first');
  expect(path()).toBe('/calendar/first');
});

test('a dialog stays when its own app changes the address, and closes when the person goes back or follows an alert', async () => {
  let move: NavigateFunction = () => {};
  function Board() {
    const [isOpen, setOpen] = useState(false);
    // Hands the app's own navigate function to the test. A move through it counts as made by the
    // app, unlike one through the router.
    move = useNavigate();
    return (
      <>
        <button onClick={() => setOpen(true)}>分享</button>
        {isOpen && <ModalShell title="分享" onClose={() => setOpen(false)} />}
      </>
    );
  }
  const { screen, router, path } = await openShell({ at: '/board/first', apps: { board: Board } });
  const dialog = screen.getByRole('dialog', { name: '分享' });
  const open = () => screen.getByRole('button', { name: '分享' }).click();
  await open();
  await move('/board/second');
  await expect.poll(path).toBe('/board/second');
  // Right after the address has changed, a dialog that is about to close may still be visible. The
  // frames give it time to disappear before the check.
  await nextFrames();
  await expect.element(dialog).toBeVisible();

  // The person does not follow the first alert, and the second one opens the page that is already shown.
  const release = pageUnsavedWork.hold({ questionBefore: () => '要離開嗎？' });
  await createGuardedNavigate(router, { ask: async () => false })('/board/third');
  release();
  await createGuardedNavigate(router, { ask: async () => true })('/board/second');
  // The app moves by itself again after two alerts that led nowhere. Neither of them may leave a
  // mark that makes this move close the dialog.
  await move('/board/fourth', { replace: true });
  await expect.poll(path).toBe('/board/fourth');
  await nextFrames();
  await expect.element(dialog).toBeVisible();

  await router.navigate(-1);
  await expect.element(dialog).not.toBeInTheDocument();
  // Opened again, because going back has closed it, and the followed alert needs an open dialog of
  // its own.
  await open();
  await createGuardedNavigate(router, { ask: async () => true })('/board/third');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(path()).toBe('/board/third');
});

test('a sign-out asks first, and if the page then stays, it protects unsaved work again', async () => {
  // This result means that the sign-out did not happen, so the page stays and its protection can
  // be checked afterwards.
  const signOut = vi.fn(async () => 'needs-connection' as const);
  const { screen, services, asked } = await openShell({
    at: '/workflow',
    apps: { workflow: FormApp },
    services: { signOut },
  });
  // `dispatchEvent` returns false if a listener has called `preventDefault` on a cancelable event.
  // For `beforeunload`, that is how a page asks the browser to hold the person back.
  const unloadIsRefused = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  await expect.element(screen.getByLabelText('內容')).toBeVisible();
  expect(unloadIsRefused()).toBe(false);
  await screen.getByLabelText('內容').fill('新的流程');
  expect(unloadIsRefused()).toBe(true);

  const signOutButton = screen.getByRole('button', { name: '登出' });
  await signOutButton.click();
  await expect.poll(() => asked).toHaveLength(1);
  asked[0]?.answer(false);
  await signOutButton.click();
  await expect.poll(() => asked).toHaveLength(2);
  // Covers both presses: the first was refused, and the second is still waiting for its answer.
  expect(signOut).not.toHaveBeenCalled();

  // Starts as true, so the false expected below can only come from the measurement inside
  // `signOut`.
  let unloadDuringSignOut = true;
  signOut.mockImplementationOnce(async () => {
    unloadDuringSignOut = unloadIsRefused();
    return 'needs-connection';
  });
  asked[1]?.answer(true);
  await expect.element(screen.getByText('需要連線才能登出。').first()).toBeVisible();
  expect(services.toasts.getState().messages).toHaveLength(1);
  // The person has already agreed to leave, so the browser must not ask a second time during the
  // sign-out. Once that has failed, the unsaved text is protected again.
  expect(unloadDuringSignOut).toBe(false);
  expect(unloadIsRefused()).toBe(true);
});

test('before the only copy of lost text disappears with its toast, the person is asked', async () => {
  const { screen, services } = await openShell({ at: '/workflow', apps: { workflow: FormApp } });
  // The form stays untouched in this test, so a refusal can only come from the lost text in the
  // toast.
  const asksBeforeClosing = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  await expect.element(screen.getByLabelText('內容')).toBeVisible();
  const lost = { title: '頁面被刪除了', words: '新的流程', copyLabel: '複製內容' };
  offerLostWords(services.workspace.toast, { writeText: async () => true }, lost);
  expect(asksBeforeClosing()).toBe(true);
  await screen.getByRole('button', { name: '複製內容' }).click();
  // The clipboard reported success, so the toast no longer holds the only copy and the page may
  // close without a question.
  expect(asksBeforeClosing()).toBe(false);
});

test('without a connection, an app that needs the site waits for it, and an open one stays open', async () => {
  const { apps } = twoApps();
  const { screen, router, setOnline } = await openShell({
    at: '/board',
    apps: { ...apps, workflow: FormApp, settings: FormApp },
  });
  await expect.element(screen.getByText('看板：first')).toBeVisible();
  setOnline(false);
  await router.navigate('/workflow');
  await expect.element(screen.getByRole('heading', { name: '需要連線' })).toBeVisible();
  await expect.poll(() => document.title).toMatch(/^workflow - /i);
  // The waiting screen of an ordinary app has no sign-out button, but that of the settings, opened
  // next, offers one.
  await expect.element(screen.getByRole('button', { name: '登出' })).not.toBeInTheDocument();
  await router.navigate('/settings');
  await expect.element(screen.getByRole('button', { name: '登出' })).toBeVisible();
  await router.navigate('/board');
  await expect.element(screen.getByText('看板：first')).toBeVisible();
  // Opened while still offline, so that the return of the connection alone has to bring up the
  // form, without another navigation.
  await router.navigate('/workflow');

  setOnline(true);
  await expect.element(screen.getByLabelText('內容')).toBeVisible();
  await screen.getByLabelText('內容').fill('新的流程');
  setOnline(false);
  // The typed text is still there, so the form was neither replaced by the waiting screen nor
  // mounted anew.
  await expect.element(screen.getByLabelText('內容')).toHaveValue('新的流程');
});

test('the former address of AI conversations leads to the current one', async () => {
  const { apps } = twoApps();
  const { screen, router, path } = await openShell({
    at: '/conversation/ai/5%20a',
    apps: { ...apps, 'ai-agent': () => <main>AI</main>, conversation: () => <main>對話內容</main> },
  });
  // The encoded space passes through unchanged. Decoding it, or encoding it again as `%2520`,
  // would lead to another conversation.
  await expect.poll(path).toBe('/ai-agent/conversation/5%20a');
  await router.navigate('/conversation/ai');
  expect(path()).toBe('/ai-agent/conversation');
  // One segment more than the former address had. It is not redirected and goes to the
  // conversation app as it is.
  await router.navigate('/conversation/ai/5/more');
  expect(path()).toBe('/conversation/ai/5/more');
  await expect.element(screen.getByText('對話內容')).toBeVisible();

  await router.navigate('/no-such-app');
  await expect.element(screen.getByText('對話內容')).not.toBeInTheDocument();
  await expect.element(screen.getByRole('link', { name: '看板' })).toBeVisible();
});

test('each notification reloads the list of the bell, until the shell is closed', async () => {
  const { apps } = twoApps();
  const { screen, services, live } = await openShell({ at: '/board', apps });
  await expect.poll(live.joined).toEqual(['App.User.User.user-1']);
  // The list is also loaded at the start and on subscription, so the spy comes after the join. The
  // hook looks up `load` in the store at each call and therefore finds the spy.
  const load = vi.spyOn(services.notifications.getState(), 'load');
  live.notify('App.User.User.user-1');
  expect(load).toHaveBeenCalledTimes(1);
  await screen.unmount();
  // Unmounting runs the cleanup of the hook, which leaves the channel, so no later notification
  // can reach a closed shell.
  expect(live.joined()).toEqual([]);
});
