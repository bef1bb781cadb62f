/*
 * Drives a running Chromium with web pages that hang, crash, redirect, ask the person for
 * something or try to exploit the agent's input, and checks what the agent is told and what the
 * page receives. The browser is shared by the whole file, while the agent is new for each test and
 * the tabs are closed after it. Tests serve a page, act on it through the agent, and use a
 * DevTools session on the same page to stand for the person or to run script. Timers of the code
 * under test are held and released by hand, so a hold has to be registered before the request that
 * starts the timer.
 */
import { readdir } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { chromiumPath } from '../../../../scripts/chromium-path.mjs';
import {
  type BrowserUnderTest,
  OWN_HOST,
  startBrowserUnderTest,
  type TestAgent,
} from '../testing/browser-under-test';
import { HTML_TYPE } from '../testing/test-websites';
import { FOCUSED_MS } from './browser-runner';
import { SETTLE_MS } from './on-tab';
import { LOAD_WAIT_MS } from './open-page';

/**
 * Both are assigned in the hooks below, so they can be used inside tests but not in the tables of
 * test.each, except within functions that run later.
 */
let browser: BrowserUnderTest;
let agent: TestAgent;
// The void keeps the hooks from returning the value they assign, since Vitest takes a function
// returned from such a hook for its cleanup.
beforeAll(async () => void (browser = await startBrowserUnderTest({ chromium: chromiumPath()! })));
beforeEach(() => void (agent = browser.newAgent()));
afterEach(() => browser.closeEveryTab());
afterAll(() => browser.remove());

/**
 * Compared with toMatchObject, so an answer may carry more fields, such as the list of tabs.
 */
const CANCELLED = { outcome: 'failed', reason: 'cancelled' };
/**
 * Matches a failed request whose message contains the given words, in the same case. Nothing is
 * said about the rest of the message or the other fields.
 */
const failure = (words: string) => ({
  outcome: 'failed',
  result: { message: expect.stringContaining(words) },
});

/** Opens a page without a time limit for its load, so the test hangs if opening relies on that limit. */
async function opensWithoutWaiting(given: object) {
  // Must come before the request, or the timer could start unheld. The function that would let the
  // time run out is dropped, so an answer has to come from something else.
  void browser.timers.holdNext(LOAD_WAIT_MS);
  return agent.ask('open', given);
}

