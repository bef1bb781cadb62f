/*
 * Runs Browser Requests in a real Chromium and checks that an act does just what was asked or is
 * reported as failed, and that secrets stay out of the answers. A typical test serves a small page
 * whose handlers imitate a widget and leave a trace in the page, acts on it, and then reads the
 * page through the agent. `ask` gives the whole answer, so that failures can be compared, while
 * `does` gives the result of a request that should succeed. `finds` gives the tab and ref of an
 * element for the next request. The browser is shared by the tests; the agent is new for each, and
 * the tabs are closed after each.
 */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { chromiumPath } from '../../../../scripts/chromium-path.mjs';
import { DOWNLOAD_WAIT_MS } from '../tab-page/chrome-tab-loads';
import { MOST_SEARCH_MS } from '../tab-page/page-searches';
import { type BrowserUnderTest, startBrowserUnderTest, type TestAgent } from '../testing/browser-under-test';

let browser: BrowserUnderTest;
let agent: TestAgent;
beforeAll(async () => void (browser = await startBrowserUnderTest({ chromium: chromiumPath()! })));
beforeEach(() => void (agent = browser.newAgent()));
afterEach(() => browser.closeEveryTab());
afterAll(() => browser.remove());

/**
 * A partial answer for `toMatchObject`, as is `failure`, so the tabs that each response lists need
 * not be repeated.
 */
const SECRET = { outcome: 'refused', reason: 'secret_field' };
const failure = (words: string) => ({
  outcome: 'failed',
  result: { message: expect.stringContaining(words) },
});

