/*
 * Browser tests for the cards of a single board: their packed layout, the Find Bar, previews,
 * grouping, dragging and the trash. openBoard creates a table with the rows that a test describes
 * and one view of it, opens BoardApp there and returns once a card is visible. Locators retry,
 * whereas helpers such as drawnCards and isInView read the DOM once, so they are polled or used
 * after waiting for frames. Where the mouse, the clock or a held request is involved, the order of
 * the steps is part of what is tested.
 */
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { clickAgain, pickUp } from '@velmora/test-kit/mouse';
import { passTime, passTimeUntil } from '@velmora/test-kit/pass-time';
import { setOnline } from '@velmora/test-kit/set-online';
import type { RemoteSite } from '@velmora/test-kit/site/remote-site';
import { tap } from '@velmora/test-kit/tap';
import { beforeEach, expect, test } from 'vitest';
import { commands, page, userEvent } from 'vitest/browser';
import type { NewTable } from '../../../practice-site/src/features/custom-data/custom-data-service';
import BoardApp from './board-app';

/**
 * Fixed in advance, because the address to open is given before the view has been created.
 */
const VIEW = '7ab1e000-0000-4000-8000-0000000000b5';
/**
 * Given as `memory`, so that a board starts with packed columns without a click in the menu.
 */
const PACKED = { 'board:autoHeight': 'on' };

beforeEach(() => page.viewport(1280, 800));

const line = (text: string) => ({ type: 'paragraph', content: [{ type: 'text', text }] });
const picture = (src: string) => ({ type: 'image', attrs: { src } });

/** Opens the 看板 app with the only view of a table that the test creates. */
async function openBoard(
  table: (address: string) => Omit<NewTable, 'name' | 'views'>,
  options: Partial<OpenAppOptions> = {},
) {
  const opened = await openApp({
    app: BoardApp,
    at: `/board/${VIEW}`,
    ...options,
    // Stands after the spread options and so replaces their prepare, which is called at the end
    // instead, when the table and its view exist.
    async prepare(site) {
      // The rows are built only here, because pictures in them need the address of the site.
      const { tableId } = await site.services.customData.makeTable({ name: '訂單', ...table(site.address) });
      await site.services.customData.makeView({
        id: VIEW,
        kind: 'board',
        tableId,
        name: '訂單看板',
        settings: { board_title_picks: ['title'] },
      });
      await options.prepare?.(site);
    },
  });
  // Tests can read the drawn cards right after this. A table without any row would fail here.
  await expect.element(page.getByTestId('board-card').first()).toBeVisible();
  return opened;
}

const card = (title: string) => page.getByRole('article').filter({ hasText: title });
/**
 * Finds only cards that are really drawn; those far from the window lack this attribute. The
 * result is a snapshot and does not retry.
 */
const drawnCards = () => [...document.querySelectorAll<HTMLElement>('[data-card]')];
const scrollBox = () => document.querySelector<HTMLElement>('[data-test=board-scroll-box]')!;
const nextFrame = () => new Promise(requestAnimationFrame);

/** Returns the pairs of cards that overlap. */
function coveredCards(): string[] {
  const boxes = drawnCards().map((each) => ({ words: each.innerText, box: each.getBoundingClientRect() }));
  // Each card is compared only with those after it, so a pair is reported once. The comparisons
  // are strict, so cards that merely touch do not count: a right edge at 300 and a left edge at
  // 300 give no overlap.
  return boxes.flatMap((one, at) =>
    boxes
      .slice(at + 1)
      .filter(
        ({ box }) =>
          box.left < one.box.right &&
          one.box.left < box.right &&
          box.top < one.box.bottom &&
          one.box.top < box.bottom,
      )
      .map((other) => `${one.words} / ${other.words}`),
  );
}

/** This polls, because the card of a picture that has just loaded is only measured before the next frame. */
const expectNoneCovered = () => expect.poll(coveredCards).toEqual([]);

/**
 * Shared by the simulated pointer events; `buttons: 1` says that the main button is held down.
 */
const MOUSE = { pointerType: 'mouse', buttons: 1 };