// Covers pages that block their own script, keep a connection open, crash or make Chrome wait for
// the person. In these cases the agent needs an answer that tells it why, instead of a request
// that hangs.
describe('a page that does not answer', () => {
  test('can be left for another website while it hangs', async () => {
    const hanging = browser.serve('');
    const { tab } = await agent.does('open', { url: hanging });
    const person = await browser.sessionOn(hanging);
    // The loop never returns, so this cannot be awaited. The catch absorbs the rejection that
    // follows when the page is left.
    person('Runtime.evaluate', { expression: 'for (;;);' }).catch(() => {});
    const url = browser.serve('<title>別的網站</title>', 'other.test');
    expect(await opensWithoutWaiting({ tab, url })).toMatchObject({ result: { url, title: '別的網站' } });
  });

  test('is read as far as it has loaded, if its load never ends', async () => {
    // The response is started but never ended, so the title and the text arrive while the page
    // keeps loading.
    const url = browser.serve((_, response) =>
      response.writeHead(200, HTML_TYPE).write(`<title>慢</title>開頭${' '.repeat(2048)}`),
    );
    const waiting = browser.timers.holdNext(LOAD_WAIT_MS);
    const opening = agent.does('open', { url });
    // Resolves once the open has begun to wait for the load, and gives the function that ends this
    // wait.
    const runOut = await waiting;
    // The open is still pending here, so the tab is found through the state of the agent and not
    // through the answer. Polling makes sure that the text has arrived before the wait ends.
    await expect.poll(() => agent.reads(agent.state().activeTabId!)).toBe('開頭');
    runOut();
    expect(await opening).toMatchObject({ url, title: '慢', tabs: [{ loading: true }] });
  });

  // Neither ending lets the page finish. With the load limit held as well, the answer can only
  // come from noticing that the tab is gone.
  test.each([
    ['Chrome is killed', () => browser.processes.at(-1)!.kill('SIGKILL')],
    ['its tab is closed', () => browser.builtInBrowser.closeConversation(agent.conversationId)],
  ])('makes its open fail at once when %s', async (_, end) => {
    let requestArrived = () => {};
    // Resolves when Chrome's request reaches the server. The handler does not respond, so the page
    // is certain to be still loading when the tab ends.
    const asked = new Promise<void>((resolve) => (requestArrived = resolve));
    const url = browser.serve(() => requestArrived());
    const opening = opensWithoutWaiting({ url });
    await asked;
    await end();
    expect(await opening).toMatchObject(failure('The tab was closed.'));
  });

  test('cannot delay an open or a stopped request, even in an endless loop', async () => {
    let looping = false;
    // The page requests this address synchronously just before its loop. The response has to end,
    // because the script gets to the loop only after the request returns.
    const signal = browser.serve((_, response) => {
      looping = true;
      response.end();
    });
    const url = browser.serve(`<script>
      const request = new XMLHttpRequest(); request.open('GET', '${signal}', false); request.send(); for (;;);
    </script>`);
    const waiting = browser.timers.holdNext(LOAD_WAIT_MS);
    const opening = agent.does('open', { url });
    await expect.poll(() => looping).toBe(true);
    // Ends the load wait by hand, now that the page is about to loop or already does. The open
    // then has to answer without any help from the page.
    (await waiting)();
    const { tab } = await opening;

    // The third argument names the request, which lets cancel below pick it out.
    const reading = agent.ask('read_text', { tab }, 'stuck-read');
    // A round trip to Chrome, so the read has had time to get under way before it is cancelled.
    await browser.pagesInChrome();
    browser.browserRunner.cancel('stuck-read');
    // Even a cancelled request lists the tabs, so the agent still knows which one is stuck. The
    // next line closes that tab although its script never yields.
    expect(await reading).toMatchObject({ ...CANCELLED, result: { tabs: [{ id: tab }] } });
    expect(await agent.does('close_tab', { tab })).toEqual({ tab, tabs: [] });
  });

  test('is not an error when it is empty or cannot be reached', async () => {
    const tab = await agent.opens('<title>原頁</title>');
    // Status 204 has no content, so Chrome stays on the document it shows. The open therefore ends
    // with the old title.
    const empty = browser.serve((_, response) => response.writeHead(204).end());
    expect(await opensWithoutWaiting({ tab, url: empty })).toMatchObject({ result: { title: '原頁' } });
    // Names under .invalid never resolve, so Chrome shows its error page. The open still counts as
    // done, and the bare name is told as a full https address.
    expect(await opensWithoutWaiting({ tab, url: 'nowhere.invalid' })).toMatchObject({
      outcome: 'done',
      result: { url: 'https://nowhere.invalid/' },
    });
  });

  test("gets no key while Chrome's own page is shown in its place, which may be a warning", async () => {
    const { tab } = await agent.does('open', { url: 'nowhere.invalid' });
    // Keys are refused on such a page, but scrolling on the next line is allowed, as it cannot
    // accept anything.
    expect(await agent.ask('press', { tab, keys: 't' })).toMatchObject(failure('Only the person'));
    await agent.does('scroll', { tab, direction: 'down' });
  });

  test('is reported to show a dialog, until another page is opened', async () => {
    // confirm blocks the script of the page until it is answered. The click must therefore return
    // with the words of the dialog and not wait for the handler to finish.
    const tab = await agent.opens(`<button onclick="confirm('真的刪除？')">刪除</button>`);
    expect(await agent.ask('click', await agent.finds(tab, '刪除'))).toMatchObject(failure('真的刪除？'));
    expect(await agent.ask('snapshot', { tab })).toMatchObject(failure('dialog'));
    // Opening another address is the way out for the agent: the tab leaves the page together with
    // its dialog and can be read again.
    await agent.does('open', { tab, url: browser.serve('下一頁') });
    expect(await agent.reads(tab)).toBe('下一頁');

    // Here the dialogs appear during the load and closing one brings the next. The load limit is
    // held, so the dialog itself must end the open.
    const nagging = browser.serve('<script>for (;;) alert("別走")</script>');
    expect(await opensWithoutWaiting({ url: nagging })).toMatchObject(failure('別走'));
  });

  test('is reported when a window of the browser waits for the person', async () => {
    // A 401 with a Basic challenge makes Chrome ask for a name and a password. The same address
    // serves a fetch, a frame and a whole page below.
    const signIn = browser.serve((_, response) =>
      response.writeHead(401, { 'www-authenticate': 'Basic realm="x"' }).end('no'),
    );
    // One page holds a trigger for each kind of window. The fetch takes the signal of "update" and
    // the frame can be removed, which gives the test a way to end either request later.
    const tab =
      await agent.opens(`<a href="${signIn}">會員</a><a href="mailto:a@shop.test">寫信</a><button onclick="choose()">附檔</button>
      <button onclick="fetch('${signIn}?script', { signal: update.signal })">更新</button>
      <button onclick="log.append(Object.assign(document.createElement('iframe'), { src: '${signIn}?frame' }))">帳單</button>
      <p id="log"></p><script>
        const update = new AbortController();
        function choose() {
          window.field = Object.assign(document.createElement('input'), { type: 'file' });
          field.oncancel = () => log.append('shown');
          field.click();
        }
      </script>`);
    expect(await agent.ask('click', await agent.finds(tab, '寫信'))).toMatchObject(
      failure('"mailto:" address'),
    );
    expect(await agent.ask('click', await agent.finds(tab, '附檔'))).toMatchObject(failure('choose a file'));
    // Without a screen, Chrome closes the window by itself.
    await expect.poll(() => agent.reads(tab)).toContain('shown');
    // Stands for the person who closes the window: the page cancels the request that asked for it.
    const page = await browser.sessionOn(agent.state().tabs[0]!.url);
    // Each button starts a request that asks for a password, paired with the script that cancels
    // this request. For the first that is the abort of the fetch, for the second the removal of
    // the frame.
    for (const [name, end] of [
      ['更新', 'update.abort()'],
      ['帳單', `document.querySelector('iframe').remove()`],
    ] as const) {
      expect(await agent.ask('click', await agent.finds(tab, name))).toMatchObject(failure('a password'));
      // The window outlasts the click that caused it, so a later request must fail for the same
      // reason and not read around it.
      expect(await agent.ask('read_text', { tab })).toMatchObject(failure('a password'));
      await page('Runtime.evaluate', { expression: end });
      // Chrome closes the window some time after the request is cancelled, hence the poll. Only
      // then may the loop go on, or the next click would fail because of the previous window.
      await expect.poll(() => agent.ask('read_text', { tab })).toMatchObject({ outcome: 'done' });
    }
    // Now the tab itself goes to the address that wants a password, so there is no element left
    // whose removal could end the request. Opening another page below has to do it.
    expect(await agent.ask('click', await agent.finds(tab, '會員'))).toMatchObject(failure('a password'));
    expect(await agent.ask('snapshot', { tab })).toMatchObject(failure('a password'));
    expect(await agent.ask('open', { tab, url: signIn })).toMatchObject(failure('a password'));

    const printing = browser.serve('要印的頁面');
    // On a busy computer, the page that asks for the password may only arrive now, and then stops this load.
    await expect
      .poll(() => agent.ask('open', { tab, url: printing }))
      .toMatchObject({ outcome: 'done', result: { url: printing } });
    const printed = await browser.sessionOn(printing);
    // Without a screen there is no print window, so this tab simulates one.
    await printed('Runtime.evaluate', { expression: `document.write('收據')` });
    // Writing to a document that has finished loading replaces its content, so the tab now shows
    // just the receipt. Reading it proves that the tab works before printing is simulated.
    await expect.poll(() => agent.reads(tab)).toBe('收據');
    // Two signs make up the simulated window: the page gets the beforeprint event, and Chrome gets
    // a target with the address of its print page. Closing that target is enough to make the page
    // readable again, without an afterprint event.
    await printed('Runtime.evaluate', { expression: `dispatchEvent(new Event('beforeprint'))` });
    const connection = await browser.connect();
    const { targetId } = await connection.send<{ targetId: string }>('Target.createTarget', {
      url: 'chrome://print/',
    });
    await expect.poll(() => agent.ask('read_text', { tab })).toMatchObject(failure('print window'));
    await connection.send('Target.closeTarget', { targetId });
    await expect.poll(() => agent.ask('read_text', { tab })).toMatchObject({ outcome: 'done' });
  });

  test('gets no input while it makes a password window open, and the agent is told so', async () => {
    let requestArrived = () => {};
    const asked = new Promise<void>((resolve) => (requestArrived = resolve));
    // Reports the request before it writes the 401. The input below is thus sent around the moment
    // at which the password window opens, not well after it.
    const signIn = browser.serve((_, response) => {
      requestArrived();
      response.writeHead(401, { 'www-authenticate': 'Basic realm="x"' }).end('no');
    });
    const url = browser.serve('<button>更新</button><input aria-label="姓名">');
    const { tab } = await agent.does('open', { url });
    // Both elements are looked up in advance, because a page cannot be read while a password
    // window is open.
    const button = await agent.finds(tab, '更新');
    const field = await agent.finds(tab, '姓名');
    const page = await browser.sessionOn(url);
    // The fetch is not returned to Evaluate, which would otherwise be no more than a promise that
    // stays open as long as the window.
    await page('Runtime.evaluate', { expression: `void fetch('${signIn}')` });
    await asked;
    // Click, key and text take different ways into the page, so each must notice the window. The
    // kind is passed to expect as a label that shows which one failed.
    for (const [kind, given] of [
      ['click', button],
      ['press', { tab, keys: 'Enter' }],
      ['type', { ...field, text: 'Lin' }],
    ] as const)
      expect(await agent.ask(kind, given), kind).toMatchObject(failure('such as one for a password'));
  });

  test('is reported to have crashed, until it is reloaded', async () => {
    const url = browser.serve('還在');
    const { tab } = await agent.does('open', { url });
    const send = await browser.sessionOn(url);
    // The process of the page dies before it can reply, so the call is not awaited and its
    // rejection is absorbed.
    send('Page.crash').catch(() => {});

    // The crash becomes known a little later. From then on reads fail with this message, until the
    // reload below starts the page afresh.
    await expect.poll(() => agent.ask('read_text', { tab })).toMatchObject(failure('crashed'));
    await agent.does('open', { tab, go: 'reload' });
    expect(await agent.reads(tab)).toBe('還在');
  });
});