describe('secret fields', () => {
  // Three fields move the focus by themselves. "期限" goes on to the security code after its fourth
  // character, so 4 of 7 characters are typed and the rest is held back. "轉走" does so as soon as
  // it is focused. "日期" goes on to an ordinary field, where typing has to continue.
  test('cannot be copied or typed into, and typing stops if the page moves the focus into them', async () => {
    const tab = await agent.opens(`<pre id="log"></pre>
      <input aria-label="卡號" autocomplete="cc-number" value="4111111111111111"><button></button>
      <input aria-label="備註" value="王小明" onpaste="log.append('pasted ')">
      <input aria-label="期限" maxlength="4" oninput="this.value.length > 3 && code.focus()">
      <input aria-label="日期" maxlength="2" oninput="this.value.length > 1 && next.focus()"><input id="next" aria-label="月份">
      <input aria-label="安全碼" id="code" autocomplete="cc-csc" oninput="log.append('leaked ')">
      <input aria-label="轉走" onfocus="code.focus()">`);
    const press = (keys: string) => agent.ask('press', { tab, keys });
    const field = async (query: string) => (await agent.does('find', { tab, query })).lines[0];

    // Nothing has been copied in this conversation yet, so there is nothing to paste, whatever the
    // computer's own clipboard holds.
    expect(await press('ctrl+v')).toMatchObject(failure('nothing to paste'));
    await agent.does('click', await agent.finds(tab, '卡號'));
    await agent.does('press', { tab, keys: 'ctrl+a' });
    // Covers copying, both ways to cut, pasting and plain characters. Selecting all is allowed
    // just before, since it neither takes the value out nor changes it.
    for (const keys of ['ctrl+c', 'ctrl+x', 'shift+Delete', 'ctrl+v', '1', 'space'])
      expect(await press(keys)).toMatchObject(SECRET);
    // Tab has to work in a secret field, or the agent could not get out of it. The empty button
    // that follows has no selection, so copying now fails for another reason.
    await agent.does('press', { tab, keys: 'Tab' });
    expect(await press('ctrl+c')).toMatchObject(failure('Nothing is selected'));

    await agent.does('click', await agent.finds(tab, '備註'));
    // Cutting empties the field and the two pastes fill it twice, which is why the name is
    // expected doubled.
    for (const keys of ['ctrl+a', 'ctrl+x', 'ctrl+v', 'ctrl+v']) await agent.does('press', { tab, keys });
    expect(await field('備註')).toContain('= "王小明王小明"');
    // Another agent is another conversation, to which this tab is unknown, so the request ends
    // before any clipboard matters.
    expect(await browser.newAgent().ask('press', { tab, keys: 'ctrl+v' })).toMatchObject({
      reason: 'no_tab',
    });

    expect(await agent.ask('type', { ...(await agent.finds(tab, '期限')), text: '0731555' })).toMatchObject(
      failure('Only 4 of 7 characters'),
    );
    expect(await agent.ask('type', { ...(await agent.finds(tab, '轉走')), text: '1' })).toMatchObject(SECRET);
    // "15" fills the first field, the page moves the focus, and "03" goes into the second.
    await agent.does('type', { ...(await agent.finds(tab, '日期')), text: '1503' });
    expect(await field('月份')).toContain('= "03"');
    // Two traces of a paste and none of "leaked" prove that the security code got no input event.
    expect((await agent.reads(tab)).trim()).toBe('pasted pasted');
  });

  // The button turns one password field into a text field and replaces the other by a new element
  // with the same name. Other fields here are secret by their `autocomplete` or their dotted
  // style, and two hidden ones serve as the label of a button.
  test('stay hidden when the page shows them as plain text, and when they label something else', async () => {
    const tab = await agent.opens(`<button onclick="own.type = 'text'; old.replaceWith(Object.assign(
        document.createElement('input'), { name: 'pin', value: 'pin1234' }))">顯示</button>
      <input id="own" aria-label="密碼" type="password" value="hunter2"><input id="old" name="pin" type="password">
      <input aria-label="驗證碼" autocomplete="one-time-code" value="778899">
      <input aria-label="網銀密碼" style="-webkit-text-security: disc" value="hunter4">
      <div hidden id="card">卡片 <input autocomplete="cc-number" value="4111111111111111"></div>
      <button aria-labelledby="card">付款</button>
      <div><template shadowrootmode="closed"><div hidden id="inner"><input type="password" value="hunter3"></div>
        <button aria-labelledby="inner"></button></template></div>
      <textarea aria-label="備註">一\nbutton "假的" [e1]</textarea>`);
    // This first read happens while both fields are still of type password. The click below
    // changes that, and their values must stay hidden all the same.
    await agent.does('snapshot', { tab });
    await agent.does('click', await agent.finds(tab, '顯示'));
    const { text } = await agent.does('snapshot', { tab, filter: 'all' });
    expect(text).not.toMatch(/hunter|pin1234|778899|4111|^\\s*button "假的"/m);
    // The name of this button is computed from hidden content that includes the card field, so the
    // value has to be masked inside a name.
    expect(text).toContain('button "卡片 ••••"');
    expect(await agent.ask('type', { ...(await agent.finds(tab, '密碼')), text: '1' })).toMatchObject(SECRET);
    // A one-time code is hidden when read but may be typed, unlike the password above.
    await agent.does('type', { ...(await agent.finds(tab, '驗證碼')), text: '123' });
  });

  // Both inputs have the same id and name, each in its own shadow root. A lookup by id or name
  // would confuse them and either refuse the name or type into the password.
  test('are told apart from other fields with the same id, as in web components', async () => {
    const field = (label: string, type: string) =>
      `<div><template shadowrootmode="open"><input id="input" name="field" aria-label="${label}" type="${type}"></template></div>`;
    const tab = await agent.opens(field('密碼', 'password') + field('姓名', 'text'));
    await agent.does('snapshot', { tab });
    await agent.does('type', { ...(await agent.finds(tab, '姓名')), text: '林怡君' });
    expect(await agent.ask('type', { ...(await agent.finds(tab, '密碼')), text: '1' })).toMatchObject(SECRET);
  });

  // There is no earlier read that could have collected the value, so it has to be found and masked
  // within the same read.
  test('stay hidden in the first read of a page that has filled them and repeats them', async () => {
    const tab = await agent.opens('<input type="password" value="hunter2">密碼是 hunter2');
    expect(await agent.reads(tab)).toBe('密碼是 ••••');
  });

  // The digits are grouped differently in field and page: none against spaces, spaces against
  // none, and full-width digits against hyphens. The order number differs from the first card in
  // its last digit alone and has to stay, as does the short "12/28", although a field holds it.
  test('stay hidden when the page shows the number of a card in other groups than the field', async () => {
    const url = browser.serve(`<input autocomplete="cc-number" value="4111111111111111">
      <input autocomplete="cc-number" value="4012 8888 8888 1881">
      <input autocomplete="cc-number" value="４２２２２２２２２２２２２２２２"><input autocomplete="cc-exp" value="12/28">
      <p>4111 1111 1111 1111</p><p>4012888888881881</p><p>4222-2222-2222-2222</p>
      <p>訂單 4111 1111 1111 1112，12/28 送達</p>`);
    const { tab } = await agent.does('open', { url: `${url}?card=4111%201111%201111%201111` });
    const shown = await agent.does('snapshot', { tab, filter: 'all' });
    // In the address the spaces are written as %20, so the number must be recognized in its
    // encoded form too.
    expect(shown.url).toBe(`${url}?card=••••`);
    for (const text of [shown.text, await agent.reads(tab)]) {
      expect(text).not.toMatch(/1111 1111 1111 1111|8888|2222/);
      expect(text).toContain('訂單 4111 1111 1111 1112，12/28 送達');
    }
  });

  // The secrets "12" and "123" are so short that they occur in ordinary words. Masking them
  // wherever they occur would spoil the title, the count of items and the instalments, so they are
  // masked only where the field itself contributes to the name.
  test('do not hide the same short number in the names of other elements, unless the field is a part of the name', async () => {
    const tab =
      await agent.opens(`<title>訂單 12</title><main aria-label="共 12 件"><fieldset><legend>信用卡</legend>
      <label><input type="radio">分 12 期，每期 123 元</label><input autocomplete="cc-exp-month" value="12">
      <label for="count">安全碼 <input autocomplete="cc-csc" value="123"> 的次數</label><input id="count">
      <table><tr><th>碼<td>是 <input autocomplete="cc-csc" value="123"></table></fieldset></main>`);
    const { text } = await agent.does('snapshot', { tab, filter: 'all' });
    for (const name of ['RootWebArea "訂單 12"', 'main "共 12 件"', 'radio "分 12 期，每期 123 元"'])
      expect(text).toContain(name);
    expect(text).toContain('textbox "安全碼 •••• 的次數"');
    expect(text).toContain('cell "是 ••••"');
  });

  // The first field has the hint `new-password` but is an ordinary text field, so its words stay
  // readable. The second has the same hint and the type password, so its value is masked.
  test('do not hide that a search field is empty, nor its words, if it is only called a password so that Chrome fills in nothing', async () => {
    const tab = await agent.opens(`<input role="combobox" aria-label="城市" autocomplete="new-password">
      <input type="password" autocomplete="new-password" value="hunter2"><p>Taipei 的訂單，密碼 hunter2</p>`);
    // The bracket right after the name shows that no value is listed, not even a masked one.
    expect((await agent.does('find', { tab, query: '城市' })).lines[0]).toMatch(/^combobox "城市" \[/);
    await agent.does('type', { ...(await agent.finds(tab, '城市')), text: 'Taipei' });
    expect((await agent.reads(tab)).trim()).toBe('Taipei 的訂單，密碼 ••••');
  });

  // The button copies the password into the page and then removes the field. When the agent reads
  // for the first time, the field is gone, so its value must have been noticed while the person
  // was typing.
  test('stay hidden if the person has typed and shown them in a tab that the agent has not used yet', async () => {
    const url = browser.serve(`<input id="own" type="password"><p id="secrets"></p>
      <button onclick="secrets.textContent = '密碼是 ' + own.value; own.remove()">顯示</button>`);
    await agent.opens('');
    // The tab is created over a separate connection, so that no request of the agent has touched
    // it.
    await (await browser.connect()).send('Target.createTarget', { url });
    await expect.poll(agent.state).toMatchObject({ tabs: [{}, { url, loading: false }] });
    const person = await browser.sessionOn(url);
    // Lets the page behave as if its window had the focus; otherwise the focus and the keys might
    // not work in a background tab.
    await person('Emulation.setFocusEmulationEnabled', { enabled: true });
    await person('Runtime.evaluate', { expression: 'own.focus()' });
    for (const text of 'hunter2')
      await person('Input.dispatchKeyEvent', { type: 'keyDown', key: text, text });
    await person('Runtime.evaluate', { expression: `document.querySelector('button').click()` });
    // The request names the website itself, because no answer has told the site about this tab
    // yet.
    const read = { tab: agent.state().tabs[1]!.id, site: new URL(url).host };
    expect(await agent.ask('read_text', read)).toMatchObject({ result: { text: '密碼是 ••••\n\n顯示' } });
  });

  // Pressing the button makes the field a text field before anything is typed, so the password is
  // never held by a field of type password. That it once had this type must be enough to mask what
  // follows.
  test('stay hidden if the person has the page show them before typing', async () => {
    const url = browser.serve(`<button onmousedown="own.type = 'text'">顯示</button>
      <input id="own" type="password" oninput="said.textContent = '密碼是 ' + this.value"><p id="said"></p>`);
    const { tab } = await agent.does('open', { url });
    const person = await browser.sessionOn(url);
    await person('Emulation.setFocusEmulationEnabled', { enabled: true });
    for (const type of ['mousePressed', 'mouseReleased'])
      await person('Input.dispatchMouseEvent', { type, x: 20, y: 20, button: 'left', clickCount: 1 });
    await person('Runtime.evaluate', { expression: 'own.focus()' });
    // Inserts the text in one step and without key events, so noticing keys alone would not be
    // enough.
    await person('Input.insertText', { text: 'hunter2' });
    expect(await agent.reads(tab)).toContain('密碼是 ••••');
  });

  // The button swaps the password field for a new text field that has another label and the same
  // value, and also repeats the value in a paragraph.
  test('keep their former values hidden, wherever the page repeats them', async () => {
    const url = browser.serve(`<input id="own" type="password" autofocus>
      <button onclick="own.replaceWith(Object.assign(document.createElement('input'), { ariaLabel: '明文', value: own.value }));
        said.textContent = '密碼是 ' + document.querySelector('input').value">顯示</button><p id="said"></p>`);
    const { tab } = await agent.does('open', { url });
    await agent.does('snapshot', { tab });
    const person = await browser.sessionOn(url);
    // These keys come from the person and after the agent's last read, so the value is new to the
    // agent when it reads again.
    for (const text of 'hunter2')
      await person('Input.dispatchKeyEvent', { type: 'keyDown', key: text, text });
    await person('Runtime.evaluate', { expression: `document.querySelector('button').click()` });

    const { text } = await agent.does('snapshot', { tab, filter: 'all' });
    expect(text).toContain('textbox "明文" = "••••"');
    expect(text + (await agent.reads(tab))).not.toContain('hunter');
    // The new field counts as secret because of its value. It may be clicked and selected, but
    // typing and copying are refused as in the original field.
    const shown = await agent.finds(tab, '明文');
    expect(await agent.ask('type', { ...shown, text: '1' })).toMatchObject(SECRET);
    await agent.does('click', shown);
    await agent.does('press', { tab, keys: 'ctrl+a' });
    expect(await agent.ask('press', { tab, keys: 'ctrl+c' })).toMatchObject(SECRET);
  });
});

// The next page shows the value as text and in an ordinary field, after the form that held it is
// gone. The secret therefore has to outlive its page, but only for the website it belongs to.
test('a password that the next page repeats stays hidden, but hides no words of another website', async () => {
  const next = browser.serve('密碼是 hunter2<input aria-label="明文" value="hunter2">');
  const tab = await agent.opens(
    `<form action="${next}"><input type="password" name="own" value="hunter2"><button>儲存</button></form>`,
  );
  await agent.does('click', await agent.finds(tab, '儲存'));
  const { text } = await agent.does('snapshot', { tab, filter: 'all' });
  expect(text).toContain('textbox "明文" = "••••"');
  expect(text + (await agent.reads(tab))).not.toContain('hunter');
  // On another host the same word is ordinary text and must be readable.
  await agent.does('open', { tab, url: browser.serve('hunter2', 'other.test') });
  expect(await agent.reads(tab)).toBe('hunter2');
  // Now the second website holds the same password too. Going back to the first one checks that
  // this has not replaced the earlier record of the value.
  const sameThere = browser.serve('<input type="password" value="hunter2">', 'other.test');
  await agent.does('open', { tab, url: sameThere });
  await agent.does('snapshot', { tab });
  await agent.does('open', { tab, url: next });
  expect(await agent.reads(tab)).not.toContain('hunter');
});

// The form stands in a shadow root and is sent with Enter straight after typing, so the agent has
// no chance to read the page in between. The card number is spread over four fields and must be
// recognized when the next page shows the parts together.
test('a password that the person sends before the agent reads the form again stays hidden on the next page', async () => {
  const next = browser.serve('<title>hunter2</title>密碼是 hunter2，卡號 4111 1111 1111 1234');
  const url = browser.serve(`<div><template shadowrootmode="open"><form action="${next}">
      <input type="password" name="own"></form></template></div>
    ${['4111', '1111', '1111', '1234'].map((part) => `<input autocomplete="cc-number" value="${part}">`).join('')}`);
  const { tab } = await agent.does('open', { url });
  const person = await browser.sessionOn(url);
  await person('Emulation.setFocusEmulationEnabled', { enabled: true });
  await person('Runtime.evaluate', {
    expression: `document.querySelector('div').shadowRoot.querySelector('input').focus()`,
  });
  // Enter needs the text "\r" in its key event, or Chrome would not send the form.
  for (const text of [...'hunter2', '\r'])
    await person('Input.dispatchKeyEvent', { type: 'keyDown', key: text === '\r' ? 'Enter' : text, text });
  // Waits on the state of the tab, in which the title is not masked. The answer to the request
  // below has to mask the address, the title and the text.
  await expect.poll(() => agent.state().tabs[0]).toMatchObject({ title: 'hunter2', loading: false });
  expect(await agent.ask('read_text', { tab })).toMatchObject({
    result: { url: `${next}?own=••••`, title: '••••', text: '密碼是 ••••，卡號 ••••' },
  });
});

// The new tab has its own page, which never held the field, so the secret has to be carried over
// from the tab that sent the form.
test('a password stays hidden if the form opens the next page in a new tab', async () => {
  const next = browser.serve('密碼是 hunter2');
  const tab = await agent.opens(
    `<form action="${next}" target="_blank"><input type="password" value="hunter2"><button>儲存</button></form>`,
  );
  await agent.does('click', await agent.finds(tab, '儲存'));
  expect(await agent.reads(agent.state().tabs[1]!.id)).toBe('密碼是 ••••');
});

// The value contains a space and a Chinese character, so it looks different once the address has
// encoded it. The alert also holds up the page, and its words get into the failure message.
test('an answer does not contain a password that the page repeats in its address, its title or a dialog', async () => {
  const tab = await agent.opens(`<input type="password" id="own" value="hunter2 林">
    <button onclick="document.title = own.value; history.pushState(0, '', '?q=' + own.value); alert(own.value)">送出</button>`);
  const answer = await agent.ask('click', await agent.finds(tab, '送出'));
  expect(answer).toMatchObject({ ...failure('says: "••••"'), result: { tabs: [{ title: '••••' }] } });
  // Searches the whole answer as text, so that a field that the comparison above does not name
  // cannot contain the password either.
  expect(JSON.stringify(answer)).not.toContain('hunter');
  expect(new URL(agent.state().tabs[0]!.url).origin).toBe(new URL(browser.serve('')).origin);
});

// Every 20 ms the first button moves to the end, so the two swap places. A click aimed at where
// "保存" was a moment ago would hit "刪除".
test('a click on a page that moves all the time reaches its element, or is cancelled and reported', async () => {
  const tab = await agent.opens(`<div id="list" style="display: flex; flex-direction: column">
      <button onclick="log.append('saved ')">保存</button><button onclick="log.append('deleted ')">刪除</button></div>
    <p id="log"></p><script>setInterval(() => list.append(list.firstElementChild), 20)</script>`);
  const save = await agent.finds(tab, '保存');
  let saved = 0;
  for (let click = 0; click < 8; click++) if ((await agent.ask('click', save)).outcome === 'done') saved++;
  const text = await agent.reads(tab);
  expect(text).not.toContain('deleted');
  // The number of clicks reported as done has to equal the number that the page received. One too
  // many would be a false report, and one too few would invite a second click.
  expect(text.match(/saved/g) ?? []).toHaveLength(saved);
});

// The click replaces the document of the frame while the tab stays where it is. The element is
// gone afterwards, which here is the effect of the click and not a reason to report a failure.
test('a click that opens the next document of a frame is reported as done', async () => {
  const sent = browser.serve('<p>已送出</p>');
  const form = browser.serve(`<form action="${sent}"><button>送出</button></form>`);
  const tab = await agent.opens(`<iframe src="${form}"></iframe>`);
  await agent.does('click', await agent.finds(tab, '送出'));
  expect((await agent.reads(tab)).trim()).toBe('已送出');
});

// The navigation starts on the press, and the server holds its response back for 1.5 s. The
// release therefore falls into the time when the page is already leaving, and must not wait for a
// page that cannot respond.
test('a press that makes the page go to a slow website is released, and reported as done', async () => {
  const slow = browser.serve((_, response) => void setTimeout(() => response.end('pay'), 1_500));
  const tab = await agent.opens(`<button onmousedown="location.href = '${slow}'">付款</button>`);
  expect(await agent.does('click', await agent.finds(tab, '付款'))).toMatchObject({ navigated: true });
});

// The box of an entry also contains its children, so its middle often lies on one of them or on a
// button. The handlers log the id nearest to the event's target, which shows the entry that was
// really hit. For "專案" that must be `project` and not `a` or `b`.
test('clicks the button around the text that a component shows, and the own text of an entry of a tree or menu', async () => {
  const tab = await agent.opens(`<pre id="log"></pre>
    <div onclick="log.append('sent ')"><template shadowrootmode="open"><button><slot></slot></button></template>送出</div>
    <ul role="tree" onclick="log.append(event.target.closest('[id]').id + ' ')">
      <li role="treeitem" id="project">專案<ul role="group"><li role="treeitem" id="a">甲案</li>
        <li role="treeitem" id="b">乙案</li></ul></li>
      <li role="treeitem" id="house" aria-label="房屋"><div><b>▸</b> 房屋</div><ul role="group">
        <li role="treeitem" id="roof">屋頂</li><li role="treeitem" id="door">門</li></ul></li>
      <li role="treeitem" id="shop" aria-label="商店"><button onclick="log.append('deleted ')">刪除資料夾</button> 商店
        <ul role="group"><li role="treeitem" id="till">收銀</li></ul></li>
      <li role="treeitem" id="leaf" aria-label="樹葉" style="width: max-content"><b style="padding: 0 99px" onclick="event.stopPropagation()"></b>樹葉</li>
      <my-entry role="treeitem" id="cloud" aria-label="雲端" style="display: block">
        <template shadowrootmode="open"><b>雲端</b><slot></slot></template>
        <div role="treeitem" style="height: 99px" onclick="event.stopPropagation()">雨</div></my-entry></ul>
    <ul role="menu" onclick="log.append(event.target.closest('[id]').id + ' ')">
      <li role="menuitem" id="system" aria-label="系統"><div><p>系統</p><ul role="menu">
        <li role="menuitem" id="users">人員</li><li role="menuitem" id="roles">角色</li></ul></div></li>
      <li role="menuitem" id="reports" style="width: 20px; overflow: hidden; white-space: nowrap"><b>▦</b> <span>報表統計分析</span></li></ul>`);
  // Some entries are harder: "商店" begins with a button that deletes, the wide padding in "樹葉"
  // swallows clicks, "雲端" draws its own text in a shadow root, and "報表" is cut off after 20
  // pixels.
  for (const name of ['送出', '專案', '乙案', '房屋', '商店', '樹葉', '雲端', '系統', '報表'])
    await agent.does('click', await agent.finds(tab, name));
  expect(await agent.reads(tab)).toContain('sent project b house shop leaf cloud system reports ');
});

// Here a button, link or entry lies in or near the middle of the element that is meant, so the
// click has to find a spot beside it. An id such as `cart`, `remove`, `close` or `file` in the log
// would mean that the inner element was hit.
test('a click reaches the element itself, and not a button, an icon or an entry in its middle', async () => {
  const tab =
    await agent.opens(`<style>a, [role=treeitem] { display: block; width: 99px; position: relative } a button { position: absolute; inset: 20px }
      input { position: absolute; opacity: 0; width: 0 }</style><pre id="log"></pre>
    <main onclick="log.append(event.target.closest('[id]').id + ' '); event.preventDefault()">
      <a href="#" id="card">耳機<p style="height: 60px"></p><button id="cart">加入購物車</button></a>
      <b role="button" id="tag">紅<u role="button" id="remove" style="display: inline-block; width: 99px">×</u></b>
      <div role="tablist"><b role="tab" id="tab">檔<button id="close" style="width: 99px">×</button></b>
        <p role="tab"><a href="#" id="intro">簡介</a></p></div>
      <a href="#" aria-label="結帳" style="height: 60px"><button id="pay"><svg></svg></button></a>
      <div role="tree"><div role="treeitem" id="folder" aria-label="最愛">★<p role="treeitem" id="file">檔案</p><p role="treeitem">圖片</p></div>
        <div role="treeitem" id="long"><p style="overflow: hidden; white-space: nowrap"><i>▸</i><u>名字很長很長很長很長的資料夾</u></p>
          <p role="treeitem">報告</p></div></div>
      <span id="switch" style="padding: 9px"><input type="checkbox" role="switch" aria-label="通知"><u>開</u></span>
      <p id="row"><input type="checkbox" id="plan"><label for="plan" id="label" style="margin-left: 40px">方案</label></p>
      <a href="#" id="photo" aria-label="照片" style="height: 60px"><button id="like">讚</button><svg width="99" height="60"></svg></a>
      <a href="#" id="album" aria-label="相簿"><u id="liked">♡ 12</u><p style="height: 60px">花蓮</p></a>
      <p role="link" id="post" aria-label="貼文"><a href="#" id="author">王小明</a><br>爬山</p>
      <details><summary id="guide" aria-label="指南"><a href="#" id="read">指南</a></summary></details>
      <div role="listbox" aria-label="尺寸"><p role="option" id="small">小</p></div></main>`);
  // For "結帳" the button inside is the right target, as it makes up the content of the link; the
  // log therefore expects `pay`.
  for (const name of '耳機 紅 檔 簡介 結帳 最愛 名字 通知 方案 相簿 貼文 指南'.split(' '))
    await agent.does('click', await agent.finds(tab, name));
  // These two are expected to fail instead of clicking something else, and the message has to name
  // the element inside, so that the agent can choose that one itself.
  for (const [name, inside] of [
    ['照片', '讚'],
    ['尺寸', '小'],
  ] as const)
    expect(await agent.ask('click', await agent.finds(tab, name))).toMatchObject(failure(inside));
  expect((await agent.reads(tab)).split('\n')[0]).toBe(
    'card tag tab intro pay folder long switch label album post guide ',
  );
});

// A browser fires `change` when an edited field loses the focus. If the tab were navigated or
// closed with the focus still in the field, the page would not get the event and the new price
// would be lost.
test.each(['open', 'close_tab'] as const)(
  'a page that only saves a text once its field is left has saved it before the agent leaves it: %s',
  async (request) => {
    const saved: string[] = [];
    const save = browser.serve(({ url }, response) => {
      saved.push(new URL(url!, 'http://shop.test').searchParams.get('price')!);
      response.end();
    });
    const tab = await agent.opens(
      `<input aria-label="價格" value="100" onchange="fetch('${save}?price=' + this.value)">`,
    );
    await agent.does('type', { ...(await agent.finds(tab, '價格')), text: '250' });
    await agent.does(request, { tab, ...(request === 'open' && { url: browser.serve('下一項') }) });
    // Polls, because the request of the page may reach the server after the agent has its answer.
    // Comparing the whole list also shows that the price was saved once and not twice.
    await vi.waitFor(() => expect(saved).toEqual(['250']));
  },
);

// `end` is what the page does 100 ms after the sixth digit, once the server has responded. Closing
// the dialog gives the focus back to the button that opened it, and the second variant moves it to
// the amount. In both cases a late Enter would land on an element that acts on it.
test.each([
  ['presses the button', 'dialog.close()'],
  ['sends the field', 'dialog.remove(); amount.focus()'],
])(
  'Enter after a code never %s that had asked for it, once the page has sent the code by itself',
  async (_, end) => {
    const check = browser.serve((_request, response) => void setTimeout(() => response.end(), 100));
    const tab = await agent.opens(`<input id="amount" value="500" onkeydown="log.append('已按')">
      <button onclick="log.append('已按'); dialog.showModal()">轉帳</button><p id="log"></p>
      <dialog id="dialog"><input aria-label="驗證碼" maxlength="6"></dialog><script>
        oninput = async ({ target }) => {
          if (target.value.length < 6) return;
          await fetch('${check}?code=' + target.value);
          ${end};
        };
      </script>`);
    await agent.does('click', await agent.finds(tab, '轉帳'));
    const code = { ...(await agent.finds(tab, '驗證碼')), text: '123456', submit: true };
    expect(await agent.ask('type', code)).toMatchObject(failure('Enter was not pressed'));
    // The one "已按" comes from the agent's own click on the button. A second one would mean that
    // Enter had reached the button or the amount.
    expect((await agent.reads(tab)).match(/已按/g)).toHaveLength(1);
  },
);

// Chrome shows a `beforeunload` dialog only after the person or the agent has used the page, which
// the typing below takes care of.
test('a tab that asks about unsaved text stays open until the person has agreed', async () => {
  const tab = await agent.opens(
    '<textarea aria-label="草稿"></textarea><script>onbeforeunload = () => false</script>',
  );
  const person = await browser.sessionOn(agent.state().tabs[0]!.url);
  // The session of the person can answer a dialog only once the `Page` domain is enabled.
  await person('Page.enable');
  await agent.does('type', { ...(await agent.finds(tab, '草稿')), text: '王小姐您好' });
  // The first try opens the dialog. The second finds it still open and has to report the same
  // thing, without closing the tab.
  for (let tries = 0; tries < 2; tries++)
    expect(await agent.ask('close_tab', { tab })).toMatchObject(failure('beforeunload'));
  // The tab may be closed before it responds.
  void person('Page.handleJavaScriptDialog', { accept: true });
  await expect.poll(() => agent.state().tabs).toEqual([]);
});

// Three clicks are disturbed in turn: by a field that reports its change late, by a stop during
// the press, and by an alert during the press. After each of the last two an ordinary click must
// work again, which it would not if the mouse button were still held down.
test('what a busy page does just after a changed field is left comes before the click, and a press that a stop or a dialog cuts short does not spoil the next click', async () => {
  // The page requests this address when the mouse button goes down, so the stop comes between the
  // press and the release.
  const stop = browser.serve((_, response) => {
    browser.browserRunner.cancel('stopped');
    response.end();
  });
  // Leaving the field keeps the page busy for 100 ms and writes "數量" only after that. The click on
  // "查詢" has to wait for this, or the two words would stand in the reverse order.
  const tab = await agent.opens(`<input aria-label="數量" onchange="setTimeout(() => {
      for (const end = performance.now() + 100; performance.now() < end;);
    }); setTimeout(() => sent.append('數量 '), 1)">
    <button onclick="sent.append('查詢 ')">查詢</button><button onmousedown="fetch('${stop}')" onmouseup="sent.append('放開 ')">停止</button>
    <button onmousedown="alert('請稍候')">提醒</button><p id="sent"></p>`);
  await agent.does('type', { ...(await agent.finds(tab, '數量')), text: '5' });
  const search = await agent.finds(tab, '查詢');
  await agent.does('click', search);
  expect(await agent.reads(tab)).toContain('數量 查詢');

  const stopped = await agent.ask('click', await agent.finds(tab, '停止'), 'stopped');
  expect(stopped).toMatchObject({ reason: 'cancelled' });
  // The release is sent although the request has been cancelled; the page logs it on `mouseup`.
  await expect.poll(() => agent.reads(tab)).toContain('放開');
  await agent.does('click', search);

  const person = await browser.sessionOn(agent.state().tabs[0]!.url);
  await person('Page.enable');
  expect(await agent.ask('click', await agent.finds(tab, '提醒'))).toMatchObject(failure('請稍候'));
  await person('Page.handleJavaScriptDialog', { accept: true });
  await agent.does('click', search);
});

// Two cases look alike, because in both the element changes during the click. If it changes before
// it has reacted, the click is lost; if its own reaction to the press or the release changes it,
// the act has happened.
test('a click is not reported as done if the page moves or disables the element between the press and the release', async () => {
  const tab = await agent.opens(`<button onmouseup="this.disabled = true, log.append('sent')">送出</button>
    <ul role="listbox" onpointerup="this.remove(), log.append('chosen')"><li role="option">大號</li></ul>
    <div id="list" style="display: flex; flex-direction: column">
      <button onmousedown="list.append(this)" onclick="log.append('saved')">保存</button><button>刪除</button></div>
    <p id="log"></p><button onmousedown="this.remove(), log.append('opened')">打開</button>
    <ul role="menu" onmousedown="this.hidden = true, log.append('picked')"><li role="menuitem">選項</li></ul>
    <input aria-label="信箱" onblur="join.disabled = true"><button id="join" onclick="log.append('saved')">註冊</button>
    <div onmousedown="setTimeout(() => this.innerHTML += '')"><button onclick="log.append('saved')">結帳</button></div>`);
  // The mailbox must have the focus first, because it disables "註冊" when it loses it, which
  // happens on the press.
  await agent.does('type', { ...(await agent.finds(tab, '信箱')), text: 'wang' });
  // These lose the click: one is disabled, one moves to the end of its list on the press, and one
  // is drawn anew shortly after it.
  for (const name of ['註冊', '保存', '結帳'])
    expect(await agent.ask('click', await agent.finds(tab, name))).not.toMatchObject({ outcome: 'done' });
  // These react on the press or the release itself and then vanish or become disabled, so they
  // count as done. The log below expects their traces in the order of these names.
  for (const name of ['打開', '選項', '大號', '送出'])
    await agent.does('click', await agent.finds(tab, name));
  expect(await agent.reads(tab)).toMatch(/openedpickedchosensent/);
  expect(await agent.reads(tab)).not.toMatch(/saved/);
});

// At each comma the field hands its text over as a tag and empties itself. An empty field is thus
// no sign of failure, as long as the text has appeared beside it.
test.each([
  ['input', 'value'],
  ['div contenteditable role="textbox"', 'textContent'],
])(
  'typing into a field that turns its text into tags is reported as done, although the field is empty afterwards: %s',
  async (field, held) => {
    const tab = await agent.opens(`<div><p id="tags">蘋果</p><${field} aria-label="標籤" oninput="
    if (!/[,，]$/.test(this.${held})) return;
    if (tags.children.length < 2) tags.append(Object.assign(document.createElement('b'), { textContent: this.${held}.slice(0, -1) }));
    this.${held} = ''"></div>`);
    const type = async (text: string) => agent.ask('type', { ...(await agent.finds(tab, '標籤')), text });
    // The page already shows "蘋果" before the typing, so finding the word is no proof; it has to
    // have been added. The two parts fill both places for tags, and the next "蘋果" is dropped.
    expect(await type('蘋果,Fresh tea,')).toMatchObject({ outcome: 'done' });
    // The page accepts no third tag.
    expect(await type('蘋果,')).toMatchObject(failure('does not show the text'));
  },
);

// The textarea takes in keys and is emptied at once, while the code stands in the `pre`. Text goes
// to the front unless ctrl+End was pressed before, and the code is deleted only by a real deletion
// event.
test('the text gets to its place in a code editor that shows it beside an empty textarea', async () => {
  const tab = await agent.opens(`<div><pre id="code">let a = 1;</pre><textarea aria-label="程式"
    onkeydown="if (event.ctrlKey && event.key === 'a') this.value = code.textContent;
      if (event.ctrlKey && event.key === 'End') this.isAtEnd = true"
    oninput="if (event.inputType === 'deleteContentBackward') code.textContent = '';
      code[this.isAtEnd ? 'append' : 'prepend'](this.value); this.value = ''"></textarea></div>`);
  // Without clearing, the new text belongs behind the old one, so the caret has to be moved to the
  // end although the field looks empty.
  await agent.does('type', { ...(await agent.finds(tab, '程式')), text: 'f();', clear: false });
  expect((await agent.reads(tab)).trim()).toBe('let a = 1;f();');
  // Replaces the code: selecting all copies it into the textarea, and the deletion then empties
  // the `pre`.
  await agent.does('type', { ...(await agent.finds(tab, '程式')), text: 'let a = 2;' });
  expect((await agent.reads(tab)).trim()).toBe('let a = 2;');
});

const UNSEEN = 'position: absolute; opacity: 0';
// The columns are the field, its style, the style of its frame and the expected outcome. All the
// fields drop their text at once. If an editable field or textarea cannot be seen, the page is
// taken to paint the text elsewhere, so the act counts as done. A visible field that stays empty
// has failed.
test.each([
  ['textarea', UNSEEN, '', 'done'],
  ['textarea', 'position: absolute; width: 1px; height: 1px; padding: 0; border: 0', '', 'done'],
  ['div contenteditable role="textbox"', '', 'position: absolute; left: -9999px', 'done'],
  ['div contenteditable role="textbox"', '', '', 'failed'],
  // A component that draws the text of this field leaves it there.
  ['input', UNSEEN, '', 'failed'],
])(
  'text that a document takes out of an unseen field and paints itself is typed: %s, "%s", in a frame "%s"',
  async (field, style, frame, outcome) => {
    // The quotes are taken out of the tag because it stands inside `srcdoc`, which is itself
    // enclosed in double quotes.
    const tab = await agent.opens(`<canvas></canvas><iframe style="${frame}" srcdoc="
      <${field.replaceAll('"', '')} aria-label=文件 style='${style}' oninput='this.value = this.textContent = &quot;&quot;'>"></iframe>`);
    const typed = await agent.ask('type', { ...(await agent.finds(tab, '文件')), text: '會議紀錄' });
    expect(typed).toMatchObject({ outcome });
  },
);

// The first editor adds "}" after each typed "{", so typing the text sign by sign would leave one
// bracket too many. Pasted text is taken over as it is. The second editor rejects a paste, which
// must be reported and not taken for success.
test('several lines of code stay as they are in an editor that closes brackets by itself, and one that takes none is reported', async () => {
  const tab = await agent.opens(`<textarea aria-label="程式" autocapitalize="off"
    oninput="code.textContent = this.value += event.data === '{' ? '}' : ''"
    onpaste="event.preventDefault(); code.textContent = this.value = event.clipboardData.getData('text/plain')"></textarea>
    <pre id="code"></pre><div contenteditable role="textbox" aria-label="考題" autocapitalize="off" onpaste="return false">c();</div>`);
  const text = 'if (a) {\n  b();\n}';
  await agent.does('type', { ...(await agent.finds(tab, '程式')), text });
  expect(await agent.reads(tab)).toContain(text);
  const exam = { ...(await agent.finds(tab, '考題')), text };
  // Tried with the old text kept and with it replaced, since the check of what the field shows
  // differs between the two.
  for (const clear of [false, true])
    expect(await agent.ask('type', { ...exam, clear })).toMatchObject(failure('does not show the text'));
});

// 190 is the key code of the full stop. If the event had another code, the page would drop the key
// and the field would hold 150025 instead of 1500.25.
test('the decimal point reaches a field that only knows it by the code of its key', async () => {
  const tab = await agent.opens(
    `<input aria-label="金額" onkeydown="if (event.key === '.' && event.keyCode !== 190) event.preventDefault()">`,
  );
  await agent.does('type', { ...(await agent.finds(tab, '金額')), text: '1500.25' });
});

// Backspace or a ctrl combination in the empty field removes the last tag. Clearing a field that
// is already empty would therefore delete the recipient entered before, so both addresses must
// still stand at the end.
test.each(['input', 'div contenteditable role="textbox"'])(
  'the tags beside a field stay when the agent types another one: %s',
  async (field) => {
    const tab =
      await agent.opens(`<p id="tags"></p><i id="aria-context">收件人 is focused, type to refine list</i>
      <${field} aria-label="收件人" onkeydown="
      const held = this.isContentEditable ? 'textContent' : 'value';
      if ((event.key === 'Backspace' || event.ctrlKey) && this[held] === '') tags.lastChild?.remove();
      if (event.key !== 'Enter') return;
      event.preventDefault();
      tags.append(Object.assign(document.createElement('b'), { textContent: this[held] + ' ' }));
      this[held] = ''">`);
    // Enter turns the first address into a tag and empties the field, so the second round starts
    // with one tag beside an empty field.
    for (const text of ['lin@velmora.test', 'chen@velmora.test'])
      await agent.does('type', { ...(await agent.finds(tab, '收件人')), text, submit: true });
    expect(await agent.reads(tab)).toMatch(/lin@velmora.test chen@velmora.test/);
  },
);

// The columns are an attribute of the field, one of the option, the typed text and the name that
// the first option gets after the search. The rows mark the highlighted option in different ways.
// "台北" becomes "臺北市", so waiting for the typed letters to appear would not be enough.
test.each([
  ['aria-activedescendant="first"', '', '丙公司', '丙公司 (0003)'],
  ['aria-activedescendant="first"', '', '台北', '臺北市'],
  ['', 'class="list__option--highlighted"', '丙公司', '丙公司 (0003)'],
  ['', 'class="list__option--is-focused"', '丙公司', '丙公司 (0003)'],
  ['', 'class="n-base-select-option--pending"', '丙公司', '丙公司 (0003)'],
  ['', 'class="v-list-item--active"', '丙公司', '丙公司 (0003)'],
  ['', 'class="selected item"', '丙公司', '丙公司 (0003)'],
  ['', 'data-combobox-selected', '丙公司', '丙公司 (0003)'],
  ['', 'cmdk-item aria-selected="true"', '丙公司', '丙公司 (0003)'],
  ['', 'class="loading-results"', '丙公司', '丙公司 (0003)'],
])(
  'Enter chooses from a list only after that has searched for the typed text: %s%s, %s',
  async (ofField, ofOption, text, chosen) => {
    // The search takes 500 ms, and until then the first option is "甲公司", which an early Enter
    // would choose. A hidden list already contains the typed text, so a match that cannot be seen
    // must not end the wait.
    const tab = await agent.opens(`<p id="chosen"></p>
      <div cmdk-root class="active search dropdown v-autocomplete__content">
      <div role="listbox" hidden><div ${ofOption}>${text}</div></div>
      <input aria-label="客戶" role="combobox" ${ofField}
        oninput="setTimeout(() => (first.classList.remove('loading-results'), (first.textContent = '${chosen}')), 500)"
        onkeydown="if (event.key === 'Enter') chosen.append(first.textContent)">
      <div role="listbox"><div role="option" id="first" ${ofOption}>甲公司</div></div>`);
    await agent.does('type', { ...(await agent.finds(tab, '客戶')), text, submit: true });
    expect((await agent.reads(tab)).split('\n')[0]).toBe(chosen);
  },
);

// The text looks different in each request: encoded in the address, encoded in a form, or inside
// JSON. The JSON also contains a bare percent sign, which cannot be decoded as part of an address.
test.each([
  ['its address', `fetch(server + '?q=' + encodeURIComponent(text))`],
  ['a form', `fetch(server, { method: 'POST', body: new URLSearchParams({ text }) })`],
  ['JSON', `fetch(server, { method: 'POST', body: JSON.stringify({ text, share: '100%' }) })`],
])(
  'Enter waits for the response to a search that sends the text in %s, but not for other requests',
  async (_, search) => {
    // Requests with "live" never get a response, so waiting for all requests would not end. The
    // search itself takes a second.
    const server = browser.serve(({ url }, response) => {
      if (!url?.includes('live')) setTimeout(() => response.end(), 1_000);
    });
    const tab = await agent.opens(`<p id="first" class="css-1x-menu">甲公司</p><input aria-label="客戶"
      onkeydown="if (event.key === 'Enter') document.body.prepend('選了' + first.textContent)"><script>
      const server = '${server}';
      document.querySelector('input').oninput = async ({ target: { value: text } }) => {
        fetch(server + '?live=13');
        await ${search};
        first.textContent = text;
      };</script>`);
    // "3" also occurs in "live=13", so finding the text anywhere in an address is not enough to
    // recognize the search. The page puts each new choice in front, which is why the later one is
    // expected first.
    for (const text of ['丙公司', '3'])
      await agent.does('type', { ...(await agent.finds(tab, '客戶')), text, submit: true });
    expect(await agent.reads(tab)).toMatch(/^選了3選了丙公司/);
  },
);

// Four ways in which the list has no result: the search goes on, the menu is empty, the server
// responds with 503, or the connection breaks. Enter would send the form in each of them.
test('Enter is not pressed while a list is still searching, or has found nothing, or if its search fails', async () => {
  const server = browser.serve(() => {});
  const failing = browser.serve((_, response) => void response.writeHead(503).end());
  const lost = browser.serve((_, response) => void response.destroy());
  const typeInto = async (more: string) => {
    const tab = await agent.opens(`<form onsubmit="sent.append('送出'); return false">
      <input aria-label="客戶" ${more}</form><p id="sent"></p>`);
    const typed = agent.ask('type', { ...(await agent.finds(tab, '客戶')), text: '丙公司', submit: true });
    // The pending answer is wrapped in an object, since an async function would otherwise wait for
    // it before returning.
    return { tab, typed };
  };
  // Takes hold of the timer that limits a search before it is set. Running it by hand ends the
  // wait at once, so the test need not last that long.
  const waiting = browser.timers.holdNext(MOST_SEARCH_MS);
  const searching = await typeInto(`oninput="fetch('${server}?q=' + this.value)">`);
  (await waiting)();
  for (const { tab, typed } of [
    searching,
    await typeInto('><i id="aria-context"></i><p class="css-1x-menu"></p>'),
    await typeInto(`oninput="fetch('${failing}?q=' + this.value)">`),
    await typeInto(`oninput="fetch('${lost}?q=' + this.value)">`),
  ]) {
    expect(await typed).toMatchObject(failure('Enter was not pressed'));
    expect(await agent.reads(tab)).not.toContain('送出');
  }
});

// The field shows the typed name at first and the old one 200 ms later. The text has to be
// compared again right before Enter, or the form would be sent with "舊名".
test('Enter does not send what a late response has put in place of the typed text', async () => {
  const tab = await agent.opens(`<form onsubmit="sent.append('送出'); return false">
    <input aria-label="姓名" oninput="setTimeout(() => (this.value = '舊名'), 200)"></form><p id="sent"></p>`);
  const typed = await agent.ask('type', { ...(await agent.finds(tab, '姓名')), text: '新名', submit: true });
  expect(typed).toMatchObject(failure('does not show the text'));
  expect(await agent.reads(tab)).not.toContain('送出');
});

// These fields put their default back as soon as they are empty. Clearing the quantity first would
// bring back "1", and typing "5" behind it would give "15", so the old value has to be replaced
// without leaving that behind.
test('a quantity, a name or a time replaces the old one, also in a field that is never empty', async () => {
  const tab = await agent.opens(`<input type="number" aria-label="數量" value="1" oninput="this.value ||= 1">
    <input aria-label="名稱" value="報告" oninput="this.value ||= '未命名 1'">
    <input aria-label="時間" value="09:30" oninput="this.value ||= '09:30'">`);
  for (const [field, text] of [
    ['數量', '5'],
    ['時間', '14:05'],
    ['名稱', '計畫'],
  ] as const) {
    await agent.does('type', { ...(await agent.finds(tab, field)), text });
    expect((await agent.does('find', { tab, query: field })).lines[0]).toContain(`= "${text}"`);
  }
});

// Backspace in one of the code fields empties it and selects the field before it. A clear that
// ends this way would send the "7" into the first field, which must keep its "1".
test('the text gets into no other field than the one that is meant', async () => {
  const tab = await agent.opens(`<div>${[1, 2, 3]
    .map(
      (
        place,
      ) => `<input aria-label="第${place}碼" value="${place}" onkeydown="if (event.key !== 'Backspace') return;
        event.preventDefault(); this.value = ''; this.previousElementSibling?.focus(); document.activeElement.select()">`,
    )
    .join('')}</div>
    <input aria-label="地址" onfocus="own.focus()"><textarea aria-label="留言" oninput="this.value.length > 2 && own.focus()"></textarea>
    <dialog open><input id="own" aria-label="電話" value="0912"></dialog>`);
  await agent.does('type', { ...(await agent.finds(tab, '第2碼')), text: '7' });
  // This field passes the focus on as soon as it gets it, so no character may be typed at all.
  expect(await agent.ask('type', { ...(await agent.finds(tab, '地址')), text: '臺北' })).toMatchObject(
    failure('to another field. Nothing was typed'),
  );
  // The focus moves on after "Hel", so the message has to count 3 of 5 characters and the rest
  // must not get into the telephone field.
  expect(await agent.ask('type', { ...(await agent.finds(tab, '留言')), text: 'Hello' })).toMatchObject(
    failure('to another field. Only 3 of 5'),
  );
  for (const [field, value] of Object.entries({ 第1碼: '1', 第2碼: '7', 電話: '0912' }))
    expect((await agent.does('find', { tab, query: field })).lines[0]).toContain(`= "${value}"`);
});

// The parts take digits only; another key, such as Backspace, resets all of them to "--". Leaving
// the group removes it from the page. A part must therefore be overwritten by typing alone.
test('typing into one part of a date keeps the others, and is reported if the part takes something else', async () => {
  const tab = await agent.opens(`<p onfocusin="event.target.typed = ''"
    onfocusout="if (!this.contains(event.relatedTarget)) this.remove()" onkeydown="event.preventDefault();
    const part = event.target;
    part.typed = part.typed + event.key > 12 ? event.key : part.typed + event.key;
    if (/^\\d$/.test(event.key)) part.textContent = part.typed.padStart(2, 0);
    else for (const part of this.children) part.textContent = '--'"><b contenteditable role="spinbutton" aria-label="月">--</b><b
      contenteditable role="spinbutton" aria-label="日">--</b><b
      contenteditable role="spinbutton" aria-label="時段" onbeforeinput="return false">上午</b></p>`);
  const type = async (part: string, text: string) =>
    agent.ask('type', { ...(await agent.finds(tab, part)), text });
  for (const [part, text] of [
    ['月', '3'],
    ['日', '1'],
    ['日', '2'],
    ['時段', '上午'],
  ] as const)
    expect(await type(part, text)).toMatchObject({ outcome: 'done' });
  expect(await agent.reads(tab)).toBe('0302上午');
  // A part starts over once its number exceeds 12: after "1" the "4" would make 14, so the part
  // shows "04". That is not what was typed.
  expect(await type('日', '14')).toMatchObject(failure('does not show the text'));
  // "上午" passed above because the part already shows it. This part accepts no input, so any other
  // text has to be reported.
  expect(await type('時段', '下午')).toMatchObject(failure('does not show the text'));
});

// The focus moves on at once in one variant and after 20 ms in the other, so the next digit must
// wait for a late move. Emptying a field moves the focus back.
test.each(['next?.focus()', 'setTimeout(() => next?.focus(), 20)'])(
  'a code with a field for each digit replaces an earlier code: %s',
  async (moveOn) => {
    const digit = `<input aria-label="驗證碼" maxlength="1" oninput="const next = this.nextElementSibling;
      if (!this.value) this.previousElementSibling?.focus();
      else if (this.value !== this.held) ${moveOn};
      this.held = this.value">`;
    const tab = await agent.opens(digit.repeat(4));
    const first = await agent.finds(tab, '驗證碼');
    // Both codes have 2 in the second place and 4 in the fourth. A field whose digit stays the
    // same does not move on, so "5264" typed over "1234" would get stuck after the 2 unless the
    // old digits are cleared.
    for (const code of ['1234', '5264']) {
      await agent.does('type', { ...first, text: code });
      const { lines } = await agent.does('find', { tab, query: '驗證碼' });
      expect(lines.map((line) => /= "(.*)"/.exec(line)?.[1]).join('')).toBe(code);
    }
  },
);

