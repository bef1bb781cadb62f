/*
 * Checks in a running Chromium that a reference acts on what the agent has read, and not on
 * whatever its element shows later. The test pages keep their DOM nodes and write new text into
 * them, so an element outlives the entry it stood for. A test reads references, lets the page
 * change through a click or a second session, and then expects either stale_ref or a click that
 * works. One browser serves the whole file, while every test gets a new agent and its tabs are
 * closed afterwards.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { chromiumPath } from '../../../../scripts/chromium-path.mjs';
import { type BrowserUnderTest, startBrowserUnderTest, type TestAgent } from '../testing/browser-under-test';

let browser: BrowserUnderTest;
let agent: TestAgent;
// Vitest takes a function returned by a hook for a cleanup, so void keeps the assigned value from
// being returned.
beforeAll(async () => void (browser = await startBrowserUnderTest({ chromium: chromiumPath()! })));
beforeEach(() => void (agent = browser.newAgent()));
afterEach(() => browser.closeEveryTab());
afterAll(() => browser.remove());

/** The references of the buttons whose name holds the query. */
const refsOf = async (tab: string, query: string) =>
  (await agent.does('find', { tab, query })).lines.flatMap(
    (line) => /^button.*\[(e\d+)\]$/.exec(line)?.[1] ?? [],
  );

test('a tick never approves another person if the page reuses the elements of the one before', async () => {
  // A tick takes the name out of the array and draws again into the same rows. After the tick for
  // 王小明 the first row shows 林怡君 and the second 陳大文, so the old reference of 林怡君 would approve 陳大文.
  const tab = await agent.opens(`<h3>待審核</h3><div id="list"></div><h3>已通過</h3><p id="done"></p><script>
    const names = ['王小明', '林怡君', '陳大文', '張美玲'];
    list.innerHTML = names.map(() => '<p><label><input type="checkbox"> <span></span></label></p>').join('');
    const draw = () => [...list.children].forEach((row, at) => {
      if (!names[at]) return row.remove();
      row.querySelector('span').textContent = names[at];
      row.querySelector('input').checked = false;
    });
    list.onchange = ({ target }) => {
      done.append(names.splice([...list.children].indexOf(target.closest('p')), 1) + ' ');
      draw();
    };
    draw();
  </script>`);
  const { text } = await agent.does('snapshot', { tab });
  // Looks in the snapshot taken before any click, so it keeps giving the old references.
  const refOf = (name: string) => new RegExp(`checkbox "${name}".*\\[(e\\d+)\\]`).exec(text)![1]!;
  await agent.does('click', { tab, ref: refOf('王小明') });
  expect(await agent.ask('click', { tab, ref: refOf('林怡君') })).toMatchObject({ reason: 'stale_ref' });
  // A new search gives the reference that belongs to 林怡君 now, and the click goes through.
  await agent.does('click', await agent.finds(tab, '林怡君'));
  // The text after the second heading lists who was approved, in order. The refused click must
  // have left no name there.
  expect((await agent.reads(tab)).split('已通過')[1]!.trim()).toBe('王小明 林怡君');
});

/**
 * Makes 25 cells, the name and 24 equal ones, so that just the first cell tells the rows apart.
 */