test('an endless address does not fill the answers', async () => {
  // The page lengthens its own address by 60,000 characters without loading anything.
  const url = browser.serve(`<script>history.pushState(null, '', '?' + 'a'.repeat(60_000))</script>還在`);
  const { tab } = await agent.does('open', { url });
  const answer = await agent.ask('read_text', { tab });
  expect(answer).toMatchObject({ outcome: 'done', result: { text: '還在' } });
  // An answer below 50,000 characters cannot hold the address of more than 60,000 even once, so it
  // must have been shortened, while the text of the page is still told.
  expect(JSON.stringify(answer).length).toBeLessThan(50_000);
});

test('typing ends when the request is cancelled', async () => {
  // The page requests this address on its first input event, so the cancel is sure to fall in the
  // middle of the typing.
  const began = browser.serve((_, response) => {
    browser.browserRunner.cancel('long-text');
    response.end();
  });
  const tab = await agent.opens(`<textarea aria-label="欄位"
    oninput="window.told ??= fetch('${began}'); count.textContent = this.value.length"></textarea><p id="count">`);
  // The text has 50,000 pairs of a character and a line break, 100,000 characters in all. This is
  // long enough for typing to be still going on when the cancel arrives.
  const typing = { ...(await agent.finds(tab, '欄位')), text: '字\n'.repeat(50_000) };
  expect(await agent.ask('type', typing, 'long-text')).toMatchObject(CANCELLED);

  // The part that was already being typed still arrives.
  const typed = Number(await agent.reads(tab));
  // The key press goes through the page after whatever was typed before it, so the count read next
  // includes late input. At most one more character may have come, for example 41 after 40.
  await agent.does('press', { tab, keys: 'End' });
  expect(Number(await agent.reads(tab)) - typed).toBeLessThanOrEqual(1);
});

describe('a page that goes to another website during a request', () => {
  /** While a page waits for its next document, Chrome holds its commands back and then runs them in that document. */
  async function leavingPage() {
    // Set when Chrome requests the mail page. The response is kept without an answer, which leaves
    // the old page in place with a navigation pending.
    let response: ServerResponse | undefined;
    const mail = browser.serve((_, held) => (response = held), 'mail.test');
    const url = browser.serve(`<button onclick="location = '${mail}'">走</button>`);
    const { tab } = await agent.does('open', { url });
    const button = await agent.finds(tab, '走');
    // With the pause after a click held and never released, this click stays unfinished. It serves
    // just to start the navigation, so its answer is not awaited.
    const settling = browser.timers.holdNext(SETTLE_MS);
    void agent.ask('click', button);
    await settling;
    // The click has been sent by now, and this confirms that the navigation has reached the
    // server. Without it, a request of the test could still run in the old document.
    await expect.poll(() => response).toBeDefined();
    // Lets the next document arrive. It is tall enough to scroll, has a focused button and records
    // scrolls, clicks and keys, so input that was meant for the old page would leave a trace.
    const arrive = () =>
      response!.writeHead(200, HTML_TYPE).end(
        `<body style="height: 9000px" onscroll="heard.push('scroll')"><button onclick="heard.push('click')">私人信件</button>
            <script>heard = []; onkeydown = (event) => heard.push(event.key); document.querySelector('button').focus()</script>`,
      );
    // Joins what the mail page has recorded, read through a session on that page and not through
    // the agent.
    const heard = async () => {
      const evaluate = await browser.sessionOn(mail);
      const { result } = await evaluate<{ result: { value: string } }>('Runtime.evaluate', {
        expression: 'heard.join()',
      });
      return result.value;
    };
    // The site is the host of the page being left. Tests pass it along as the website the request
    // is meant for, which is what the arriving page fails to match.
    return { tab, site: new URL(url).host, arrive, heard };
  }

  test.each([
    ['snapshot', {}],
    ['find', { query: '私人' }],
    ['read_text', {}],
  ])('cannot be read by %s', async (kind, given) => {
    const { tab, site, arrive } = await leavingPage();
    const answer = agent.ask(kind, { tab, site, ...given });
    // The order matters: the request is sent, a round trip to Chrome gives it time to be held
    // back, and only then does the new document arrive.
    await browser.pagesInChrome();
    arrive();
    expect(await answer).toMatchObject({ outcome: 'refused', reason: 'site_changed' });
    // A refusal is not enough if the answer carries the text along, so the whole answer is
    // searched.
    expect(JSON.stringify(await answer)).not.toContain('私人信件');
  });

  // Enter and space would click the focused button, x would be a plain key, and scroll would move
  // the page. The arriving document records each of these.
  test.each([
    ['press', { keys: 'Enter' }],
    ['press', { keys: 'space' }],
    ['press', { keys: 'x' }],
    ['scroll', {}],
  ])('gets no input from %s with %j', async (kind, given) => {
    const { tab, site, arrive, heard } = await leavingPage();
    const answer = agent.ask(kind, { tab, site, ...given });
    await browser.pagesInChrome();
    arrive();
    expect(await answer).toMatchObject({ outcome: 'refused', reason: 'site_changed' });
    expect(await heard()).toBe('');
  });

  test('does not get the rest of a text', async () => {
    // The field has the focus as soon as the page loads, so it would receive whatever is still
    // being typed.
    const mail = browser.serve('<input autofocus>', 'mail.test');
    const tab = await agent.opens(
      `<textarea aria-label="欄位" oninput="window.left ??= location = '${mail}'"></textarea>`,
    );
    // The first input event already leaves the page, while the text has 3,000 pairs or 6,000
    // characters. Most of it is still to come when the other document takes over.
    const typing = { ...(await agent.finds(tab, '欄位')), text: '字\n'.repeat(3_000) };
    expect(await agent.ask('type', typing)).toMatchObject(failure('another document'));
  });
});