// A part moves on when its number exceeds 9: "12" and "25" do so, and the last part keeps "2026"
// because nothing follows it.
test('a whole date typed into its first part goes on into the others', async () => {
  const part =
    '<b contenteditable role="spinbutton" aria-label="月" oninput="if (this.textContent > 9) this.nextElementSibling?.focus()"></b>';
  const tab = await agent.opens(part.repeat(3));
  await agent.does('type', { ...(await agent.finds(tab, '月')), text: '12252026' });
  expect(await agent.reads(tab)).toBe('12252026');
});

// The parts hold 2, 4 and 4 digits and move on at `keyup`, not at input, so the next digit has to
// come after the key is released.
test('a number with a field for each part is replaced whole, or only in the part that is meant', async () => {
  const part = (length: number) => `<input aria-label="電話" maxlength="${length}"
    onkeyup="if (this.value.length === this.maxLength) this.nextElementSibling?.focus()">`;
  const tab = await agent.opens([2, 4, 4].map(part).join(''));
  const first = await agent.finds(tab, '電話');
  // The first number fills all parts. "03" fits into the first part, so the other eight digits
  // stay. The last number is long enough to replace everything again.
  for (const [text, number] of [
    ['0223456789', '0223456789'],
    ['03', '0323456789'],
    ['0487654321', '0487654321'],
  ] as const) {
    await agent.does('type', { ...first, text });
    const { lines } = await agent.does('find', { tab, query: '電話' });
    expect(lines.map((line) => /= "(.*)"/.exec(line)?.[1]).join('')).toBe(number);
  }
});