test('cards in packed columns never overlap when pictures load, the sidebar is resized or more cards arrive', async () => {
  let media!: Awaited<ReturnType<RemoteSite['hold']>>;
  await openBoard(
    (address) => ({
      rows: Array.from({ length: 130 }, (_, at) => ({
        title: `第 ${at + 1} 張`,
        content: {
          type: 'doc',
          content: [
            ...(at % 3 === 0 ? [picture(`${address}/media/lin.svg?${at}`)] : []),
            line('退潮之後的兩個小時，能看見的比一整年的水族館還多。'.repeat(at % 6)),
          ],
        },
      })),
    }),
    {
      memory: PACKED,
      // Held before the app opens, so the cards are first laid out without their pictures. The 130
      // rows contain 44 of them (at = 0, 3 … 129), each with its own query and thus its own
      // request, far below the limit.
      prepare: async ({ hold }) => (media = await hold({ path: '/media/*' }, { times: 10_000 })),
    },
  );
  const pictures = () => [...document.querySelectorAll<HTMLImageElement>('[data-card] img')];
  const heights = () => drawnCards().reduce((sum, { offsetHeight }) => sum + offsetHeight, 0);
  // Makes sure that there are pictures at all, or the checks after the release would prove
  // nothing.
  expect(pictures().length).toBeGreaterThan(0);
  const before = heights();
  await expectNoneCovered();
  await media.release();
  await expect.poll(() => pictures().some(({ naturalWidth }) => naturalWidth > 0)).toBe(true);
  // The sum of the heights has to grow, which shows that the pictures took up space; only then is
  // the check for overlaps meaningful.
  await expect.poll(heights).toBeGreaterThan(before);
  await expectNoneCovered();

  const cardWidth = () => drawnCards()[0]!.offsetWidth;
  const width = cardWidth();
  const edge = await page.getByRole('separator').findElement();
  edge.dispatchEvent(new MouseEvent('mousedown', { clientX: 0, bubbles: true, cancelable: true }));
  // Ten steps of 20 px, with a check after each, because a wrong layout at a width in between
  // would be gone at the end.
  for (let x = 20; x <= 200; x += 20) {
    window.dispatchEvent(new PointerEvent('pointermove', { ...MOUSE, clientX: x }));
    await nextFrame();
    await expectNoneCovered();
  }
  window.dispatchEvent(new PointerEvent('pointerup', MOUSE));
  // The edge moved by 200 px in all, but a single card loses only a part of that, so more than 40
  // px is enough.
  expect(cardWidth()).toBeLessThan(width - 40);

  await expect
    .poll(() => {
      // Scrolls again at each poll, because the box grows as more cards arrive. The row created
      // first comes last, so its card marks the end; the space after the 1 keeps 第 10 張 from
      // matching.
      scrollBox().scrollTop = scrollBox().scrollHeight;
      return drawnCards().some(({ innerText }) => innerText.startsWith('第 1 張'));
    })
    .toBe(true);
  await expectNoneCovered();
  // All 130 rows have been read, but cards far from the window are no longer drawn.
  expect(drawnCards().length).toBeLessThan(110);
  // A card far from the window exists only as text for the Find Bar.
  expect(document.querySelector('[data-far][hidden=until-found]')!.textContent).toContain('第 130 張');
});

/**
 * The texts differ in length so that the cards differ in height: the factor runs from 0 to 5, for
 * example 7 % 6 = 1 for the second row and 35 % 6 = 5 for the sixth.
 */
const LONG_CARDS = () => ({
  rows: Array.from({ length: 100 }, (_, at) => ({
    title: `第 ${at + 1} 張`,
    content: {
      type: 'doc',
      content: [line('退潮之後的兩個小時，能看見的比一整年的水族館還多。'.repeat((at * 7) % 6))],
    },
  })),
});

/**
 * The whole card has to be inside the scroll box. A card that is not drawn gets -1 for both edges,
 * which lies above the box and counts as not in view.
 */
const isInView = (title: string) => {
  const found = drawnCards().find(({ innerText }) => innerText.startsWith(title));
  const view = scrollBox().getBoundingClientRect();
  const { top, bottom } = found?.getBoundingClientRect() ?? { top: -1, bottom: -1 };
  return top >= view.top && bottom <= view.bottom;
};