const wide = (name: string) => [name, ...Array<string>(24).fill('有')];
// Each case gives the rows that the agent reads and the rows that the page shows afterwards. In
// some of them a single cell differs, such as the amount, the date or the order number.
test.each([
  ['is sorted', [['王小明'], ['林怡君'], ['陳大文']], [['陳大文'], ['林怡君'], ['王小明']]],
  ['is filtered', [['王小明'], ['林怡君'], ['陳大文']], [['林怡君'], ['陳大文']]],
  ['has shrunk to one row', [['王小明'], ['林怡君']], [['林怡君']]],
  ['has one row, which another one replaces', [['王小明']], [['林怡君']]],
  [
    'has two orders of one person',
    [
      ['12', '王小明'],
      ['13', '王小明'],
    ],
    [['13', '王小明']],
  ],
  [
    'shows the next expense of the same person',
    [
      ['王小明', '3/5', '120'],
      ['林怡君', '3/5', '120'],
    ],
    [
      ['王小明', '3/5', '120'],
      ['林怡君', '3/6', '980'],
    ],
  ],
  [
    'has one row, which another expense of the same person replaces',
    [['林怡君', '1,200']],
    [['林怡君', '8,800']],
  ],
  ['has 25 columns', ['王小明', '林怡君', '陳大文'].map(wide), ['林怡君', '陳大文'].map(wide)],
])('only the row that was read is approved if the list %s', async (_, before, after) => {
  // Rows are filled with cells once, when they are new. Later draws change just the data of the
  // text nodes, so a button stays the same element while its row comes to show someone else. The
  // non-breaking space gives each cell the text node that this needs.
  const tab = await agent.opens(`<table><tbody id="list"></table><p id="log"></p><script>
    const draw = (rows) => {
      while (list.rows.length > rows.length) list.lastChild.remove();
      rows.forEach((cells, at) => {
        const row = list.rows[at] ?? list.insertRow();
        row.innerHTML ||= cells.map(() => '<td>&nbsp;</td>').join('') + '<td><button>核准</button></td>';
        cells.forEach((text, cell) => (row.cells[cell].firstChild.data = text));
      });
    };
    list.onclick = ({ target }) => log.append(target.closest('tr').innerText.replace(/\\s+/g, ' ') + '; ');
    draw(${JSON.stringify(before)});
  </script>`);
  const refs = await refsOf(tab, '核准');
  // A second session on the same tab changes the page, so the change does not come from an action
  // of the agent.
  const person = await browser.sessionOn(agent.state().tabs[0]!.url);
  await person('Runtime.evaluate', { expression: `draw(${JSON.stringify(after)})` });

  // Compares by position, because the elements stay where they are. In the sorted list the middle
  // row alone stays: false, true, false. A row that is gone compares with the text undefined and
  // does not stay.
  const stays = before.map((row, at) => String(row) === String(after[at]));
  // The answers come back in the order of the references, whichever click ends first, so they line
  // up with the expected ones.
  const clickAll = () => Promise.all(refs.map((ref) => agent.ask('click', { tab, ref })));
  const expected = stays.map((isSame) => (isSame ? { outcome: 'done' } : { reason: 'stale_ref' }));
  expect(await clickAll()).toMatchObject(expected);
  // The agent still remembers whose buttons these were, and a search for them does not tell whose they are now.
  const readAgain = await refsOf(tab, '核准');
  // The search in between must not make an old reference valid for the new row.
  expect(await clickAll()).toMatchObject(expected);
  // The references of the second search must work for every row that is shown now.
  for (const ref of readAgain) await agent.does('click', { tab, ref });
  // A row that stayed was clicked in both rounds and is logged twice, then come the rows of the
  // second search. The sorted list gives 林怡君, 林怡君, 陳大文, 林怡君, 王小明.
  const approved = [...[...before, ...before].filter((_row, at) => stays[at % before.length]), ...after];
  expect(await agent.reads(tab)).toContain(
    approved
      .map((row) => `${row.join(' ')} 核准; `)
      .join('')
      .trim(),
  );
});

// The name is far from most of the boxes in its row: 25 cells with a box follow it.
test('a check box in a table of permissions never ticks another person once the table is sorted', async () => {
  const tab = await agent.opens(
    `<table id="list">${['王小明', '林怡君', '陳大文']
      .map((name) => `<tr><td>${name}${'<td><input type="checkbox">'.repeat(25)}`)
      .join('')}</table>`,
  );
  const refs = [...(await agent.does('snapshot', { tab })).text.matchAll(/\[(e\d+)\]/g)].map(
    ([, ref]) => ref!,
  );
  // This reference works before the change, so the later refusal comes from the new name and not
  // from its position in the table.
  await agent.does('click', { tab, ref: refs[23]! });
  const person = await browser.sessionOn(agent.state().tabs[0]!.url);
  // Swaps the names of the first and third row and leaves all boxes in place, as a page does that
  // reuses its rows when it sorts.
  await person('Runtime.evaluate', {
    expression: `[list.rows[0], list.rows[2]].forEach((row, at) => (row.cells[0].textContent = ['陳大文', '王小明'][at]))`,
  });
  // With 25 boxes in a row, 23 lies in the first row and 73 in the third, since 2 * 25 + 23 = 73.
  // Both rows now belong to someone else.
  for (const ref of [refs[23]!, refs[73]!])
    expect(await agent.ask('click', { tab, ref })).toMatchObject({ reason: 'stale_ref' });
  // Number 30 is the sixth box of the second row, whose name has not changed, so it can still be
  // clicked.
  await agent.does('click', { tab, ref: refs[30]! });
});

/**
 * The place is filled in once and not drawn again. After a deletion the first row still says 1
 * although it shows the next entry, so the place cannot tell that the entry is another one. The
 * space in the name cell is the text node that later draws write to.
 */