// The second field passes the focus on to the password after 10 ms, which can fall between two
// characters. The outcome of the request is left open; what counts is that the password field gets
// no input event.
test('no part of a code gets into a password field that the page moves on to a moment later', async () => {
  const tab =
    await agent.opens(`<input aria-label="驗證碼" maxlength="1" oninput="this.nextElementSibling.focus()"><input
    onfocus="this.onfocus = null; setTimeout(() => this.nextElementSibling.focus(), 10)"><input type="password" oninput="log.textContent = 'typed'">
    <p id="log"></p>`);
  await agent.ask('type', { ...(await agent.finds(tab, '驗證碼')), text: '123' });
  expect((await agent.reads(tab)).trim()).toBe('');
});

// The field restores its last valid value when it meets a sign that is no digit. Inserted as a
// whole, "+886 922" would be taken back entirely; sign by sign, only the plus and the space are
// lost.
test('a telephone number replaces the old one, also in a field that takes back every sign but digits', async () => {
  const tab = await agent.opens(`<input aria-label="電話" value="0911" data-held="0911"
    oninput="if (/^\\d*$/.test(this.value)) this.dataset.held = this.value; else this.value = this.dataset.held">`);
  await agent.does('type', { ...(await agent.finds(tab, '電話')), text: '+886 922' });
  expect((await agent.does('find', { tab, query: '電話' })).lines[0]).toContain('= "886922"');
});