/** Simulates what the browser does when the Find Bar has found text in a hidden part of the page. */
function findFarWords(title: string): void {
  const far = [...document.querySelectorAll<HTMLElement>('[data-far][hidden=until-found]')];
  // The title has to be in a hidden part at this moment; a card that is already drawn is not found
  // here, and the lines below would throw.
  const words = far
    .flatMap((box) => [...box.children])
    .find(({ textContent }) => textContent.startsWith(title));
  const box = words!.parentElement!;
  // The order is that of the browser: the event comes while the part is still hidden, then the
  // attribute goes, and scrolling comes last.
  box.dispatchEvent(new Event('beforematch', { bubbles: true }));
  box.removeAttribute('hidden');
  words!.scrollIntoView({ block: 'center' });
}

test('a distant card that the Find Bar finds is scrolled into view', async () => {
  await openBoard(LONG_CARDS, { memory: PACKED });
  await expect.element(card('第 100 張')).toBeVisible();
  // Goes down, further down and then back up, so a card is looked for in both directions from the
  // place the last one left.
  for (const title of ['第 33 張', '第 95 張', '第 40 張']) {
    findFarWords(title);
    await expect.poll(() => isInView(title)).toBe(true);
    // Drawing the cards around the found one can change the layout and push it away again, so it
    // is checked once more two frames later.
    await nextFrame();
    await nextFrame();
    expect(isInView(title), title).toBe(true);
  }
});

test('after the sidebar was widened while the page was scrolled far down, no card moves while the person scrolls up', async () => {
  await openBoard(LONG_CARDS, { memory: PACKED });
  // Starts in the middle, so that there are cards above the window when the width changes.
  scrollBox().scrollTop = scrollBox().scrollHeight / 2;
  await nextFrame();
  const edge = await page.getByRole('separator').findElement();
  edge.dispatchEvent(new MouseEvent('mousedown', { clientX: 0, bubbles: true, cancelable: true }));
  window.dispatchEvent(new PointerEvent('pointermove', { ...MOUSE, clientX: 200 }));
  window.dispatchEvent(new PointerEvent('pointerup', MOUSE));
  await nextFrame();
  await nextFrame();
  // Lets delayed work after the resize finish before any place is noted, with frames before and
  // after it for drawing.
  await passTime(1000);
  await nextFrame();
  await nextFrame();

  // Each place is joined into a string so that toBe can compare it by value. Offsets are relative
  // to the containing element, so scrolling alone does not change them.
  const placesOf = () =>
    new Map(drawnCards().map((each) => [each.dataset.card!, [each.offsetLeft, each.offsetTop].join()]));
  // Ends by itself, because the browser does not let scrollTop fall below 0.
  while (scrollBox().scrollTop > 0) {
    const before = placesOf();
    scrollBox().scrollTop -= 200;
    await nextFrame();
    await nextFrame();
    // Only cards drawn both before and after the step are compared; one that has just appeared is
    // compared with itself and passes.
    for (const [key, place] of placesOf()) expect(before.get(key) ?? place).toBe(place);
  }
});

test('a focused card stays on the page when it is scrolled away', async () => {
  await openBoard(() => ({ rows: 90 }));
  await expect.element(card('第 90 筆')).toBeVisible();
  // The element itself is kept, because a button that was drawn anew under the same name would
  // have lost the focus.
  const title = (await card('第 90 筆')
    .getByRole('button', { name: '第 90 筆' })
    .findElement()) as HTMLElement;
  title.focus();
  scrollBox().scrollTop = scrollBox().scrollHeight;
  await expect.element(card('第 1 筆').first()).toBeVisible();
  expect(document.activeElement).toBe(title);
  // The key has to reach the card although it is now far outside the window.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('dialog', { name: '第 90 筆' })).toBeVisible();
});