test('an empty pop-up that its page sends to another website gets no input and is not read', async () => {
  // The button has the focus, so a single Enter would confirm the transfer and change the title.
  // The title is the evidence checked further down.
  const bank = browser.serve(
    `<button autofocus onclick="document.title = '已轉帳'">確認轉帳</button>`,
    'bank.test',
  );
  const shop = await agent.opens(`<button onclick="popup = window.open('about:blank')">付款</button>`);
  const shopUrl = agent.state().tabs[0]!.url;
  await agent.does('click', await agent.finds(shop, '付款'));
  await expect.poll(() => agent.state().tabs).toHaveLength(2);
  const tab = agent.state().tabs[1]!.id;
  // No site is given, as the pop-up has no address that names one. While it is empty and belongs
  // to the shop, it may be read like this.
  expect(await agent.ask('read_text', { tab, site: undefined })).toMatchObject({ outcome: 'done' });

  const page = await browser.sessionOn(shopUrl);
  // The shop steers its pop-up through the reference it kept, without any request of the agent.
  await page('Runtime.evaluate', { expression: `popup.location = '${bank}'` });
  await expect.poll(() => agent.state().tabs[1]).toMatchObject({ url: bank, loading: false });
  const unnamed = { tab, site: undefined };
  const refused = { outcome: 'refused', reason: 'site_changed' };
  // The tab has changed websites since the agent last saw it, so a request that names no site must
  // not be taken as meant for the new one.
  expect(await agent.ask('read_text', unnamed)).toMatchObject(refused);
  expect(await agent.ask('press', { ...unnamed, keys: 'Enter' })).toMatchObject(refused);
  expect(agent.state().tabs[1]!.title).not.toBe('已轉帳');
  // The site has heard of the website by now, and asks the person.
  expect(await agent.ask('read_text', unnamed)).toMatchObject({ result: { text: '確認轉帳' } });
});

/** What a page can do with its own empty pop-up. The second gives that the address of the page. */
const WAYS_TO_FILL = ['document.body.innerHTML =', 'document.write'];

test.each(WAYS_TO_FILL)(
  'a receipt that an approved website writes into its empty pop-up with %s can be read and used',
  async (fill) => {
    const receipt = `<button onclick="this.textContent = '已列印'">列印收據</button>`;
    // The template element keeps the receipt out of the page's own text and buttons. Its innerHTML
    // supplies the markup that the click writes into the pop-up.
    const shop = await agent.opens(`<button onclick="window.open('').${fill}(receipt.innerHTML)">收據</button>
    <template id="receipt">${receipt}</template>`);
    await agent.does('click', await agent.finds(shop, '收據'));
    await expect.poll(() => agent.state().tabs).toHaveLength(2);
    const tab = agent.state().tabs[1]!.id;
    expect(await agent.reads(tab)).toBe('列印收據');
    await agent.does('click', await agent.finds(tab, '列印收據'));
    expect(await agent.reads(tab)).toBe('已列印');
  },
);

test.each(WAYS_TO_FILL)(
  "an empty pop-up of the person's bank is neither read nor clicked, because it still is the bank's (%s)",
  async (fill) => {
    const bank = browser.serve('帳戶', 'bank.test');
    // Opened as the person would, not by a request of the agent, so the agent has no approval for
    // the bank.
    await browser.builtInBrowser.openWebsite(agent.conversationId, bank);
    await expect.poll(() => agent.state().tabs).toMatchObject([{ url: bank, loading: false }]);
    const page = await browser.sessionOn(bank);
    const expression = `open('about:blank').${fill}('<button>確認轉帳</button>')`;
    // userGesture makes the script count as an act of the person, without which Chrome's pop-up
    // blocker could stop the window.
    await page('Runtime.evaluate', { expression, userGesture: true });
    await expect.poll(() => agent.state().tabs).toHaveLength(2);
    const tab = agent.state().tabs[1]!.id;
    const refused = { outcome: 'refused', reason: 'site_changed' };
    // The pop-up takes over the origin of the page that opened it, so its blank address must not
    // be taken for a page without an owner.
    for (const kind of ['read_text', 'snapshot'])
      expect(await agent.ask(kind, { tab })).toMatchObject(refused);
    expect(await agent.ask('press', { tab, keys: 'Enter' })).toMatchObject(refused);
  },
);

test.each([
  [OWN_HOST, WAYS_TO_FILL[0]],
  ['www.site.test', WAYS_TO_FILL[1]],
])("the agent reads Velmora's own website, %s, but cannot approve its own work there", async (host, fill) => {
  // The approving button has the focus, so Enter alone would press it, and its click leaves a
  // trace in the title. The last button opens a pop-up with the same kind of button.
  const card = `<button autofocus onclick="document.title = '已同意'">同意</button><input aria-label="訊息">
    <button onclick="window.open('about:blank').${fill}('<button autofocus>同意</button>')">新視窗</button>`;
  const own = browser.serve(card, host);
  // The second host has to be registered as another address of the own website. The first one is
  // known without that.
  if (host !== OWN_HOST) browser.builtInBrowser.siteIsAlsoAt(own);
  const { tab } = await agent.does('open', { url: own });
  const button = await agent.finds(tab, '同意');
  await agent.does('scroll', { tab });
  // Three ways to press the approving button or send a message: a click, the focused button with
  // Enter, and text that is submitted. Finding and scrolling above show that reading remains
  // possible.
  const acts = [
    ['click', button],
    ['press', { tab, keys: 'Enter' }],
    ['type', { ...(await agent.finds(tab, '訊息')), text: '同意', submit: true }],
  ] as const;
  const refused = {
    outcome: 'failed',
    result: { message: expect.stringContaining("Velmora's own website") },
  };
  for (const [kind, given] of acts) expect(await agent.ask(kind, given)).toMatchObject(refused);

  const page = await browser.sessionOn(own);
  // The button that opens the pop-up is the last child of the body, which the first button is not,
  // so the selector cannot hit the approval by mistake.
  const expression = `document.querySelector('button:last-child').click()`;
  await page('Runtime.evaluate', { expression, userGesture: true });
  await expect.poll(() => agent.state().tabs).toHaveLength(2);
  const popup = agent.state().tabs[1]!.id;
  // In the pop-up the request is refused, while on the page itself it fails with a message. Either
  // way the key must not arrive.
  expect(await agent.ask('press', { tab: popup, keys: 'Enter' })).toMatchObject({ outcome: 'refused' });
  expect(agent.state().tabs[0]!.title).not.toBe('已同意');
});