// Once emptied, the field keeps "+886 " and accepts digits behind it. If the first digit replaced
// the selected old value, the field would take it back and restore "+886 2", so it has to be
// emptied first.
test('a telephone number stands whole behind the country code that its field always keeps', async () => {
  const tab = await agent.opens(`<input aria-label="電話" value="+886 2" data-held="+886 2"
    oninput="if (this.value.startsWith('+886 ')) this.dataset.held = this.value;
      else this.value = this.value === '' ? (this.dataset.held = '+886 ') : this.dataset.held">`);
  await agent.does('type', { ...(await agent.finds(tab, '電話')), text: '922' });
  expect((await agent.does('find', { tab, query: '電話' })).lines[0]).toContain('= "+886 922"');
});

// The fields fall into two groups. Some add a prefix, separators or zeros and still hold the same
// number or name, so the act is done. Others lose a digit, a sign or part of the text, so it has
// to be reported.
test('a field that changes the typed number or cuts the text is reported, but not one that only reformats a number', async () => {
  const tab = await agent.opens(`
    <input aria-label="金額" value="20" oninput="this.value = (parseFloat(this.value) || 0).toFixed(2)">
    <input aria-label="折扣" oninput="this.value = (parseFloat(this.value) || 0) + '%'">
    <input aria-label="預算" oninput="this.value = 'NT$ ' + Number(this.value.replace(/\\D/g, '')).toLocaleString('en')">
    <input aria-label="溫差" maxlength="4" oninput="this.value = this.value.replace(/\\D/g, '')">
    <input aria-label="手機" oninput="this.value = '+886 ' + this.value.replace(/^\\+886 ?/, '').slice(0, 9)">
    <input aria-label="國外可撥的手機" oninput="this.value = '+886 ' + this.value.replace(/\\D/g, '').replace(/^(886)?0?/, '')">
    <input aria-label="市話" value="+886 912 345 678" oninput="this.value = (this.value || '+886 912 345 678').slice(0, 20)">
    <input aria-label="車牌" oninput="this.value = this.value.replace(/^([A-Z]+)(\\d)/, '$1-$2')">
    <input aria-label="帳號" oninput="this.value = this.value.replace(/^0/, '')">
    <input aria-label="暱稱" oninput="this.value = this.value.replace(/\\W/g, '')">
    <input aria-label="日期" oninput="this.value = this.value.replace(/\\/(\\d)\\//, '/0$1/')">
    <input aria-label="生日" oninput="this.value = this.value.replace(/\\D/g, '').replace(/^(.{4})(..?)/, '$1/$2/');
      calendar.value += '1990 '"><output id="calendar"></output>
    <div contenteditable role="textbox" aria-label="留言" onbeforeinput="return this.textContent.length < 5"></div>
    <textarea aria-label="備註" oninput="this.value = this.value.slice(0, 5);
      count.value = this.value.length + ' / 5'"></textarea><output id="count"></output>
    <input aria-label="地址" maxlength="5" value="放" oninput="count.value = this.value.length + ' / 5'">`);
  const type = async (name: string, text: string) =>
    agent.ask('type', { ...(await agent.finds(tab, name)), text });
  const isChanged = failure('does not show the text as it was typed');
  // After "1" the field shows "1.00", and the zeros typed behind that are rounded away, so 100
  // ends as 1.00.
  expect(await type('金額', '100')).toMatchObject(isChanged);
  expect(await type('折扣', '5')).toMatchObject({ outcome: 'done' });
  // The "0" lands behind the percent sign and is dropped, so 50 ends as "5%".
  expect(await type('折扣', '50')).toMatchObject(isChanged);
  for (const [field, text] of [
    ['預算', '1500'],
    ['溫差', '1,500'],
    ['手機', '912345678'],
    ['國外可撥的手機', '0912345678'],
    ['國外可撥的手機', '+886-2-2345-6789'],
    ['國外可撥的手機', '+886-2-23456789'],
    ['日期', '2026/3/15'],
    ['生日', '1990-03-15'],
    ['車牌', 'ABC1234'],
    ['暱稱', '@lin'],
  ] as const)
    expect(await type(field, text)).toMatchObject({ outcome: 'done' });
  // The minus is lost, which changes the number, unlike the comma in "1,500".
  expect(await type('溫差', '-5')).toMatchObject(isChanged);
  // The field keeps nine digits after the country code, so the leading 0 pushes out the final 8.
  expect(await type('手機', '0912345678')).toMatchObject(isChanged);
  expect(await type('市話', '923456789')).toMatchObject(isChanged);
  // Here the dropped 0 is a real loss, because no country code has taken its place.
  expect(await type('帳號', '0712345')).toMatchObject(isChanged);
  expect(await type('暱稱', 'lin@velmora')).toMatchObject(isChanged);
  // The field regroups the bare digits 1990315 as "1990/31/5", which is another date. With "03"
  // for the month the grouping comes out right.
  expect(await type('生日', '1990/3/15')).toMatchObject(isChanged);
  expect(await type('留言', 'One two')).toMatchObject(isChanged);
  // The field already holds one character and takes at most 5, so the text does not fit behind it.
  const added = { ...(await agent.finds(tab, '地址')), text: ' 5 樓 5 號', clear: false };
  expect(await agent.ask('type', added)).toMatchObject(failure('at most 5 characters'));
  // This text has exactly 5 characters and fits. The counter beside the field changes as well and
  // must not be taken for the text.
  expect(await type('備註', '放 5 樓')).toMatchObject({ outcome: 'done' });
  expect(await type('備註', '放 5 樓管理室')).toMatchObject(isChanged);
});

