/*
 * Runs the agent's browser requests against a real Chromium and small websites that the tests
 * serve themselves. One browser is shared by all tests, while each test gets a new agent and has
 * its tabs closed afterwards, so no test may rely on another's tabs. Tests find an element's
 * reference by its label and pass it to the next request. `agent.does` gives the result of a
 * request directly, and `agent.ask` gives the whole answer, which the tests use for refusals and
 * failures.
 */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { chromiumPath } from '../../../../scripts/chromium-path.mjs';
import { type BrowserUnderTest, startBrowserUnderTest, type TestAgent } from '../testing/browser-under-test';
import { HTML_TYPE } from '../testing/test-websites';
import { SETTLE_MS } from './on-tab';

let browser: BrowserUnderTest;
let agent: TestAgent;
beforeAll(async () => void (browser = await startBrowserUnderTest({ chromium: chromiumPath()! })));
beforeEach(() => void (agent = browser.newAgent()));
afterEach(() => browser.closeEveryTab());
afterAll(() => browser.remove());

const refusal = (reason: string) => ({ outcome: 'refused', reason });

describe('acts', () => {
  test('fills a form in Chinese, sends it and reads the page that comes back', async () => {
    // The server does not answer at once but hands the test a function that does. So the test
    // decides when the page that the form leads to arrives.
    let formArrived = (_send: () => void) => {};
    const formCame = new Promise<() => void>((resolve) => (formArrived = resolve));
    const action = browser.serve((request, response) => {
      const fields = [...new URL(request.url!, 'http://shop.test').searchParams];
      formArrived(() =>
        response.writeHead(200, HTML_TYPE).end(`<title>收到了</title><pre>${JSON.stringify(fields)}`),
      );
    });
    // The hidden field `size` is filled only by the `onkeyup` handler, so it shows that typing
    // reaches the page as key events and does not merely set the value.
    const tab = await agent.opens(`<title>訂購</title><h1>訂購單</h1>
      <form action="${action}">
        <input type="hidden" name="size">
        <label>姓名 <input name="name" value="舊的" required onkeyup="form.elements.size.value = value.length"></label>
        <label>備註 <textarea name="note"></textarea></label>
        <label>城市 <select name="city"><option value="tpe">臺北<option value="khh">高雄</select></label>
        <label><input type="checkbox" name="gift"> 包裝</label>
        <label><input type="checkbox" name="news" checked> 電子報</label>
        <div style="height: 3000px"></div><button>送出</button>
      </form>`);

    expect((await agent.does('snapshot', { tab })).text).toMatchInlineSnapshot(`
      "heading "訂購單"
      textbox "姓名" = "舊的" (required) [e1]
      textbox "備註" [e2]
      combobox "城市" = "臺北" [e3]
        option "臺北" (selected) [e4]
        option "高雄" [e5]
      checkbox "包裝" [e6]
      checkbox "電子報" (checked) [e7]
      button "送出" [e8]"
    `);
    await agent.does('type', { tab, ref: 'e1', text: '林怡君\nLin 😀' });
    await agent.does('type', { tab, ref: 'e2', text: '第一行\n第二行' });
    await agent.does('type', { tab, ref: 'e2', text: '，Ok!', clear: false });
    expect(await agent.ask('choose', { tab, ref: 'e3', value: '臺中' })).toMatchObject(refusal('no_option'));
    await agent.does('choose', { tab, ref: 'e3', value: '高雄' });
    await agent.does('choose', await agent.finds(tab, '包裝'));
    // This box is already checked and must stay so: choosing checks a box and does not toggle it.
    // The form below therefore still sends `news` as "on".
    expect(await agent.does('choose', await agent.finds(tab, '電子報'))).toMatchObject({ navigated: false });

    const button = await agent.finds(tab, '送出');
    // Holds the click's next wait of `SETTLE_MS`, so that the test can end it while the form's
    // page is still loading. The click must then go on waiting for that page, or it would answer
    // with the old title and `navigated: false`.
    const settling = browser.timers.holdNext(SETTLE_MS);
    const click = agent.does('click', button);
    const [settle, sendPage] = await Promise.all([settling, formCame]);
    await expect.poll(() => agent.state().tabs[0]!.loading).toBe(true);
    settle();
    sendPage();
    expect(await click).toMatchObject({
      navigated: true,
      title: '收到了',
      tabs: [{ id: tab, loading: false }],
    });
    // The typed line break became a space in the one-line field, which makes 3 + 1 + 3 + 1 + 2 =
    // 10 for `size`, as the emoji counts as two UTF-16 units. In the textarea it stays a line
    // break, which forms send as "\r\n".
    expect(Object.fromEntries(JSON.parse(await agent.reads(tab)))).toEqual({
      size: '10',
      name: '林怡君 Lin 😀',
      note: '第一行\r\n第二行，Ok!',
      city: 'khh',
      gift: 'on',
      news: 'on',
    });
    // The reference belongs to the page that the form has replaced, so it must not hit anything on
    // the new one.
    expect(await agent.ask('click', button)).toMatchObject(refusal('stale_ref'));
  });

  test('presses keys, double-clicks and scrolls, even in a tab behind another one', async () => {
    // Only trusted key events are logged, so events that a script made up would not count. The
    // scroll position goes into the title, where a snapshot can read it.
    const tab = await agent.opens(`<pre id="log"></pre><input aria-label="欄位">
      <button ondblclick="log.append('double ')">兩下</button>
      <div style="height: 5000px"></div><a href="#">底部</a>
      <script>
        onkeydown = (e) => e.isTrusted && log.append((e.ctrlKey ? 'ctrl+' : '') + e.key + ' ');
        onscrollend = () => (document.title = scrollY);
      </script>`);
    await agent.opens('在前面');
    // Takes the first quoted text of the full snapshot, which is the page's title.
    const title = async () => (await agent.does('snapshot', { tab, filter: 'all' })).text.split('"')[1];

    await agent.does('click', { ...(await agent.finds(tab, '兩下')), double: true });
    await agent.does('type', { ...(await agent.finds(tab, '欄位')), text: 'x', clear: false, submit: true });
    for (const keys of ['shift+a', 'ctrl+b']) await agent.does('press', { tab, keys });
    // With `clear: false`, ctrl+End moves the caret behind the existing text before "x" is typed,
    // and `submit` adds Enter. Shift and ctrl show up only as part of the key they go with, not as
    // key presses of their own.
    expect(await agent.reads(tab)).toContain('double ctrl+End x Enter A ctrl+b');
    // The field kept the focus, so shift+a typed an "A" into it, while ctrl+b added no text.
    expect((await agent.does('find', { tab, query: '欄位' })).lines[0]).toContain('= "xA"');

    // Two steps down lead to 200 pixels and one step up leads back to 100. With a reference, the
    // page scrolls to the element instead, here a link below a block 5000 pixels high.
    await agent.does('scroll', { tab, amount: 2 });
    await expect.poll(title).toBe('200');
    await agent.does('scroll', { tab, direction: 'up', amount: 1 });
    await expect.poll(title).toBe('100');
    await agent.does('scroll', await agent.finds(tab, '底部'));
    await expect.poll(async () => Number(await title())).toBeGreaterThan(4000);
  });

  test('sets a date in the format that is given, and fails if nothing would change', async () => {
    const tab = await agent.opens(`
      <input aria-label="日期" type="date" oninput="log.append(this.value + ' ')">
      <input aria-label="時間" type="time" value="08:00"> <input aria-label="音量" type="range">
      <input aria-label="數量" type="number"> <input aria-label="短" maxlength="3">
      <input aria-label="半滿" maxlength="5" value="一二三"> <textarea aria-label="舊文">第一</textarea>
      <div contenteditable aria-label="段落"><p>甲</p><p>乙</p></div>
      <input aria-label="唯讀" readonly value="舊的"> <button onclick="log.append('pressed ')">按鈕</button>
      <select aria-label="國家"><option>臺灣<option>日本</select>
      <fieldset disabled><input aria-label="停用" value="舊的"><input aria-label="勾選" type="checkbox">
        <select aria-label="城市"><option>臺北<option>高雄</select><button>送出</button></fieldset>
      <pre id="log"></pre>`);
    // Expects the request to fail, which is not the same as being refused, with a message that
    // tells the agent what to do differently.
    const failsTo = async (kind: 'type' | 'choose' | 'click', name: string, given: object, words: string) =>
      expect(await agent.ask(kind, { ...(await agent.finds(tab, name)), ...given })).toMatchObject({
        outcome: 'failed',
        result: { message: expect.stringContaining(words) },
      });

    await agent.does('type', { ...(await agent.finds(tab, '日期')), text: '2026-03-15' });
    await agent.does('type', { ...(await agent.finds(tab, '音量')), text: '70' });
    await failsTo('type', '時間', { text: '下午三點' }, '09:30');
    await failsTo('type', '數量', { text: '三' }, 'only takes a number');
    await failsTo('type', '短', { text: '一二三四' }, 'at most 3 characters');
    // The field holds three of at most five characters, so only two of the three new ones fit. The
    // request fails, yet those two stay in the field, as the snapshot below shows.
    await failsTo('type', '半滿', { text: '四五六', clear: false }, 'at most 5 characters');
    for (const name of ['舊文', '段落'])
      await agent.does('type', { ...(await agent.finds(tab, name)), text: '後面', clear: false });
    await failsTo('type', '唯讀', { text: '新的' }, 'read-only');
    // The text contains a space because a space typed into a focused button would press it.
    await failsTo('type', '按鈕', { text: 'a b' }, 'takes no text');
    await failsTo('type', '國家', { text: '日' }, 'Choose an option');
    await failsTo('click', '日本', {}, 'Choose it by the reference of the list');
    await failsTo('type', '停用', { text: '新的' }, 'disabled');
    await failsTo('choose', '勾選', {}, 'disabled');
    await failsTo('choose', '城市', { value: '高雄' }, 'disabled');
    await failsTo('click', '送出', {}, 'disabled');
    // The log holds this one line and nothing else: the date arrived in a single input event, and
    // the button was not pressed.
    expect(await agent.reads(tab)).toMatch(/^2026-03-15 $/m);
    const { text } = await agent.does('snapshot', { tab, filter: 'all' });
    // In the editable block, the text must land at the end of the last paragraph and not in the
    // first one.
    expect(text).toMatch(/"半滿" = "一二三四五"[^]*"舊文" = "第一後面"[^]*"段落" = "甲[^甲後]*乙後面"/);
    expect(text).toMatch(/"日期" = "2026-03-15"[^]*"時間" = "08:00"[^]*"音量" = "70"[^]*"唯讀" = "舊的"/);
  });

  test('refuses an element that the page has removed, and a tab that left its website or is not its own', async () => {
    // The page keeps the removed button in a variable, so the element still exists but is no
    // longer in the document. Its reference must count as stale all the same.
    const url = browser.serve('<button onclick="window.kept = this; this.remove()">消失</button>');
    const { tab } = await agent.does('open', { url });
    const button = await agent.finds(tab, '消失');

    // The tab is on another website than the request names, so nothing is clicked. The button is
    // still there for the click further down.
    expect(await agent.ask('click', { ...button, site: 'bank.test' })).toMatchObject(refusal('site_changed'));
    // Another agent cannot reach the tab even with its right id, and the empty list does not tell
    // it of any tabs.
    expect(await browser.newAgent().ask('click', button)).toEqual({
      ...refusal('no_tab'),
      result: { tabs: [] },
    });
    await agent.does('click', { ...button, site: new URL(url).host });
    expect(await agent.ask('click', button)).toMatchObject(refusal('stale_ref'));
    expect(await agent.ask('snapshot', button)).toMatchObject(refusal('stale_ref'));
  });

  // `constructor` is a property that every plain object inherits, so looking up a kind by name
  // must not find it. The bad key is reported before the tab is looked up, or the answer would be
  // `no_tab`.
  test.each([
    ['fly', {}, refusal('kind_not_carried')],
    ['constructor', {}, refusal('kind_not_carried')],
    ['open', { url: 'file:///etc/passwd' }, refusal('not_web')],
    ['open', { url: 'javascript:alert(1)' }, refusal('not_web')],
    ['open', { go: 'back' }, { outcome: 'failed', reason: 'bad_arguments' }],
    ['press', { tab: 'any', keys: 'hyper+a' }, { outcome: 'failed', reason: 'bad_arguments' }],
  ])('%s with %j does nothing', async (kind, given, answer) => {
    expect(await agent.ask(kind, given)).toEqual({ ...answer, result: { tabs: [] } });
  });
});