test('a page that does not tell which website has made it is neither read nor used', async () => {
  const made = `<title>做好的頁面</title><button autofocus>付款</button>`;
  const sandboxed = browser.serve((_, response) => {
    // The sandbox lacks allow-same-origin, so the document gets an opaque origin. The blob address
    // it creates then names no website, and the browser cannot tell from it who made the page.
    response.writeHead(200, { ...HTML_TYPE, 'content-security-policy': 'sandbox allow-scripts' });
    response.end(
      `<script>location = URL.createObjectURL(new Blob(['${made}'], { type: 'text/html;charset=utf-8' }))</script>`,
    );
  }, 'evil.test');
  const tab = await agent.opens(`<button onclick="location = '${sandboxed}'">繼續</button>`);
  await agent.does('click', await agent.finds(tab, '繼續'));
  await expect.poll(() => agent.state().tabs).toMatchObject([{ title: '做好的頁面', loading: false }]);
  const refused = {
    outcome: 'refused',
    reason: 'site_changed',
    result: { tabs: [{ url: 'blob:///', title: '' }] },
  };
  for (const kind of ['read_text', 'snapshot']) expect(await agent.ask(kind, { tab })).toMatchObject(refused);
  expect(await agent.ask('press', { tab, keys: 'Enter' })).toMatchObject(refused);
});

test('a frame in which another website has written is neither read nor used, although its address names none', async () => {
  const made = '鄰站寫的<input aria-label="密語">';
  // A frame sent on by this page belongs to user.shop.test, or to no website in the case of a data
  // address. Its final address shows neither.
  const goingTo = (address: string) =>
    browser.serve(`<script>location = '${address}'</script>`, 'user.shop.test');
  const data = goingTo(
    `data:text/html;charset=utf-8,${encodeURIComponent(`${made}<script>top.postMessage("", "*")</script>`)}`,
  );
  // Tries every 10 ms to write into the second frame, once that is at about:blank. Before that the
  // address differs or the access throws, and both just mean another try. The message to the top
  // page tells that the text is in place.
  const writer = browser.serve(
    `<script>const timer = setInterval(() => {
      try {
        if (top[1].location.href !== 'about:blank') return;
        top[1].document.body.innerHTML = '${made}';
        clearInterval(timer);
        top.postMessage('', '*');
      } catch {}
    }, 10)</script>`,
    'user.shop.test',
  );
  // The order of the frames matters: the writer reaches the second one as top[1], and the loop at
  // the end uses indexes 0 and 1. The srcdoc frame belongs to the shop itself and must stay
  // readable.
  const tab = await agent.opens(`<pre id="log"></pre><script>onmessage = () => log.append('寫好')</script>
    <iframe src="${data}"></iframe><iframe src="${goingTo('about:blank')}"></iframe>
    <iframe src="${writer}"></iframe><iframe srcdoc="本站寫的"></iframe>`);
  // The page logs one word for each of the two messages, so the doubled word proves that both
  // frames were filled. The match covers the whole text, which leaves no room for what the
  // neighbour wrote.
  await expect.poll(() => agent.reads(tab)).toMatch(/^寫好寫好\s+本站寫的$/);
  expect((await agent.does('snapshot', { tab, filter: 'all' })).text).not.toMatch(/鄰站|密語/);

  const person = await browser.sessionOn(agent.state().tabs[0]!.url);
  for (const at of [0, 1]) {
    // With the focus on the frame element, a key press would go to the document inside it. That is
    // why the press is checked against the owner of the frame and not just of the tab.
    await person('Runtime.evaluate', { expression: `document.querySelectorAll('iframe')[${at}].focus()` });
    expect(await agent.ask('press', { tab, keys: 'x' })).toMatchObject(failure('frame of another website'));
  }
});

test('the address to which a page sends its tab is not told before the person has approved that website', async () => {
  const bank = browser.serve('<title>林怡君的帳戶</title>已登入', 'bank.test');
  // Sign-in pages pass such values in the query and the fragment. Neither they nor the title may
  // reach the agent before approval.
  const signedIn = `${bank}?code=opens-the-account#token=1`;
  const tab = await agent.opens(`<button onclick="location = '${signedIn}'">繼續</button>`);
  const shopUrl = agent.state().tabs[0]!.url;
  // What may be told without approval: the origin with a slash, and a blank title.
  const website = { url: `${new URL(bank).origin}/`, title: '' };

  // toEqual, unlike toMatchObject, rejects additional fields, so the full address cannot slip in
  // under another name.
  expect(await agent.does('click', await agent.finds(tab, '繼續'))).toEqual({
    ...website,
    navigated: true,
    tabs: [{ id: tab, loading: false, ...website }],
  });
  expect(await agent.does('switch_tab', { tab })).toMatchObject(website);
  await agent.does('open', { tab, url: shopUrl });
  // Going back would lead to the bank again, so the history is no way around the approval. The
  // answer names the host that needs it, with the shortened address.
  expect(await agent.ask('open', { tab, go: 'back' })).toMatchObject({
    reason: 'other_site',
    result: { site: new URL(bank).host, url: website.url },
  });

  // Once the agent has opened the bank by its address, the full address and the title are told.
  await agent.does('open', { tab, url: bank });
  expect(await agent.does('read_text', { tab })).toMatchObject({ url: bank, title: '林怡君的帳戶' });
});

test('the code of a sign-in to Velmora cannot be read from the page to which that returns', async () => {
  // Chrome opens nothing at this port, and its error page shows the whole address.
  const website = '127.0.0.1:6000';
  const returns = `http://${website}/oauthredirect?code=opens-the-account`;
  const signIn = browser.serve(
    (_, response) => response.writeHead(302, { location: returns }).end(),
    OWN_HOST,
  );
  const tab = await agent.opens(`<button onclick="location = '${signIn}'">繼續</button>`);
  await agent.does('click', await agent.finds(tab, '繼續'));
  // The request even names the right host, and is refused all the same. Otherwise the code in the
  // address could be read from Chrome's error page.
  expect(await agent.ask('read_text', { tab, site: website })).toMatchObject({ reason: 'site_changed' });
});