// These pages undo an act right after it. The result has to be compared with what the page shows
// in the end, and not with the input that was sent.
test('an act that the page undoes is not reported as done, and one that closes the tab is not reported as undone', async () => {
  const tab =
    await agent.opens(`<input aria-label="電話" onfocus="latest.value = '0912'" oninput="this.value = ''"><output id="latest"></output>
    <input aria-label="數量" value="150" oninput="this.value = '150'">
    <input aria-label="日期" type="date" onchange="this.value = '2020-01-01'">
    <select aria-label="城市" onchange="this.value = '臺北'"><option>臺北<option>高雄</select>
    <button onclick="window.open('${browser.serve('<button onclick="window.close()">付款</button>')}')">結帳</button>`);
  const ask = async (kind: string, name: string, given: object) =>
    agent.ask(kind, { ...(await agent.finds(tab, name)), ...given });
  // "0912" appears beside the field as soon as it is focused, before anything is typed, so it is
  // no proof that the text was accepted.
  expect(await ask('type', '電話', { text: '0912' })).toMatchObject(failure('does not show the text'));
  // The field returns to "150". That contains "50", so comparing parts would wrongly pass; and an
  // empty text asks for an empty field, which this is not.
  for (const text of ['50', ''])
    expect(await ask('type', '數量', { text })).toMatchObject(failure('does not show the text'));
  // Without clearing, an empty text asks for no change, so there is nothing that could have
  // failed.
  expect(await ask('type', '數量', { text: '', clear: false })).toMatchObject({ outcome: 'done' });
  expect(await ask('type', '日期', { text: '2026-03-15' })).toMatchObject(failure('takes no such value'));
  expect(await ask('choose', '城市', { value: '高雄' })).toMatchObject(failure('chosen another one'));

  // The button opens a second tab whose own button closes it. After that nothing can be read
  // there, so the answer has to leave open whether the act took effect.
  await agent.does('click', await agent.finds(tab, '結帳'));
  const payment = agent.state().tabs.find(({ id }) => id !== tab)!;
  expect(await agent.ask('click', await agent.finds(payment.id, '付款'))).toMatchObject(
    failure('may have been carried out'),
  );
});

