/*
 * Drives the asset picker in a browser page and checks what its promise resolves to. `openPicker`
 * mounts a screen that shows nothing but the picker's window, and hands its functions to the test.
 * A test calls `ask` without awaiting it, since the promise stays open until the window is
 * answered, then works in the dialog through the shared locators and awaits the answer. `site`
 * stands for the server's side: its tables, the requests it received and the failures it should
 * produce.
 */
import type { AssetPickAnswer, AssetPickRequest } from '@velmora/core/asset-picker/asset-pick-request';
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { passTimeUntil } from '@velmora/test-kit/pass-time';
import { useEffect } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AssetFileCard } from './asset-file-card';
import { type AssetPickerBox, useAssetPickerBox } from './use-asset-picker-box';

/**
 * The two limits differ so that a test can tell them apart: three existing assets can be picked
 * (`most`), but of three new files two are taken (`room`).
 */
const FILES: AssetPickRequest = { words: 'file', kinds: ['image', 'file'], most: 3, room: 2 };
const ONE_PICTURE: AssetPickRequest = { words: 'picture', kinds: ['image'], most: 1, room: 1 };

/**
 * The default applies when the argument is left out, so `openPicker({})` starts without the seeded
 * assets.
 */
async function openPicker(options: Partial<OpenAppOptions> = { seed: ['assets'] }) {
  let picker: AssetPickerBox | undefined;
  function Screen() {
    const box = useAssetPickerBox();
    // Without a dependency list this runs after each render. `void` keeps the assigned object from
    // being returned, which React would take for a cleanup function.
    useEffect(() => void (picker = box));
    return box.box;
  }
  const app = await openApp({ ...options, app: Screen });
  await expect.poll(() => picker).toBeDefined();
  // This is the object of one render, so tests use its functions and not its `box`, which would be
  // out of date.
  return { ...app, picker: picker! };
}

const dialog = page.getByRole('dialog');
const button = (name: string | RegExp) => dialog.getByRole('button', { name });
const cards = () => dialog.element().querySelectorAll('[aria-pressed]');
/**
 * A null answer stays null, so a dropped question can't be mistaken for an empty choice.
 */
const namesOf = (answer: AssetPickAnswer) =>
  answer && (answer.kind === 'assets' ? answer.assets : answer.files).map(({ name }) => name);

test('numbers the picked assets and returns them in the order picked, and Escape drops them without a question', async () => {
  const { picker, site, asked } = await openPicker();
  const dropped = picker.ask(FILES, '');
  await button('沙丘').click();
  await userEvent.keyboard('{Escape}');
  expect([await dropped, asked]).toEqual([null, []]);

  const answer = picker.ask(FILES, '');
  await expect.element(button('加入（0）')).toBeDisabled();
  // The clicks are awaited one by one because their order decides the numbers: 茶園 becomes 2, and
  // the third pick reaches `most`, which disables the rest.
  for (const name of ['沙丘', '茶園', '木作報價單']) await button(name).click();
  await expect.element(button('清晨的山')).toBeDisabled();
  await expect.element(button('茶園')).toHaveTextContent('2暫存');

  // Dropping number 2 moves the quotation from 3 to 2. The pattern is anchored at the end, so the
  // 2 must be the last thing on the card, after its size.
  await button('茶園').click();
  await expect.element(button('木作報價單')).toHaveTextContent(/^PDF木作報價單\.pdf\d+ B2$/);
  await expectAccessible(dialog);
  await button('加入（2）').click();
  expect(namesOf(await answer)).toEqual(['沙丘.png', '木作報價單.pdf']);
  await expect.element(dialog).not.toBeInTheDocument();
  expect((await site.asked()).find(({ path }) => path === assetEndpoints.list.path)?.query).toEqual({
    page: '1',
    per_page: '30',
    kinds: ['image', 'file'],
    with_files: '1',
  });
});

test('a picked asset that is 暫存 is kept for good, also if the connection is lost just then', async () => {
  const { picker, site } = await openPicker();
  const isKept = async (id: string) => (await site.tables.assets.get(id))!.isPermanent;
  const answer = picker.ask(ONE_PICTURE, '');
  await expect.element(button('茶園')).toHaveTextContent('暫存');
  const { method, path } = assetEndpoints.keep;
  // Set up before the click, because the click itself leads to the request. One request is cut, so
  // a later attempt can succeed.
  await site.disturb({ method, path, cut: true, times: 1 });
  await button('茶園').click();
  expect(namesOf(await answer)).toEqual(['茶園.png']);
  // The answer doesn't wait for the asset to be kept, so the table is checked until the change
  // arrives.
  await passTimeUntil(() => isKept('asset-tea'));
});