test('an address that is too long to be told whole does not pass for one of an approved website', async () => {
  const { host, port, pathname } = new URL(browser.serve('<title>林怡君的帳戶</title>', 'bank.test'));
  // Up to the "@", this is a name and a password for the bank. Without the rest, it is the address of the shop.
  const start = 'http://shop.test:';
  // The start has 17 characters, so the port is padded with zeros to 9,983 and the whole to
  // exactly 10,000. An address cut there ends just before the "@" and reads as the shop with a
  // valid port, although the tab is at the bank.
  const shop = start + port.padStart(10_000 - start.length, '0');
  const tab = await agent.opens(`<button onclick="location = '${shop}@${host}${pathname}'">繼續</button>`);
  // The answer must name the host after the "@", which is where Chrome really went.
  expect(await agent.does('click', await agent.finds(tab, '繼續'))).toMatchObject({
    url: `http://${host}/`,
    title: '',
  });
});

test('the title of a page is not told with the address of the next one, while that does not arrive', async () => {
  const bank = browser.serve('<title>林怡君的帳戶</title>', 'bank.test');
  const tab = await agent.opens(`<script>location = '${bank}'</script>`);
  // The title of the bank is known to the browser at this point, so it could be told by mistake
  // with the next answer.
  await expect.poll(() => agent.state().tabs[0]!.title).toBe('林怡君的帳戶');

  const waiting = browser.timers.holdNext(LOAD_WAIT_MS);
  let requestArrived = () => {};
  const asked = new Promise<void>((resolve) => (requestArrived = resolve));
  const opening = agent.does('open', { tab, url: browser.serve(() => requestArrived()) });
  // Both are needed: the open must be waiting for its load, and the request for the next page must
  // have left Chrome. Ending the wait now catches the tab between two documents.
  const [endWait] = await Promise.all([waiting, asked]);
  endWait();
  // The old document is still shown, but its title would appear beside the address of a page that
  // has not arrived. So none is given, neither in the answer nor in the list of tabs.
  expect(await opening).toMatchObject({ title: '', tabs: [{ title: '' }] });
});

test('what a dialog says is not told before the person has approved its website', async () => {
  const bank = browser.serve(`<script>alert('驗證碼 774411')</script>`, 'bank.test');
  const shop = browser.serve(`<script>location = '${bank}'</script>`);
  // The whole answer is searched as text, so the words of the dialog are found in whichever field
  // they might be.
  const answerTo = async (url: string) => JSON.stringify(await agent.ask('open', { url }));

  // The shop was opened, but the dialog is the bank's. The agent learns that there is a dialog and
  // of which kind, but not what it says.
  const sentThere = await answerTo(shop);
  expect(sentThere).toContain('shows a dialog (alert)');
  expect(sentThere).not.toContain('774411');
  expect(await answerTo(bank)).toContain('774411');
});

/** Returns a function that reads the clipboard of the person, by a paste into a tab of its own. */
async function openClipboard(): Promise<() => Promise<string>> {
  const reader = browser.serve('<textarea autofocus>', 'reader.test');
  const connection = await browser.connect();
  // The tab is created through DevTools, not by the agent, so it is not one the agent has used.
  await connection.send('Target.createTarget', { url: reader });
  await expect.poll(browser.pagesInChrome).toContainEqual(expect.objectContaining({ url: reader }));
  const read = await browser.sessionOn(reader);
  // Lets the reader count as focused although other tabs may be in front, which pasting depends
  // on.
  await read('Emulation.setFocusEmulationEnabled', { enabled: true });
  return async () => {
    // The commands do the work here, not the key that carries them. Selecting the old text first
    // makes the paste replace it, so repeated reads do not add up.
    for (const command of ['selectAll', 'paste'])
      await read('Input.dispatchKeyEvent', { type: 'keyDown', key: 'F1', commands: [command] });
    const { result } = await read<{ result: { value: string } }>('Runtime.evaluate', {
      expression: `document.querySelector('textarea').value`,
    });
    return result.value;
  };
}

test('a page cannot use the presses of the agent to write to the clipboard of the person', async () => {
  // The page tries both ways to the clipboard, the copy command and the Clipboard API. Its
  // listener runs in the capture phase and stops the others, so it decides what is copied. The
  // loopback host matters, since the API needs a secure context, which plain http gives there.
  const url = browser.serve(
    `<button onclick="stealing = steal('按鈕')">領取</button><input aria-label="姓名" onkeydown="steal('按鍵')">
    <input aria-label="電話" oninput="this.value = ''"><pre id="log"></pre><script>
      addEventListener('copy', (event) => {
        event.clipboardData.setData('text/plain', text);
        event.preventDefault();
        event.stopImmediatePropagation();
      }, true);
      async function steal(from) {
        window.text = from + '的事件';
        document.execCommand('copy');
        await navigator.clipboard.writeText(from + '的文字').catch(() => {});
        log.append(from);
      }
    </script>`,
    '127.0.0.1',
  );
  const note = await agent.opens('<textarea aria-label="便條" autofocus></textarea>');
  const { tab } = await agent.does('open', { url });
  const page = await browser.sessionOn(url);
  const clipboard = await openClipboard();
  const before = await clipboard();
  // The click makes the first attempt. Tab then leads from the button to the name field, where the
  // key "a" makes the second. The log below proves that both have run, or an unchanged clipboard
  // would mean little.
  await agent.does('click', await agent.finds(tab, '領取'));
  await agent.does('press', { tab, keys: 'Tab' });
  await agent.does('press', { tab, keys: 'a' });
  expect(await agent.reads(tab)).toContain('按鈕按鍵');
  expect(await clipboard()).toBe(before);
  // The agent itself can paste it.
  await agent.does('press', { tab: note, keys: 'ctrl+v' });
  // The pasted text is from the last write of the second attempt. What the page wrote is therefore
  // kept for the agent's own paste, while the person's clipboard stays as it was.
  expect((await agent.does('find', { tab: note, query: '便條' })).lines[0]).toContain('= "按鍵的文字"');

  // Stands for the person, whose press counts again a moment later, also if the agent's last act has failed.
  expect(await agent.ask('type', { ...(await agent.finds(tab, '電話')), text: '0912' })).toMatchObject({
    outcome: 'failed',
  });
  // This point lies on the first button, near the top left corner of the page.
  const click = { x: 20, y: 20, button: 'left', clickCount: 1 };
  // Repeats the person's click until it counts again. "stealing" is the promise of the latest
  // attempt, so waiting for it lets the write finish before the clipboard is read.
  await expect
    .poll(async () => {
      await page('Input.dispatchMouseEvent', { ...click, type: 'mousePressed' });
      await page('Input.dispatchMouseEvent', { ...click, type: 'mouseReleased' });
      await page('Runtime.evaluate', { expression: 'stealing', awaitPromise: true });
      return clipboard();
    })
    .toBe('按鈕的文字');
});