const ROW = '<tr><td>序號：<b>{place}</b><td class="name"> <td>待付款<td><button>刪除</button>';
const CARD =
  '<div><h3>王小明</h3><p>第 {place} 筆</p><p class="name"> </p><div><button>刪除</button></div></div>';
const COMPANIES = ['甲公司', '乙公司', '丙公司', '丁公司'];
// Each case puts the name somewhere else: in a cell, a paragraph, the label of the button itself,
// or a sibling as with the definition. Numbers and dates are among the names, because there they
// are what identifies the entry.
test.each([
  ['row', ROW, COMPANIES],
  ['row known by its number', ROW, ['270102001', '270102002', '270102003', '270102004']],
  ['card', CARD, COMPANIES],
  ['card known by its date', CARD, ['1/5', '1/6', '1/7', '1/8']],
  [
    'card whose only words are on its button',
    '<div><button class="name" aria-label="刪除">×</button></div>',
    COMPANIES,
  ],
  [
    'card whose buttons begin with the same word',
    '<div><b class="name"> </b><i role="button">Order 編輯</i><button>Order 刪除</button></div>',
    COMPANIES,
  ],
  [
    'row whose neighbours have the same words',
    ROW,
    ['Blue shirt M', 'Blue shirt L', 'Red shirt M', 'Red shirt L'],
  ],
  ['definition', '<dt class="name"> </dt><dd><button>刪除</button></dd>', COMPANIES],
  ['tag', '<span><span class="name"> </span><button>刪除</button></span>', COMPANIES],
])(
  'a button does not delete another entry when the page reuses the elements of the deleted one: %s',
  async (_, entry, names) => {
    // An entry can consist of several nodes. A definition has two, so four entries make 8 nodes,
    // and after one deletion the loop removes from the end until 6 are left. The names then move
    // up into the nodes that remain.
    const tab = await agent.opens(`<table id="table"></table><div id="cards"></div><p id="log"></p><script>
      const names = ${JSON.stringify(names)};
      const entries = names.map((_, at) => '${entry}'.replace('{place}', at + 1)).join('');
      const list = entries.startsWith('<tr') ? table.createTBody() : cards;
      list.innerHTML = entries;
      const nodesOfEntry = list.childNodes.length / names.length;
      const draw = () => {
        while (list.childNodes.length > names.length * nodesOfEntry) list.lastChild.remove();
        list.querySelectorAll('.name').forEach((element, at) => {
          if (element.ariaLabel) element.ariaLabel = '刪除 ' + names[at];
          else element.firstChild.data = names[at];
        });
      };
      draw();
      list.onclick = ({ target }) => {
        const at = [...list.querySelectorAll('button')].indexOf(target);
        log.append('刪除' + names.splice(at, 1) + ' ');
        draw();
      };
    </script>`);
    const [first, second] = await refsOf(tab, '刪除');
    // Deletes the first entry. The first button now belongs to the second entry, and the second
    // button to the third.
    await agent.does('click', { tab, ref: first! });
    for (const ref of [first!, second!])
      expect(await agent.ask('click', { tab, ref })).toMatchObject({ reason: 'stale_ref' });
    // After another search the first button stands for the second entry, and the log must show
    // exactly that one as deleted next.
    await agent.does('click', { tab, ref: (await refsOf(tab, '刪除'))[0]! });
    expect(await agent.reads(tab)).toContain(`刪除${names[0]} 刪除${names[1]}`);
  },
);

// The names are written over the first elements in order. The contacts all get a name, while the
// two options replace just the first two of four.
test.each([
  ['contacts that a new message has moved', 'button', ['丙公司', '甲公司', '乙公司', '丁公司']],
  ['options that a late search has replaced', 'option', ['戊公司', '己公司']],
])(
  'an element is not clicked once it shows something else than what was read: %s',
  async (_, role, names) => {
    const tab = await agent.opens(
      `<div role="${role === 'option' ? 'listbox' : 'group'}">${COMPANIES.map(
        (name) => `<div role="${role}" onclick="chosen.append(this.textContent)">${name}</div>`,
      ).join('')}</div><p id="chosen"></p>`,
    );
    // This is the first element. Afterwards it shows 丙公司 or 戊公司, and a click on it would choose
    // that one.
    const first = await agent.finds(tab, '甲公司');
    const person = await browser.sessionOn(agent.state().tabs[0]!.url);
    await person('Runtime.evaluate', {
      expression: `${JSON.stringify(names)}.forEach((name, at) =>
      (document.querySelectorAll('[role=${role}]')[at].firstChild.data = name))`,
    });
    expect(await agent.ask('click', first)).toMatchObject({ reason: 'stale_ref' });
    // The same element can be clicked once it has been found under its new name.
    await agent.does('click', await agent.finds(tab, names[0]!));
  },
);