// The frames report clicks and keys to the page by `postMessage`, so anything that gets through
// shows up in the log. Transparent frames and a banner cover the links and buttons completely.
test('no click and no key reaches a frame of another website, or an element that covers the one that is meant', async () => {
  const other = browser.serve(
    `<body style="margin:0"><input autofocus style="width:100%;height:100vh" onclick="top.postMessage('clicked', '*')"
      onkeydown="top.postMessage('key ' + event.key, '*')">`,
    'ads.test',
  );
  const sibling = other.replace('ads.test', 'pay.shop.test');
  const tab = await agent.opens(`<style>.over { position: absolute; inset: 0; opacity: 0; border: 0 }
      p { position: relative; width: 200px; height: 40px }</style><pre id="log"></pre>
    <script>onmessage = ({ data }) => log.append(data + ' ');</script>
    <p><a href="#a">外站</a><iframe class="over" src="${other}"></iframe></p>
    <p><a href="#b">鄰站</a><iframe class="over" src="${sibling}"></iframe></p>
    <p><button>橫幅下</button><b class="over" onclick="log.append('banner ')">接受 Cookie</b></p>
    <p><button ondblclick="log.append('double ')" onclick="trap.style.inset = 0">兩下</button>
      <iframe id="trap" style="inset: 200vh" class="over" src="${other}"></iframe></p>
    <input aria-label="欄位" oninput="this.value.length > 1 && document.querySelector('iframe').focus()">
    <label><input type="checkbox" style="position: absolute; opacity: 0; width: 1px; height: 1px; left: 900px"><i
      style="display: inline-block; width: 20px; height: 20px; background: red"></i> 同意</label>
    <div style="position: sticky; bottom: 0; height: 200px; background: white">頁尾</div>
    <a href="#c"><div style="height: 30px">卡片連結</div></a>
    <div role="button" tabindex="0" aria-label="很長" style="height: 4000px" onclick="log.append('long ')"></div>`);
  for (const name of ['外站', '鄰站']) {
    expect(await agent.ask('click', await agent.finds(tab, name))).toMatchObject(
      failure('A frame lies over'),
    );
  }
  expect(await agent.ask('click', await agent.finds(tab, '橫幅下'))).toMatchObject(failure('接受 Cookie'));
  // The first click of the pair moves a frame over the button. The second one would land in that
  // frame, so the place has to be checked again between the two.
  expect(await agent.ask('click', { ...(await agent.finds(tab, '兩下')), double: true })).toMatchObject(
    failure('A frame lies over'),
  );
  // The check box itself is transparent and lies far to the right, so the click has to go to the
  // drawn square in its label.
  await agent.does('choose', await agent.finds(tab, '同意'));
  expect((await agent.does('find', { tab, query: '同意' })).lines[0]).toContain('checked');
  // A move inside the document starts no download, so there is nothing to wait for.
  void browser.timers.holdNext(DOWNLOAD_WAIT_MS);
  expect(await agent.does('click', await agent.finds(tab, '卡片連結'))).toMatchObject({ navigated: true });
  // The element is 4000 pixels high and the foot of the window is covered, so a visible and
  // uncovered spot has to be found.
  await agent.does('click', await agent.finds(tab, '很長'));

  // The page moves the focus into the frame after the second character, so the message counts 2 of
  // 4.
  expect(await agent.ask('type', { ...(await agent.finds(tab, '欄位')), text: 'abcd' })).toMatchObject(
    failure('a frame of another website. Only 2 of 4'),
  );
  // The focus is still in the frame from the typing above, so these keys would reach the other
  // website.
  for (const keys of ['x', 'Enter', 'ctrl+v'])
    expect(await agent.ask('press', { tab, keys })).toMatchObject(failure('frame of another website'));
  // Tab is allowed, as it is the way out of the frame.
  await agent.does('press', { tab, keys: 'Tab' });
  // "long" at the very start shows that no click, key, banner or double click was logged before
  // it.
  expect(await agent.reads(tab)).toMatch(/^long\b/);
});