test('a preview shows text as text, has no links and contacts no other host; an invalid body affects only its own card', async () => {
  // Invalid in several ways: `constructor` is a name that every plain object inherits, so a
  // careless lookup by type would find something; the content has a length but is no array; and 7
  // and null are no nodes.
  const strange = { type: 'doc', content: [{ type: 'constructor', content: { length: 3 } }, 7, null] };
  await openBoard((address) => ({
    rows: [
      { title: '怪的', content: strange as never },
      { title: '長的', content: { type: 'doc', content: [line('字'.repeat(1_000_000))] } },
      {
        title: '好的',
        content: {
          type: 'doc',
          content: [
            line('<img src=x onerror=alert(1)>'),
            picture('https://elsewhere.example/a.png'),
            picture(`${address}/media/lin.svg`),
            { type: 'bookmark', attrs: { href: 'https://elsewhere.example/', title: '別處' } },
            {
              type: 'taskList',
              content: [{ type: 'taskItem', attrs: { checked: true }, content: [line('做好了')] }],
            },
          ],
        },
      },
    ],
  }));
  const body = card('好的').getByTestId('board-card-body');
  // The markup in the text appears literally, and the bookmark contributes its title but no
  // address.
  await expect.element(body).toHaveTextContent('<img src=x onerror=alert(1)>別處做好了');
  expect((await body.findElement()).querySelectorAll('a')).toHaveLength(0);
  // Of the two pictures only the one from the site itself is rendered.
  expect(
    [...(await body.findElement()).querySelectorAll('img')].map(({ src }) => new URL(src).pathname),
  ).toEqual(['/media/lin.svg']);
  await expect.element(card('怪的')).toBeVisible();
  // The text has 1,000,000 characters, of which the card may put fewer than 10,000 on the page.
  expect((await card('長的').findElement()).textContent.length).toBeLessThan(10_000);
});

test('a card that a search leaves out after a change stays beside the others until the person has gone on', async () => {
  await openBoard(() => ({ fields: {}, rows: [{ title: '甲單' }, { title: '乙單' }, { title: '丙' }] }));
  await page.getByRole('searchbox').click();
  await userEvent.keyboard('單');
  // Gives the search time to start after the last key.
  await passTime(1000);
  await expect.element(card('丙')).not.toBeInTheDocument();
  await card('甲單').click();
  await page.getByRole('textbox', { name: '標題' }).click();
  // The new title no longer contains 單, so the row stops matching the search while its dialog is
  // open.
  await userEvent.keyboard('{Control>}a{/Control}改名');
  await expect.element(page.getByTestId('row-save-hint')).toHaveTextContent('已儲存');
  await page.getByRole('dialog').getByRole('button', { name: '關閉' }).click();
  await expect.element(card('改名')).toBeVisible();
  // Moving the mouse off the card is the sign that the person has gone on; the card may leave only
  // after this and some time.
  await userEvent.hover(page.getByRole('searchbox'));
  await passTimeUntil(() => card('改名').elements().length === 0);
  await expect.element(card('乙單')).toBeVisible();
});

async function groupBy(name: string) {
  // Matched by its beginning, so the button is still found if its name has grown, as when a board
  // that is already grouped gets another field.
  await page.getByRole('button', { name: /^排序/ }).click();
  await page.getByRole('combobox', { name: '群組欄位' }).click();
  await page.getByRole('option', { name }).click();
  await userEvent.keyboard('{Escape}');
}

/**
 * Looks for the name in the title of the column only, because a card inside another column could
 * contain the same word.
 */
const column = (name: string) =>
  page
    .getByTestId('group-column')
    .filter({ has: page.getByTestId('group-column-title').filter({ hasText: name }) });

test('a card that is made in a column stands there as soon as it is saved', async () => {
  await openBoard(() => ({
    fields: { 狀態: { type: 'select', choices: { 未付: 'orange', 已付: 'green' } } },
    rows: [{ title: '甲', values: { 狀態: '已付' } }],
  }));
  await groupBy('狀態');
  // The test fills in nothing but the title, so the value 未付 has to come from the column whose
  // button was pressed.
  await column('未付').getByRole('button', { name: '新增' }).click();
  await page.getByRole('textbox', { name: '標題' }).click();
  await userEvent.keyboard('急件');
  await expect.element(page.getByTestId('row-save-hint')).toHaveTextContent('已儲存');
  await expect.element(column('未付')).toHaveTextContent('急件');
  // The column was empty before, so a count of one shows that the card was added once.
  await expect.element(column('未付')).toHaveTextContent('1 張');
});