// The click itself changes the text beside the button, from 1 to 2 and then to 3. One reference
// must last for both clicks, as no other row could be confused with this one.
test('a button in a row can be clicked again if only a number or the time has changed there, and next to a frame', async () => {
  const tab = await agent.opens(`<ul><li><iframe srcdoc="信件"></iframe> <b>剩 1 秒</b>
    <button onclick="this.previousElementSibling.textContent = '剩 ' + ++count + ' 秒'">加一秒</button></li></ul>
    <script>let count = 1</script>`);
  const more = await agent.finds(tab, '加一秒');
  for (let click = 0; click < 2; click++) await agent.does('click', more);
  expect(await agent.reads(tab)).toContain('剩 3 秒');
});

// Here a second row has the same button, and a changed number is enough for a refusal, unlike in
// the test above.
test('a button of a list is refused once its row has changed, and can be clicked after one more read', async () => {
  const tab = await agent.opens(
    `${['牛奶', '麵包']
      .map((name) => `<div><b>${name}</b> <i>1</i> <button>多一個</button></div>`)
      .join('')}<script>onclick = ({ target }) => target.previousElementSibling.textContent++</script>`,
  );
  const [milk, bread] = await refsOf(tab, '多一個');
  await agent.does('click', { tab, ref: milk! });
  expect(await agent.ask('click', { tab, ref: milk! })).toMatchObject({ reason: 'stale_ref' });
  // The change in the row of 牛奶 does not affect the reference for 麵包.
  await agent.does('click', { tab, ref: bread! });
  await agent.does('click', { tab, ref: (await refsOf(tab, '多一個'))[0]! });
  // Two of the three clicks on 牛奶 went through, which makes 1 + 2 = 3, and one on 麵包 makes 2.
  expect(await agent.reads(tab)).toMatch(/牛奶 3 .*\s+麵包 2 /);
});

test('a form in a dialog is filled and corrected after one read, but its button only answers what was read', async () => {
  // The page changes while it is filled in: typing removes the hint after a field, and choosing
  // 花蓮縣 puts 吉安鄉 into the other list. On the second input for 電話 the hint is already gone, hence
  // the optional call.
  const tab = await agent.opens(`<div role="dialog"><h2>新增客戶</h2>
    ${['姓名', '電話'].map((name) => `<li><label>${name} <input oninput="this.parentElement.nextSibling?.remove()"></label><b>必填</b></li>`).join('')}
    <label>縣市 <select onchange="area.innerHTML = '<option>吉安鄉'"><option>請選擇<option>花蓮縣</select></label>
    <label>鄉鎮 <select id="area"><option>請選擇</select></label>
    <label><input type="checkbox"> 會員</label> <button>儲存</button></div>`);
  const { text } = await agent.does('snapshot', { tab });
  const refOf = (name: string) => new RegExp(`"${name}".*\\[(e\\d+)\\]`).exec(text)![1]!;
  // The second 電話 is the correction. It uses the same reference as the first.
  for (const name of ['姓名', '電話', '電話'])
    await agent.does('type', { tab, ref: refOf(name), text: '0912' });
  await agent.does('choose', { tab, ref: refOf('縣市'), value: '花蓮縣' });
  await agent.does('choose', { tab, ref: refOf('鄉鎮'), value: '吉安鄉' });
  await agent.does('choose', { tab, ref: refOf('會員') });
  // The fields kept their references through all these changes, but the button would send a form
  // that differs from the one that was read.
  expect(await agent.ask('click', { tab, ref: refOf('儲存') })).toMatchObject({ reason: 'stale_ref' });
  await agent.does('click', await agent.finds(tab, '儲存'));
});

test('a button can be clicked after the same button of the other entry has changed its name', async () => {
  const tab = await agent.opens(
    `<style>div { margin: 9px }</style>${['王小明', '林怡君']
      .map((name) => `<div>${name} <button onclick="this.textContent = '已追蹤'">追蹤</button></div>`)
      .join('')}`,
  );
  // The references are read once, before the first click. The second must survive that the first
  // button is now called 已追蹤.
  for (const ref of await refsOf(tab, '追蹤')) await agent.does('click', { tab, ref });
  expect(await agent.reads(tab)).toMatch(/王小明 已追蹤\s+林怡君 已追蹤/);
});