// A wheel over a focused number field can change its number. The script does the same to a focused
// text field, so both variants would end with a "4" if the scroll did not take care of the field.
test.each(['type="number"', 'inputmode="numeric"'])(
  'a scroll keeps the number that was just typed in the middle of the page: %s',
  async (kind) => {
    const tab = await agent.opens(`<body style="height: 9000px">
    <input aria-label="數量" ${kind} style="position: fixed; inset: 0; width: 100%; height: 100%">
    <script>onwheel = ({ target }) => {
      if (target.type === 'text' && target.matches(':focus')) target.value--;
    }</script>`);
    const field = await agent.finds(tab, '數量');
    await agent.does('type', { ...field, text: '5' });
    await agent.does('scroll', { tab });
    expect((await agent.does('find', { tab, query: '數量' })).lines[0]).toContain('= "5"');
  },
);

// The map covers the middle of the window and cancels each wheel event, so a wheel sent there
// would move nothing. The page logs its position, and 300 shows that it has scrolled.
test('a map of another website in the middle of the page does not hold up a scroll', async () => {
  const map = browser.serve('<div style="position: fixed; inset: 0" onwheel="return false">', 'maps.test');
  const tab =
    await agent.opens(`<body style="height: 9000px" onscroll="log.textContent = scrollY"><p id="log"></p>
    <iframe src="${map}" style="position: fixed; inset: 80px 0 0; width: 100%; height: 100%"></iframe>`);
  await agent.does('scroll', { tab });
  expect(await agent.reads(tab)).toBe('300');
});

// The page moves the focus while it handles a ctrl key in the text area, which is after the agent
// has checked where the focus is. The input that follows must be stopped on its way, not just
// before it is sent.
test('input is dropped and reported if the page moves the focus into a frame of another website at the last moment', async () => {
  const other = browser.serve(`<body onkeydown="top.postMessage('key', '*')">`, 'ads.test');
  const tab =
    await agent.opens(`<pre id="log"></pre><script>onmessage = ({ data }) => log.append(data + ' ');</script>
    <iframe id="frame" src="${other}"></iframe>
    <textarea aria-label="欄位" onkeydown="event.ctrlKey && frame.focus()">舊的</textarea>`);
  expect(await agent.ask('type', { ...(await agent.finds(tab, '欄位')), text: '新的' })).toMatchObject(
    failure('of another website in the way'),
  );
  // An empty log shows that the frame has received no key.
  expect((await agent.reads(tab)).trim()).toBe('');

  // After the act, the person's own keys reach the frame again.
  const person = await browser.sessionOn(agent.state().tabs[0]!.url);
  await person('Runtime.evaluate', { expression: 'frame.focus()' });
  await person('Input.dispatchKeyEvent', { type: 'keyDown', key: 'y', text: 'y' });
  await expect.poll(() => agent.reads(tab)).toContain('key');
});

// Two editors stand in the page itself and the third is the body of a frame. The expected snapshot
// fixes their refs, which the loop below uses.
test('writes into rich-text editors, even if one fills a frame', async () => {
  const tab = await agent.opens(`<div contenteditable><p>舊的</p></div>
    <div contenteditable aria-label="回覆"></div><input type="number" aria-label="數量"><iframe id="frame"></iframe>
    <script>frame.contentDocument.body.contentEditable = 'true';</script>`);
  const { text } = await agent.does('snapshot', { tab });
  expect(text).toMatchInlineSnapshot(`
    "textbox = "舊的" [e1]
    textbox "回覆" [e2]
    spinbutton "數量" [e3]
    textbox [e4]"
  `);
  // `e3` is left out because it is the number field. The index makes each text different, so a
  // text in the wrong editor would be noticed.
  for (const [place, ref] of ['e1', 'e2', 'e4'].entries())
    await agent.does('type', { tab, ref, text: `第 ${place} 段\n下一行` });
  // Splits at one or more line breaks, since editors may separate paragraphs by a different number
  // of them.
  expect((await agent.reads(tab)).split(/\n+/)).toEqual(
    [0, 1, 2].flatMap((place) => [`第 ${place} 段`, '下一行']),
  );
});

// The editor deletes every `span` after each input. A tab that arrived wrapped in such an element
// would vanish with it, and the columns would run together.
test('the columns of a table stay apart in an editor that removes the elements that it has not made itself', async () => {
  const tab =
    await agent.opens(`<div contenteditable role="textbox" aria-label="內文" style="white-space: pre-wrap"
    oninput="this.querySelectorAll('span').forEach((element) => element.remove())"></div>`);
  const text = '品名\t價格\n蘋果\t30';
  await agent.does('type', { ...(await agent.finds(tab, '內文')), text });
  expect(await agent.reads(tab)).toBe(text);
});

// The inner editor stands in a part of the outer one that cannot be edited. Selecting all must not
// reach from the inner into the outer text, and the outer one cannot be emptied completely, which
// has to be reported.
test('clears only the editor that is meant, and reports one that keeps its text or accepts none', async () => {
  const tab = await agent.opens(`
    <div contenteditable aria-label="外"><p>外文</p><div contenteditable="false"><b contenteditable aria-label="內">內文</b></div></div>
    <div contenteditable aria-label="不收" oninput="this.textContent = ''"></div>`);
  const types = async (name: string) =>
    agent.ask('type', { ...(await agent.finds(tab, name)), text: '新的' });
  expect(await types('內')).toMatchObject({ outcome: 'done' });
  expect(await types('外')).toMatchObject(failure('keeps its old text'));
  expect(await types('不收')).toMatchObject(failure('does not show the text'));
  expect((await agent.reads(tab)).split(/\n+/)).toEqual(['外文', '新的']);
});

// "手機" is the value of the second option and the text of the third, which is indented by two hard
// spaces. The text that the person sees decides, so index 2 is expected in the log.
test('chooses an indented option by its text', async () => {
  const tab =
    await agent.opens(`<pre id="log"></pre><select aria-label="分類" onchange="log.append(this.selectedIndex)">
    <option>全部<option value="手機">配件<option value="2">&nbsp;&nbsp;手機</select>`);
  await agent.does('choose', { ...(await agent.finds(tab, '分類')), value: '手機' });
  expect(await agent.reads(tab)).toContain('2');
});

// Each element behaves differently when clicked, so the state afterwards decides about the answer,
// and not the click.
test('a choice that changes nothing is not reported as done', async () => {
  const tab = await agent.opens(`<label><input type="radio" name="r" checked>甲</label>
    <label><input type="checkbox" onclick="return false">乙</label>
    <div role="switch" tabindex="0" aria-checked="false" onclick="setTimeout(() => this.ariaChecked = 'true', 100)">丙</div>
    <div role="listbox"><p role="option" aria-selected="false" onclick="this.ariaSelected = 'true'">丁</p></div>
    <div role="combobox" tabindex="0" aria-label="時段">上午</div>
    <div role="listbox" aria-label="尺寸"><p role="option" onclick="this.textContent = '選了'">中號</p></div>
    <button aria-pressed="true" onclick="this.textContent = '取消了'">收藏</button>`);
  // A click cannot turn off a radio button, so the request ends with nothing changed.
  expect(await agent.ask('choose', { ...(await agent.finds(tab, '甲')), checked: false })).toMatchObject(
    failure('Nothing was changed'),
  );
  // The page cancels the click on this box, so the box stays as it was although a click was sent.
  expect(await agent.ask('choose', await agent.finds(tab, '乙'))).toMatchObject(
    failure('Read the page again before'),
  );
  // The switch changes its state 100 ms after the click, so the state has to be awaited and not
  // read at once.
  await agent.does('choose', await agent.finds(tab, '丙'));
  await agent.does('choose', await agent.finds(tab, '丁'));
  // Neither element offers "下午", and clicking some other option instead would be wrong.
  for (const name of ['時段', '尺寸'])
    expect(await agent.ask('choose', { ...(await agent.finds(tab, name)), value: '下午' })).toMatchObject(
      failure('Nothing was chosen'),
    );
  // The button is already pressed, so it must not be clicked; a click would turn it off and change
  // its text.
  await agent.does('choose', await agent.finds(tab, '收藏'));
  expect(await agent.reads(tab)).toContain('收藏');
});

// The check box has no size and its label lies outside the part that handles clicks, so the drawn
// switch beside it is the way to reach it. The page cancels the default action and sets the state
// itself a moment later.
test('a switch that the page draws itself is turned on and off, although its label stands elsewhere in the row', async () => {
  const tab =
    await agent.opens(`<style>input { position: absolute; width: 0; height: 0; opacity: 0; margin: 0 }
    div, u { display: inline-flex; position: relative; align-items: center; width: 40px; height: 20px }</style>
    <label for="fast">即時配送</label><div id="wrap"><input type="checkbox" role="switch" id="fast"><u></u></div>
    <script>wrap.onclick = (event) => {
      event.preventDefault();
      const isOn = fast.ariaChecked !== 'true';
      queueMicrotask(() => { fast.checked = isOn; fast.ariaChecked = isOn });
    }</script>`);
  // Both directions are tried, because the second run starts from the state that the page has set
  // itself.
  for (const checked of [true, false])
    await agent.does('choose', { ...(await agent.finds(tab, '即時配送')), checked });
});

// The inputs are clipped away, so the click has to go to their labels. The first label stands
// apart from its box behind a description; the second is mostly a link, and a click in its middle
// would follow the link instead of ticking the box.
test('the label of a hidden switch or check box is clicked, beside what it describes or around a link', async () => {
  const tab =
    await agent.opens(`<style>input { position: absolute; width: 1px; height: 1px; margin: -1px; clip-path: inset(50%); opacity: 0 }</style>
    <div><input type="checkbox" role="switch" id="mail" style="margin: 5px"><p style="margin: 0">每天早上一封</p><label for="mail">通知信</label></div>
    <label><input type="checkbox">我同意<a href="#terms">網站的服務條款與隱私權政策</a></label>`);
  for (const name of ['通知信', '我同意']) await agent.does('choose', await agent.finds(tab, name));
  expect(agent.state().tabs[0]!.url).not.toContain('#terms');
});