test('a card can be dragged to another column, but not within its own, and stays in its column if the site refuses the move', async () => {
  const { site } = await openBoard(() => ({
    fields: {
      狀態: { type: 'select', choices: { 未付: 'orange', 已付: 'green' } },
      經手: { type: 'user', is_multiple: true },
    },
    rows: [
      { title: '甲', values: { 狀態: '未付', 經手: ['lin', 'wu'] } },
      { title: '乙', values: { 狀態: '已付' } },
    ],
  }));
  await groupBy('狀態');

  // The columns must have taken the place of the plain list before the mouse goes there.
  await expect.element(column('未付')).toHaveTextContent('甲');
  const held = await pickUp(card('甲'));
  await held.moveTo(column('未付'), 0.9);
  // Over its own column the card cannot be dropped, and the column says so in its title.
  await expect.element(column('未付')).toHaveAttribute('title', '不能放在這一欄');
  await held.moveTo(column('已付'));
  await expect.element(column('已付')).toHaveAttribute('data-over', 'true');
  await held.release();
  // The counts must follow the move: 已付 goes from 1 to 2 and 未付 from 1 to 0.
  await expect.element(column('已付')).toHaveTextContent('2 張');
  await expect.element(column('已付')).toHaveTextContent('甲');
  await expect.element(column('未付')).toHaveTextContent('0 張');

  // Without this wait, the refusal could affect the first move, whose save is still running.
  await expect.poll(() => site.askedFor(rowEndpoints.saveValues)).toHaveLength(1);
  // Refuses a single save, which has to be the one of the second move.
  await site.disturb({ path: rowEndpoints.saveValues.path, answer: { status: 403 }, times: 1 });
  const again = await pickUp(card('甲'));
  await again.moveTo(column('未付'));
  await again.release();
  await expect.element(page.getByText(/沒有移動這張卡片|權限/)).toBeVisible();
  // The card is back where it was before the refused move, so the count is 2 again and not 1.
  await expect.element(column('已付')).toHaveTextContent('2 張');

  // If the groups of the new field cannot be read, the columns of the old one must not stay.
  const readsWorkAgain = await site.disturb({
    path: rowsListEndpoints.groups.path,
    answer: { status: 500 },
  });
  await groupBy('經手');
  await expect.element(page.getByTestId('board-read-failed')).toBeVisible();
  await expect.element(page.getByTestId('group-column')).not.toBeInTheDocument();
  await readsWorkAgain();
  // When the connection is back, the groups are read again. The button for this may be gone already, because the event
  // about the first move also causes a read.
  setOnline(false);
  setOnline(true);

  // Moving the card would replace two people with one.
  await expect.element(page.getByTestId('group-column').first()).toBeVisible();
  await expect.element(card('甲')).toHaveAttribute('draggable', 'false');
});

test('of hundreds of columns, the first are rendered, and more when the board is scrolled to them', async () => {
  // With 250 choices there are at least 250 columns, more than the two batches that the test looks
  // at.
  const choices = Object.fromEntries(Array.from({ length: 250 }, (_, at) => [`品項 ${at}`, 'green']));
  await openBoard(() => ({ fields: { 品項: { type: 'select', choices } }, rows: [{ title: '甲' }] }));
  await page.getByRole('button', { name: /^排序/ }).click();
  await page.getByRole('combobox', { name: '群組欄位' }).click();
  await page.getByRole('option', { name: '品項' }).click();
  const columns = page.getByTestId('group-column');
  await expect.poll(() => columns.elements().length).toBe(100);
  const row = await page.getByTestId('group-columns').findElement();
  // A value beyond the end is cut to the last possible position, so this scrolls fully to the
  // right.
  row.scrollLeft = row.scrollWidth;
  // Reaching the end adds one batch of 100, not all the remaining columns at once.
  await expect.poll(() => columns.elements().length).toBe(200);
});