test('if only one asset is wanted the first press picks it, and the next question starts afresh', async () => {
  const { picker } = await openPicker();
  const first = picker.ask(FILES, '');
  await button('沙丘').click();
  const second = picker.ask(ONE_PICTURE, '');
  // `first` settles with null because the second question replaces it, and the picker is still
  // open for that second one.
  expect([await first, picker.isOpen()]).toEqual([null, true]);

  await expect.element(dialog).toHaveAccessibleName('選擇圖片');
  // 沙丘 was pressed in the first question. The window is keyed by the question's id, so no pick is
  // carried over.
  await expect.element(button('沙丘')).toHaveAttribute('aria-pressed', 'false');
  await expect.poll(() => cards().length).toBe(5);
  expect((await dialog.findElement()).querySelector('footer')).toBeNull();
  await button('夜色').click();
  expect([namesOf(await second), picker.isOpen()]).toEqual([['夜色.png'], false]);
});

test('if there are no assets yet new files can be chosen, and those for which there is no room are named', async () => {
  const { picker } = await openPicker({});
  const answer = picker.ask(FILES, '.txt');
  await expect.element(dialog.getByText('點擊「上傳新檔案」開始')).toBeVisible();
  // The file input is hidden and has no role to search for, so it is found by the `accept` value
  // passed to `ask`.
  const chooser = (await dialog.findElement()).querySelector('input[accept=".txt"]')!;
  await userEvent.upload(
    chooser,
    ['a', 'b', 'c'].map((name) => new File(['x'], `${name}.txt`)),
  );
  // With room for 2, a.txt and b.txt are returned and c.txt is left over. Choosing files answers
  // the question without a press on the add button.
  expect(namesOf(await answer)).toEqual(['a.txt', 'b.txt']);
  await expect.element(page.getByText('「c.txt」沒有加入：只能再加入 2 個。')).toBeVisible();
});

test('nothing can be picked when there is no room for another asset, and Escape returns null', async () => {
  const { picker } = await openPicker();
  // `held` supplies the 20 / 20 in the note, while `most` and `room` of 0 block picking and
  // uploading.
  const answer = picker.ask({ ...ONE_PICTURE, most: 0, room: 0, held: { count: 20, most: 20 } }, '');
  await expect.element(dialog.getByText('已選擇 20 / 20 張圖片（已達上限）')).toBeVisible();
  await expect.element(button('上傳新圖片')).toBeDisabled();
  await expect.element(button('沙丘')).toBeDisabled();
  await userEvent.keyboard('{Escape}');
  expect(await answer).toBeNull();
});

test('on a tall window the last of 300 assets can be reached, also after a failed read', async () => {
  await page.viewport(1080, 1920);
  // Registered right after the change, so the window size is also restored if the test fails.
  onTestFinished(() => page.viewport(1280, 800));
  const { picker, site, expectError } = await openPicker({});
  // The assets are made in parallel, so their times are set by number: 第1份 is the newest and 第300份
  // is 299 seconds older.
  await Promise.all(
    Array.from({ length: 300 }, (_, at) =>
      site.services.assets.make({
        ownerId: 'lin',
        name: `第${at + 1}份.txt`,
        content: 'x',
        createdAt: new Date(1e12 - at * 1000).toISOString(),
      }),
    ),
  );
  const answer = picker.ask({ ...FILES, most: 1 }, '');
  // Goes to the last loaded card if `at` is beyond it. With no cards the index is -1, and nothing
  // is scrolled.
  const scrollTo = (at: number) => cards()[Math.min(at, cards().length - 1)]?.scrollIntoView();

  // The end of the second batch of assets is still in view, so no scroll asks for the third.
  await expect.element(button('第90份')).toBeInTheDocument();
  await site.disturb({ path: assetEndpoints.list.path, answer: { status: 500 }, times: 1 });
  await expect
    .poll(() => {
      scrollTo(300);
      return button('再試一次').query();
    })
    .not.toBeNull();
  await button('再試一次').click();
  await expect
    .poll(async () => {
      scrollTo(0);
      // Two frames let the browser render the top position first. Otherwise both scrolls could
      // fall into one frame and pass for no movement at all.
      await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
      scrollTo(300);
      return cards().length;
    })
    .toBe(300);
  await expectError('Failed to load more assets:');
  await button('第300份').click();
  expect(namesOf(await answer)).toEqual(['第300份.txt']);
});

test('a program does not look like a PDF if a hidden character in its name reverses the text', async () => {
  // U+202E makes the text after it run from right to left, so `fdp.exe` would be displayed as
  // `exe.pdf`. The card must spell the character out and take its label from the real ending.
  const { container } = await render(<AssetFileCard asset={{ name: '報價單\u202Efdp.exe', size: null }} />);
  expect(container.textContent).toBe('EXE報價單[U+202E]fdp.exe');
});