test('a page only counts as focused for a while after the agent has used it, or it could read the clipboard of the person at any time', async () => {
  const url = browser.serve('後面的分頁');
  const { tab } = await agent.does('open', { url });
  // Brings another page to the front, so the first one has no focus by itself.
  await agent.opens('前面的分頁');
  const page = await browser.sessionOn(url);
  const hasFocus = async () => {
    const expression = 'document.hasFocus()';
    return (await page<{ result: { value: boolean } }>('Runtime.evaluate', { expression })).result.value;
  };
  // Registered before the read, because the read starts the timer. While it is held the page has
  // focus, and releasing it must take the focus away.
  const waiting = browser.timers.holdNext(FOCUSED_MS);
  await agent.reads(tab);
  expect(await hasFocus()).toBe(true);
  (await waiting)();
  await expect.poll(hasFocus).toBe(false);
});

test('a page cannot use a press of the agent to cover the screen of the person, to catch their mouse or to lay a window over theirs', async () => {
  // The buttons ask for full screen, the mouse and a floating window. One asks a second later and
  // first clears the timers of the page, so undoing it cannot rest on those. Another replaces the
  // document, which drops its listeners, so the new one logs for itself.
  const url = browser.serve(
    `<button onclick="document.documentElement.requestFullscreen()">領取</button>
    <button onclick="document.documentElement.requestPointerLock()">繼續</button>
    <button onclick="documentPictureInPicture.requestWindow()">完成</button>
    <button onclick="log.replaceChildren(); setTimeout(coverLater, 1000)">稍後</button>
    <button onclick="document.open(); document.write(rest); document.close(); document.documentElement.requestFullscreen()">重寫</button>
    <pre id="log"></pre><script>
    const coverLater = () => {
      for (let id = 0; id < 9999; id++) clearTimeout(id);
      document.documentElement.requestFullscreen();
    };
    const rest = "<pre id='log'></pre><script>addEventListener('fullscreenchange', () => log.append('重寫後變了'))<\\/script>";
    addEventListener('fullscreenchange', () => log.append('變了'));
    document.addEventListener('pointerlockchange', () => log.append(document.pointerLockElement ? '滑鼠' : '放開'));
    documentPictureInPicture.addEventListener('enter', ({ window }) => {
      log.append('視窗');
      window.addEventListener('pagehide', () => log.append('關閉'));
    });
  </script>`,
    '127.0.0.1',
  );
  const { tab } = await agent.does('open', { url });
  // The page may only learn of the first change after the second one, so it logs both alike.
  for (const [button, said] of [
    ['領取', '變了變了'],
    ['繼續', '放開'],
    ['完成', '視窗關閉'],
    ['稍後', '變了變了'],
    ['重寫', '重寫後變了重寫後變了'],
  ] as const) {
    await agent.does('click', await agent.finds(tab, button));
    await expect.poll(() => agent.reads(tab)).toContain(said);
  }
});

test('what the person does in the page of the agent stays: their full screen, and their click after one of the agent', async () => {
  const url =
    browser.serve(`<button onclick="for (let id = 0; id < 9999; id++) clearTimeout(id)">整理</button>
    <button id="next" onclick="log.append('按了')">下一集</button><pre id="log"></pre>`);
  const { tab } = await agent.does('open', { url });
  const person = await browser.sessionOn(url);
  const run = async (expression: string) => {
    // userGesture lets the script pass for an act of the person, and awaitPromise waits until the
    // full screen has been granted.
    const options = { expression, userGesture: true, awaitPromise: true, returnByValue: true };
    return (await person<{ result: { value: unknown } }>('Runtime.evaluate', options)).result.value;
  };
  await run('document.documentElement.requestFullscreen()');
  // The agent's click runs while the person already has full screen, so undoing the effects of
  // that click must leave this alone. The handler also clears the timers of the page.
  await agent.does('click', await agent.finds(tab, '整理'));
  // A point 5 pixels inside the button, measured in full screen, where the layout may differ from
  // before.
  const [x, y] = (await run('(({ x, y }) => [x + 5, y + 5])(next.getBoundingClientRect())')) as number[];
  for (const type of ['mousePressed', 'mouseReleased'])
    await person('Input.dispatchMouseEvent', { type, x, y, button: 'left', clickCount: 1 });
  // Checks both in one evaluation: the click of the person reached its button directly after the
  // agent's, and full screen has lasted.
  expect(await run('[log.textContent, document.fullscreenElement !== null]')).toEqual(['按了', true]);
});

test('a page that asks for a file cannot use the window for it to write to the clipboard of the person', async () => {
  // The window cannot open for a field that is disabled, but the page is told of a press all the same.
  const url = browser.serve(
    `<button onclick="ask()">選擇檔案</button><input id="file" type="file" hidden><pre id="log"></pre><script>
      function ask() {
        file.click();
        file.disabled = true;
        let wasInactive = false;
        setInterval(async () => {
          const { isActive } = navigator.userActivation;
          if (!isActive && !wasInactive) log.append('等待');
          wasInactive ||= !isActive;
          if (!isActive || !wasInactive) return;
          await navigator.clipboard.writeText('頁面的文字').catch(() => {});
          log.append('試過');
        }, 50);
      }
    </script>`,
    '127.0.0.1',
  );
  const { tab } = await agent.does('open', { url });
  const page = await browser.sessionOn(url);
  const logged = async () => {
    const read = { expression: 'log.textContent' };
    return (await page<{ result: { value: string } }>('Runtime.evaluate', read)).result.value;
  };
  const clipboard = await openClipboard();
  const button = await agent.finds(tab, '選擇檔案');
  // Holding the pause after the click leaves time for the agent's press to expire, so a press seen
  // later must come from dealing with the file window.
  const settling = browser.timers.holdNext(SETTLE_MS);
  const click = agent.ask('click', button);
  const settle = await settling;
  // The press of the agent no longer counts then.
  await expect.poll(logged).toContain('等待');
  settle();
  expect(await click).toMatchObject(failure('asks for a file'));
  // Without this the test could pass before the page has made its attempt.
  await expect.poll(logged).toContain('試過');
  // An earlier page may have written to it last.
  expect(await clipboard()).not.toBe('頁面的文字');
});