describe('the requests that read', () => {
  test('never show a password or a card, and typing into one is refused', async () => {
    // The fields are secret for different reasons: their type, their `autocomplete` value, or that
    // value among other words and in capitals. The button takes its name from the card field, so
    // the number could also show up as a label.
    const tab = await agent.opens(`
      <input aria-label="密碼" type="password" value="hunter2">
      <input aria-label="安全碼" autocomplete="cc-csc" value="555">
      <input aria-label="卡號" autocomplete="cc-number" value="4111111111111111">
      <table><tr><th>付款<th>方式<tr><td>信用卡<td>
        <input aria-label="帳單卡" id="card" autocomplete="billing CC-Number" value="5500005555555559"></table>
      <button aria-labelledby="card"></button>
      <input aria-label="期限" type="month" autocomplete="cc-exp" value="2031-07">
      <input aria-label="姓名" value="林怡君">`);

    const { text } = await agent.does('snapshot', { tab, filter: 'all' });
    const told = [text, await agent.reads(tab)];
    expect(text).toContain('textbox "密碼" = "••••" [');
    expect(text).toContain('textbox "姓名" = "林怡君"');
    for (const query of ['密碼', '卡號', '帳單卡', '期限']) {
      told.push(...(await agent.does('find', { tab, query })).lines);
      const typing = { ...(await agent.finds(tab, query)), text: '1' };
      expect(await agent.ask('type', typing)).toMatchObject(refusal('secret_field'));
    }
    // The mask has four dots whatever the length of the value, so five in a row would give away
    // more than they should.
    expect(told.join()).not.toMatch(/hunter2|•{5}|4111|5500|2031/);
    // Searching for a part of a value finds nothing, not even in the ordinary field that the last
    // query belongs to. Otherwise a search could confirm a guess at a hidden value.
    for (const query of ['4111', '5500', '怡君'])
      expect((await agent.does('find', { tab, query })).lines).toEqual([]);
  });

  test("include shadow roots and the website's own frames, but nothing of another website", async () => {
    // This page is of the tab's own website but sits inside a foreign frame, and is left out
    // together with it. A subdomain such as `pay.shop.test` counts as another website too.
    const inOther = browser.serve('本站但在外站裡');
    const other = browser.serve(`<button>外站按鈕</button><iframe src="${inOther}"></iframe>`, 'ads.test');
    const sibling = browser.serve('<button>鄰站按鈕</button>', 'pay.shop.test');
    const own = browser.serve(`<button onclick="this.textContent = '按過了'">框內按鈕</button>
      <select aria-label="尺寸"><option>小<option>大</select>`);
    const tab = await agent.opens(`<h1>首頁</h1>
      <div><template shadowrootmode="closed"><button>影子按鈕</button></template></div>
      <div><template shadowrootmode="open"><style>p {}</style>影子文字<p>一段</p><p hidden>看不見</p></template></div>
      <iframe src="${own}" style="margin: 80px; zoom: 1.5"></iframe><iframe srcdoc="<a href='#'>自寫連結</a>"></iframe>
      <iframe src="${other}"></iframe><iframe src="${sibling}"></iframe>`);

    const { text } = await agent.does('snapshot', { tab });
    // The ports are cut out of the text because they may differ from run to run.
    expect(text.replaceAll(/:\d+/g, '')).toMatchInlineSnapshot(`
      "heading "首頁"
      button "影子按鈕" [e1]
      button "框內按鈕" [e2]
      combobox "尺寸" = "小" [e3]
        option "小" (selected) [e4]
        option "大" [e5]
      link "自寫連結" [e6]
      Iframe (a frame of another website, ads.test: not read)
      Iframe (a frame of another website, pay.shop.test: not read)"
    `);
    // The frame has a margin and a zoom of 1.5, so the click hits the button only if both are
    // taken into account.
    await agent.does('click', await agent.finds(tab, '框內按鈕'));
    const size = await agent.finds(tab, '尺寸');
    await agent.does('choose', { ...size, value: '大' });
    expect((await agent.does('snapshot', size)).text).toMatch(/^combobox "尺寸" = "大"/);

    const pageText = await agent.reads(tab);
    // The hidden paragraph and the style sheet must not appear between these texts. The button in
    // the closed shadow root is missing here, although the snapshot lists it.
    expect(pageText).toMatch(/首頁\s+影子文字\n一段\n\n按過了[^]*\n\n自寫連結$/);
    expect(pageText + (await agent.does('snapshot', { tab, filter: 'all' })).text).not.toMatch(/外站|鄰站/);
  });

  test('tell a number with all its digits', async () => {
    // 16777217 is 2^24 + 1, the smallest positive whole number that a 32-bit float cannot hold.
    // Rounded to one, it would read 16777216.
    const tab = await agent.opens(`<input aria-label="金額" type="number" value="123456789.05">
      <input aria-label="上限" type="range" max="99999999" value="16777217">`);
    expect((await agent.does('snapshot', { tab })).text).toMatch(/= "123456789\.05"[^]*= "16777217"/);
  });

  test('are shortened for a huge page', async () => {
    // 1,500 links of 60 characters make 90,000, well over the limit. What is left are 50,000
    // characters and the 7 of "… (cut)".
    const tab = await agent.opens(`<a href="#">${'Link '.repeat(12)}</a>`.repeat(1_500));
    for (const text of [(await agent.does('snapshot', { tab })).text, await agent.reads(tab)]) {
      expect([text.length, text.slice(-7)]).toEqual([50_007, '… (cut)']);
    }
    // A search ignores case and stops at 20 lines. A single line with a very long name is
    // shortened as well.
    expect((await agent.does('find', { tab, query: 'LINK' })).lines).toHaveLength(20);
    const article = await agent.opens(`<a href="#">${'字'.repeat(2_000)}</a>`);
    expect((await agent.does('find', { tab: article, query: '字' })).lines[0]).toMatch(/\(cut\)" \[e\d+\]$/);
  });
});

describe('open', () => {
  test('goes back, forward and reloads within a website, and refuses to go back to another', async () => {
    let loads = 0;
    const bank = browser.serve('<title>銀行</title>', 'bank.test');
    const first = browser.serve('<title>一</title><button>按鈕</button>');
    const second = browser.serve((_, response) =>
      response
        .writeHead(200, { ...HTML_TYPE, 'cache-control': 'no-store' })
        .end(`<title>二之${++loads}</title>`),
    );
    const { tab } = await agent.does('open', { url: bank });
    // There is no page to go forward to, so the tab stays where it is and the request still
    // succeeds.
    expect(await agent.does('open', { tab, go: 'forward' })).toMatchObject({ url: bank, title: '銀行' });
    await agent.does('open', { tab, url: first });
    const button = await agent.finds(tab, '按鈕');
    // A change of the fragment stays within the same document, so the button's reference from
    // before still works after going back. Once another page has been loaded in between, the
    // button gets a new reference.
    expect(await agent.does('open', { tab, url: `${first}#end` })).toMatchObject({ url: `${first}#end` });
    expect(await agent.does('open', { tab, go: 'back' })).toMatchObject({ url: first });
    await agent.does('click', button);

    expect(await agent.does('open', { tab, url: second })).toMatchObject({ title: '二之1' });
    expect(await agent.does('open', { tab, go: 'reload' })).toMatchObject({ title: '二之2' });
    expect(await agent.does('open', { tab, go: 'back' })).toMatchObject({ url: first, title: '一' });
    expect((await agent.finds(tab, '按鈕')).ref).not.toBe(button.ref);
    // The refusal names the website that lies behind, but the tab does not go there. Going forward
    // then leads to the second page; from the bank it would have led to the first.
    expect(await agent.ask('open', { tab, go: 'back' })).toMatchObject({
      ...refusal('other_site'),
      result: { site: new URL(bank).host, url: bank },
    });
    expect(await agent.does('open', { tab, go: 'forward' })).toMatchObject({ url: second });
  });

  test('reloads the page that a form has led to without sending the form again', async () => {
    const requests: string[] = [];
    const shop = browser.serve(({ method = '' }, response) => {
      // `push` returns the new length, so each title tells the method and the running number of
      // the request: "GET 2" is the second request and not a form sent again.
      const orders = requests.push(method);
      response.writeHead(200, HTML_TYPE).end(`<title>${method} ${orders}</title><a href="#end">結尾</a>`);
    });
    const tab = await agent.opens(`<form method="post" action="${shop}#thanks"><button>訂購</button></form>`);
    expect(await agent.does('click', await agent.finds(tab, '訂購'))).toMatchObject({ title: 'POST 1' });
    // Chrome no longer lists the page as the answer to a form then, but would still send the form again.
    await agent.does('click', await agent.finds(tab, '結尾'));
    expect(await agent.does('open', { tab, go: 'reload' })).toMatchObject({ title: 'GET 2' });
    expect(await agent.does('open', { tab, go: 'reload' })).toMatchObject({ title: 'GET 3' });
    expect(requests).toEqual(['POST', 'GET', 'GET']);
  });

  test('tells the windows of the new tab first, and then that the agent opened it', async () => {
    const { sent } = browser.window.page;
    const before = sent.length;
    const tab = await agent.opens('<title>你好</title>');
    const { conversationId } = agent;
    const told = sent.slice(before);
    const opened = told.findIndex(({ channel }) => channel.endsWith(':agent-opened'));
    expect(told[opened]!.value).toEqual({ conversationId, tabId: tab });
    // The message directly before must already contain the tab, so that a window knows the tab
    // when it hears that the agent opened it.
    expect(told[opened - 1]!.value).toMatchObject({
      conversationId,
      activeTabId: tab,
      tabs: [{ id: tab, title: '你好', loading: false }],
    });
  });
});