test('a card in the 垃圾桶 does not open, and is deleted for good only after a question', async () => {
  // The second row is created as already in the trash, so it appears only after the filter has
  // been changed.
  const { site } = await openBoard(() => ({
    rows: [{ title: '留著' }, { title: '丟掉的', trashedAt: '2026-01-02T00:00:00Z' }],
  }));
  await page.getByRole('button', { name: /^篩選/ }).click();
  await page.getByRole('combobox', { name: '資料狀態' }).click();
  await page.getByRole('option', { name: '垃圾桶' }).click();
  await userEvent.keyboard('{Escape}');
  await card('丟掉的').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  const ask = () => card('丟掉的').getByRole('button', { name: '永久刪除' }).click();
  const question = page.getByRole('alertdialog', { name: '永久刪除「丟掉的」？' });
  await ask();
  await question.getByRole('button', { name: '取消' }).click();
  await expect.element(question).not.toBeInTheDocument();
  // Cancelling must not have sent anything; the same request is counted again after the
  // confirmation and must then have been made once.
  expect(await site.askedFor(rowEndpoints.forceDelete)).toHaveLength(0);
  await ask();
  await question.getByRole('button', { name: '永久刪除' }).click();
  await expect.element(page.getByTestId('board-empty')).toHaveTextContent('垃圾桶是空的。');
  await expect.poll(() => site.askedFor(rowEndpoints.forceDelete)).toHaveLength(1);
});

test.each([100, 450])(
  'the second click of a double click on 丟到垃圾桶, after %d ms, does not reach the card that has taken the place',
  async (pause) => {
    await openBoard(() => ({ rows: ['甲', '乙', '丙'].map((title) => ({ title })) }));
    const toTrash = (title: string) => card(title).getByRole('button', { name: '丟到垃圾桶' });
    // The first character is enough to tell the three cards apart, and the order on the page need
    // not be known in advance.
    const titles = () => drawnCards().map((each) => each.innerText.trim()[0]);
    const [first, second, third] = titles() as [string, string, string];
    const place = drawnCards()[0]!.getBoundingClientRect().left;
    await toTrash(first).click();
    // The second click has a meaning only when the next card has moved under the mouse, so this
    // waits until it stands exactly at the old place.
    await expect.poll(() => card(second).element().getBoundingClientRect().left).toBe(place);
    await clickAgain(pause);
    // A deliberate click on another card has to work right after the ignored one.
    await toTrash(third).click();
    // The first card went with the first click and the third with the deliberate one. If the
    // second click had counted, this card would be missing too.
    await expect.poll(titles).toEqual([second]);
  },
);

test('an action that appears under the mouse can be pressed at once', async () => {
  await openBoard(() => ({ rows: [{ title: '茶葉兩箱' }] }));
  // Takes the mouse off the card first, so that the action is not showing yet when the mouse comes
  // back.
  await userEvent.hover(page.getByRole('searchbox'));
  const trash = await card('茶葉兩箱').getByRole('button', { name: '丟到垃圾桶' }).findElement();
  const { left, top, width, height } = trash.getBoundingClientRect();
  const [x, y] = [left + width / 2, top + height / 2];
  // The position is given as a share of the window: the middle of a button at 320 px in a window
  // 1280 px wide becomes 0.25. The press follows without any wait.
  await commands.moveMouse(x / innerWidth, y / innerHeight, 1);
  await commands.setMouseButton('down');
  await commands.setMouseButton('up');
  await expect.element(page.getByRole('article')).not.toBeInTheDocument();
});

test('a tap at the position of a hidden action opens the card', async () => {
  const { site } = await openBoard(() => ({ rows: [{ title: '茶葉兩箱' }] }));
  await userEvent.hover(page.getByRole('searchbox'));
  const trash = await card('茶葉兩箱').getByRole('button', { name: '丟到垃圾桶' }).findElement();
  await tap(trash);
  await expect.element(page.getByRole('dialog', { name: '茶葉兩箱' })).toBeVisible();
  // The open dialog alone would not rule out that the tap had also pressed the hidden button, so
  // the requests are checked too.
  expect(await site.askedFor(rowEndpoints.trash)).toEqual([]);
});

test('a long text as a title stays within its card, and does not cover the actions', async () => {
  // Ten characters repeated 2000 times make a title of 20,000.
  await openBoard(() => ({ rows: [{ title: '退潮之後的兩個小時。'.repeat(2000) }] }));
  const { scrollHeight, clientHeight } = drawnCards()[0]!;
  // Equal heights mean that nothing inside the card extends beyond its lower edge.
  expect(scrollHeight).toBe(clientHeight);
  // The click is itself a check: if the title lay over the button, the card would not be archived.
  await card('退潮').getByRole('button', { name: '封存' }).click();
  await expect.element(page.getByRole('article')).not.toBeInTheDocument();
});