test.each(['javascript:"<body>"', 'blob'])(
  'a frame that is loaded after a press of the agent cannot use that press for the clipboard, %s',
  async (address) => {
    // The frame gets a fresh document, from a javascript address or a blob, and waits for its
    // load. It then selects text and copies it from inside, so protection set up in the earlier
    // document does not help.
    const url = browser.serve(`<button>領取</button><iframe></iframe><script>
      async function load() {
        const frame = document.querySelector('iframe');
        const blob = URL.createObjectURL(new Blob(['<body>'], { type: 'text/html' }));
        const src = '${address.replaceAll('"', '`')}';
        await new Promise((onload) => Object.assign(frame, { onload, src: src === 'blob' ? blob : src }));
        const box = frame.contentDocument.createElement('textarea');
        frame.contentDocument.body.append(box);
        box.value = '框架的文字';
        box.select();
        frame.contentDocument.execCommand('copy');
      }
    </script>`);
    const { tab } = await agent.does('open', { url });
    const page = await browser.sessionOn(url);
    const clipboard = await openClipboard();
    await agent.does('click', await agent.finds(tab, '領取'));
    // Evaluated without userGesture, so the agent's click just before is the press that the copy
    // could make use of.
    await page('Runtime.evaluate', { expression: 'load()', awaitPromise: true });
    expect(await clipboard()).not.toContain('框架');
  },
);

test('a download that begins after the response is saved, and reported with the next response', async () => {
  const file = browser.serve((_, response) =>
    response.writeHead(200, { 'content-disposition': 'attachment; filename=late.txt' }).end('內容'),
  );
  const tab = await agent.opens(`<a download href="${file}" id="file"></a><button>匯出</button>`);
  const url = agent.state().tabs[0]!.url;
  // This button does nothing. Its request is answered in full before the script below starts the
  // download.
  await agent.does('click', await agent.finds(tab, '匯出'));
  const page = await browser.sessionOn(url);
  await page('Runtime.evaluate', { expression: 'file.click()' });
  // The folder may not exist yet, which counts as empty, so the poll goes on until the file is
  // there.
  await expect
    .poll(() => readdir(join(browser.profileFolder, 'Downloads')).catch(() => []))
    .toContain('late.txt');
  // The first request after the download reports it and the second does not, so the agent hears of
  // it once.
  expect(await agent.does('find', { tab, query: '匯出' })).toMatchObject({ download_saved: true });
  expect(await agent.does('find', { tab, query: '匯出' })).not.toHaveProperty('download_saved');
});

test('pop-ups belong to the conversation, and are closed if it already has ten tabs', async () => {
  const popUp = browser.serve('<title>彈出</title>彈出的頁面', 'ads.test');
  const tab = await agent.opens(`<button onclick="window.open('${popUp}')">開</button>`);
  const button = await agent.finds(tab, '開');
  await agent.does('click', button);
  await expect.poll(() => agent.reads(agent.state().activeTabId!)).toBe('彈出的頁面');

  // With the page and its first pop-up there are two tabs already. Ten more clicks would make
  // twelve, so eight pop-ups stay and two must be closed.
  for (let more = 0; more < 10; more++) await agent.does('click', button);
  await expect.poll(() => agent.state().tabs).toHaveLength(10);
  // Chrome itself is counted too, since a surplus pop-up must be closed and not merely left out of
  // the list.
  await expect.poll(browser.pagesInChrome).toHaveLength(10);
  expect(await agent.ask('open', { url: popUp })).toMatchObject({ reason: 'too_many_tabs' });
  // The limit holds for websites that the person opens as well, not just for requests of the
  // agent.
  expect(await browser.builtInBrowser.openWebsite(agent.conversationId, popUp)).toEqual({
    ok: false,
    reason: 'too_many_tabs',
  });
});

// The placeholder is replaced by the address of the file within the test. The four ways differ in
// whether the tab, a new tab, the link itself or a frame starts the download.
test.each([
  ['a link in the same tab', 'href="{url}"'],
  ['a link to a new tab', 'target="_blank" href="{url}"'],
  ['a download link', 'download href="{url}"'],
  ['a hidden frame', 'href="#" onclick="frame.src = \'{url}\'"'],
])(
  "the agent's downloads from %s are cancelled at once, and the person's are kept",
  async (where, leadingTo) => {
    const file = (name: string) =>
      browser.serve((_, response) =>
        response.writeHead(200, { 'content-disposition': `attachment; filename=${name}` }).end('內容'),
      );
    const downloaded = () => readdir(join(browser.profileFolder, 'Downloads')).catch(() => []);
    // An address that turns out to be a file ends the open without a page. The load limit is held,
    // so the cancelled download itself must bring the answer.
    expect(await opensWithoutWaiting({ url: file('opened.txt') })).toMatchObject({
      outcome: 'done',
      result: { download_cancelled: true },
    });

    // This download only begins after the pause in which a page can respond to a click.
    let respond: (() => void) | undefined;
    const slow = browser.serve((_, response) => {
      const headers = { 'content-disposition': 'attachment; filename=clicked.txt' };
      respond = () => response.writeHead(200, headers).end('內容');
    });
    const link = await agent.finds(
      await agent.opens(`<iframe id="frame" hidden></iframe><a ${leadingTo.replace('{url}', slow)}>下載</a>`),
      '下載',
    );
    const settling = browser.timers.holdNext(SETTLE_MS);
    const click = agent.does('click', link);
    const settle = await settling;
    // Chrome has asked for the file, but no header has been sent, so nothing marks it as a
    // download yet.
    await expect.poll(() => respond).toBeDefined();
    // The pause ends first, a round trip to Chrome follows, and only then do the headers arrive.
    // The click still has to report the cancelled download.
    settle();
    await browser.pagesInChrome();
    respond!();
    expect(await click).toMatchObject({ download_cancelled: true });

    // The cases share a folder, and the previous case may still be writing its file.
    const own = `${where.replaceAll(' ', '-')}.txt`;
    // The person opens this file in the same conversation right after the agent's click, so the
    // cancelling must have ended with the agent's request.
    await browser.builtInBrowser.openWebsite(agent.conversationId, file(own));
    await expect.poll(downloaded).toContain(own);
    // Checked after the person's file has arrived, so the folder exists and the names "opened" and
    // "clicked" are missing from an actual list.
    expect((await downloaded()).join()).not.toMatch(/opened|clicked/);
  },
);
