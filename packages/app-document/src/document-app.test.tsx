/*
 * Tests the whole document app in the browser against a test site: its addresses, the creation of
 * a page, and its behaviour offline. The tests act through the sidebar, the router and the
 * keyboard, and compare the screen with what the site has stored or was asked for. The offline
 * tests switch the connection off and on and let time pass, because a short gap and a long one
 * have different results. Those that need a Cached Copy must wait for it before the connection
 * goes.
 */
import { PAGE_NOT_FOUND } from '@velmora/core/document/page-address';
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { OFFLINE_WORDS } from '@velmora/core/http/failure-lines';
import { firstPause } from '@velmora/core/http/retry-pauses';
import { CUT_OFF } from '@velmora/hooks/document/body/save-failure-words';
import { NEW_ITEM_REQUEST } from '@velmora/shell/new-item-request';
import { openDocuments, type OpenDocumentsOptions } from '@velmora/test-kit/document/open-documents';
import { expectNotice } from '@velmora/test-kit/document/page-controls';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { setOnline } from '@velmora/test-kit/set-online';
import { passTime, passTimeUntil } from '@velmora/test-kit/pass-time';
import { SEEDED_PAGES as pages } from '@velmora/test-kit/site/document';
import { describe, expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import DocumentApp from './document-app';

/**
 * A line of the page 我的筆記. The offline test types behind it and finds its own letters by it.
 */
const IDEA = '二樓靠窗的位置可以辦小型讀書會。';

describe('addresses', () => {
  test('a page that is opened by its id has its Custom Link in the address, and Back and Forward move between pages', async () => {
    const { screen, column, sidebar, heading, path, router } = await openDocuments(DocumentApp, {
      open: 'handbook',
    });
    await expect.element(column).toHaveTextContent('歡迎來到港邊書店');
    expect(path()).toBe('/document/handbook');
    await expectAccessible();

    // A position other than the top, so that the checks below can tell a fresh page from a
    // restored one.
    (await screen.getByRole('main').findElement()).scrollTo(0, 400);
    // The headings in the body come after the title.
    await expect.element(screen.getByRole('heading', { level: 1 }).first()).toHaveTextContent('門市手冊');
    await sidebar.getByText('工地會議紀錄').click();
    await expect.element(column).toHaveTextContent('鋪面改用透水磚');
    // A page that is opened from the sidebar starts at the top and does not inherit the 400 of the
    // last one.
    expect((await screen.getByRole('main').findElement()).scrollTop).toBe(0);
    await router.navigate(-1);
    await expect.element(column).toHaveTextContent('歡迎來到港邊書店');
    // Back restores the position. It is polled, as the text may be there before the scroll
    // position is.
    await expect.poll(() => screen.getByRole('main').element().scrollTop).toBe(400);
    await router.navigate(1);
    await expect.element(heading).toHaveTextContent('工地會議紀錄');
  });

  test('an address in another format is replaced, and the app stays on the screen meanwhile', async () => {
    const { screen, sidebar, heading, router } = await openDocuments(DocumentApp, { at: '/document/?a=1#b' });
    await expect.element(screen.getByText('Pick a page or make a new one')).toBeVisible();
    // Just the slash at the end is gone. The search and the hash must survive the replacement.
    expect(router.state.location).toMatchObject({ pathname: '/document', search: '?a=1', hash: '#b' });

    // Kept to compare the element itself: if the app were drawn anew for the replaced address, the
    // sidebar would look the same but be another node.
    const drawn = await sidebar.findElement();
    await router.navigate('/document/handbook/edit/');
    await expect.element(heading).toHaveTextContent('門市手冊');
    expect(router.state.location.pathname).toBe('/document/handbook');
    expect(await sidebar.findElement()).toBe(drawn);
  });

  test('a forbidden page, and one that is deleted while it is open, show a message', async () => {
    const { screen, site, heading, goTo } = await openDocuments(DocumentApp, { open: 'plants' });
    const notFound = screen.getByTestId('page-not-found');
    await expect.element(heading).toHaveTextContent('植栽養護筆記');
    // Deleted in the site's table, not through the app, so the open page has to learn of it
    // without a navigation.
    await site.tables.document_pages.patch(pages.plants, { deleted_at: await site.time() });
    await expect.element(notFound).toHaveTextContent(PAGE_NOT_FOUND);

    // Goes to a readable page first, so the message found at the end cannot be the one of the
    // deleted page.
    await goTo('notes');
    await expect.element(heading).toHaveTextContent('我的筆記');
    await goTo('forbidden');
    // The app waits five seconds for the page's row.
    await passTimeUntil(() => notFound.query());
  });

  test('a link from another app opens its page, and leaving the app ends the visit', async () => {
    const { screen, platform, router, heading, switchToEdit, column, path } = await openDocuments(
      DocumentApp,
      {
        open: 'plants',
        apps: { board: () => <h1>看板</h1> },
      },
    );
    await expect.element(column).toHaveTextContent('新種的灌木');
    // Edit mode is switched on so that the end of this test can show that it did not outlast the
    // visit.
    await switchToEdit();
    await router.navigate('/board');
    await expect.element(column).not.toBeInTheDocument();
    expect(path()).toBe('/board');

    await platform.linkOpening?.open(`/document/${pages.notes}`);
    await expect.element(heading).toHaveTextContent('我的筆記');
    // The button offers to switch to edit mode, so the new visit began in view mode.
    await expect.element(screen.getByRole('button', { name: '切換編輯模式' })).toBeVisible();
  });
});

test('新增文檔 creates one private page and opens it with the focus in its title', async () => {
  const { site, router, titleBox, column, body, path, goTo } = await openDocuments(DocumentApp);
  // The request travels in the state of the navigation, so the address itself does not show it.
  await router.navigate('/document', { state: NEW_ITEM_REQUEST });
  await expect.element(titleBox).toHaveFocus();
  // Enter moves from the title to the body, so the body must exist before the keys are pressed.
  await expect.poll(body).not.toBeNull();
  await userEvent.keyboard('Plan{Enter}First words');

  // Read from the address at each call. In /document/abc the parts are '', 'document' and 'abc',
  // so index 2 is the id.
  const id = () => path().split('/')[2]!;
  await expect.poll(() => site.services.pages.lines(id())).toContain('First words');
  await expect
    .poll(() => site.tables.document_pages.get(id()))
    .toMatchObject({ title: 'Plan', project_id: null });

  await goTo('notes');
  await expect.element(titleBox).toHaveValue('我的筆記');
  await router.navigate(-1);
  await expect.element(column).toHaveTextContent('First words');
  // The focus in the title belongs to the creation. Coming back to the page must not take it
  // again.
  await expect.element(titleBox).not.toHaveFocus();
  await router.navigate(-1);
  await expect.element(column).not.toBeInTheDocument();
  // Back has passed the start of the creation, and still one request was sent in total.
  await expect.poll(() => site.askedFor(pageEndpoints.create)).toHaveLength(1);
});

describe('offline', () => {
  /** Opens a page, and waits until its body is in the local database. */
  async function openKept(options: OpenDocumentsOptions) {
    const app = await openDocuments(DocumentApp, options);
    // Without a local database the count is 0, so the wait below goes on instead of passing too
    // early.
    const copies = async () =>
      (await app.store.powerSync()?.getAll('select id from page_cached_copies'))?.length ?? 0;
    // The tests cut the connection after this. A page whose copy is not yet stored could not be
    // opened then.
    await expect.poll(copies).toBe(1);
    return app;
  }

  test('a page that was read before opens read-only, another says that it is not available, and both work again online', async () => {
    const { screen, site, column, body, goTo, switchToEdit, typeAfter } = await openKept({
      open: 'handbook',
      // Sixty more lines make the page long enough for its scroll position to matter.
      prepare: (site) =>
        site.services.pages.append(
          pages.handbook,
          Array.from({ length: 60 }, (_, day) => `第 ${day} 天`),
        ),
    });
    const farLine = column.getByText('第 40 天');
    await expect.element(column).toHaveTextContent('歡迎來到港邊書店');
    await switchToEdit();
    setOnline(false);
    // This page has not been opened in the test, so the device has no copy of it.
    await goTo('wages');
    await expect
      .element(screen.getByTestId('page-not-on-device').getByTestId('reconnect-button'))
      .toBeVisible();
    await goTo('handbook');
    await expectNotice('目前離線', () => column.getByText('客訂單.pdf').click());
    // Read-only, although edit mode was switched on before the connection was lost.
    expect(body()?.isContentEditable).toBe(false);

    (await farLine.findElement()).scrollIntoView();
    setOnline(true);
    await expect.poll(() => body()?.isContentEditable).toBe(true);
    // The body becomes editable again under the reader, and the line that was in view must stay
    // there.
    await expect.element(farLine).toBeInViewport();
    await typeAfter('就真的讓他隨便看看。', '!');
    await expect
      .poll(async () => (await site.services.pages.lines(pages.handbook)).join())
      .toContain('看看。!');
  });

  test('a short gap does not interrupt the person who writes, and after a long one the caret is where it was', async () => {
    // The pause is shared by the module, so the old value is kept and put back when the test ends.
    const quickPause = firstPause.ms;
    firstPause.ms = 250;
    onTestFinished(() => void (firstPause.ms = quickPause));
    const { screen, site, http, column, body, switchToEdit, typeAfter, titleBox } = await openKept({
      open: 'notes',
    });
    // As in the desktop program, the connection only counts as offline after a long gap.
    let isLongGap = false;
    // The function reads the variable at each call, so setting `isLongGap` later is enough to
    // change the answer.
    Object.assign(http.connection!, { saysOffline: () => isLongGap });
    const status = column.getByRole('status');
    const saved = () => site.services.pages.lines(pages.notes);
    await expect.element(column).toHaveTextContent(IDEA);
    await switchToEdit();
    await typeAfter(IDEA, 'a');
    setOnline(false);
    await userEvent.keyboard('b');
    await passTime(5000);
    await userEvent.keyboard('c');
    // Five seconds without a connection bring no message, and typing goes on.
    expect(status.query()).toBeNull();
    setOnline(true);
    await userEvent.keyboard('d');
    // The letters b and c were typed during the gap. They must arrive in order, between a and d.
    await expect.poll(saved).toContain(`${IDEA}abcd`);

    setOnline(false);
    // Leaves the caret between d and e, a place that differs from the end of the line.
    await userEvent.keyboard('e{ArrowLeft}');
    await passTime(10_000);
    isLongGap = true;
    await expect.element(status).toHaveTextContent(CUT_OFF);
    expect(body()?.isContentEditable).toBe(false);
    await userEvent.keyboard('{Control>}{Shift>}E{/Shift}{/Control}');
    // A notice would need a moment to appear, so its absence is checked after some frames.
    await nextFrames();
    expect(screen.getByTestId('page-notice').query()).toBeNull();
    await passTime(60_000);
    await userEvent.keyboard('lost');
    await expect.element(status).toHaveTextContent(CUT_OFF);
    isLongGap = false;
    setOnline(true);
    await expect.element(status).not.toBeInTheDocument();
    await userEvent.keyboard('f');
    // The f stands before the e, so the caret is where it was left. The word typed while the body
    // was read-only is missing.
    await expect.poll(saved).toContain(`${IDEA}abcdfe`);

    await titleBox.click();
    // End and one step left put the caret before 記, so x makes 我的筆x記.
    await userEvent.keyboard('{End}{ArrowLeft}x');
    setOnline(false);
    await passTime(10_000);
    await userEvent.keyboard('lost{Enter}');
    setOnline(true);
    await userEvent.keyboard('y');
    // The y follows the x directly: the caret was kept, and neither the word nor the Enter typed
    // in the gap had an effect.
    await expect.element(titleBox).toHaveValue('我的筆xy記');
    await expect.element(titleBox).toHaveFocus();
  });

  test('after a longer gap, 新增文檔 says why it creates no page', async () => {
    const { screen, site, router } = await openDocuments(DocumentApp);
    const createButton = screen.getByRole('button', { name: '新增文件' });
    await expect.element(createButton).toBeVisible();
    setOnline(false);
    // The button disappears once the app counts as offline. The request for a new page must come
    // after that.
    await passTimeUntil(() => !createButton.query());
    await router.navigate('/document', { state: NEW_ITEM_REQUEST });
    await expect.element(screen.getByText(OFFLINE_WORDS).first()).toBeVisible();
    expect(await site.askedFor(pageEndpoints.create)).toEqual([]);
  });

  test('a body that only exists as a Cached Copy is shown, and nothing is sent for it', async () => {
    const { site, column, lines, goTo, screen } = await openKept({
      open: 'summary',
      // The page is locked before it is opened, so the test does not write in it.
      prepare: (site) => site.tables.document_pages.patch(pages.summary, { settings: '{"locked":true}' }),
    });
    await expect.element(screen.getByRole('button', { name: '已鎖定' })).toBeVisible();
    setOnline(false);
    // Visits another page, so that the body of the first has to be shown anew from its copy.
    await goTo('wages');
    await expect.element(screen.getByTestId('page-not-on-device')).toBeVisible();
    await goTo('summary');
    await expect.element(column).toHaveTextContent('舊鋪面已經拆除完畢。');
    expect(lines()).toHaveLength(2);
    // Showing a copy is no change. An update sent for it would write to a page that nobody has
    // edited.
    expect(await site.askedFor(pageEndpoints.sendUpdate)).toEqual([]);
  });
});
