/*
 * Checks the picture field in a browser: picking, replacing, removing, sorting, viewing and
 * saving, as well as leaving during an upload and pictures from other hosts. `openField` builds a
 * field from the given settings, shows it in a dialog or alone, and collects each reported value,
 * which `names` reduces to picture names for comparison.
 */
import { customTableFieldShape } from '@velmora/core/custom-table/field/custom-table-field';
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useState } from 'react';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { FieldInput } from '../field-input';

/**
 * The address contains the picture itself, so showing it needs no server.
 */
const PIXEL = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"/>';
/**
 * Makes one picture of each character, so 甲乙丙 gives three. Their addresses differ only behind the
 * `#`, which tells them apart without changing the drawing.
 */
const pictures = (names: string) => [...names].map((name) => ({ url: `${PIXEL}#${name}`, name }));

async function openField(settings: object, start: unknown, isInDialog = true, leavesOut?: 'everything') {
  const reported: unknown[] = [];
  const field = v.parse(customTableFieldShape, { id: 1, name: '封面', type: 'picture', ...settings });
  function Screen() {
    const [value, setValue] = useState(start);
    const [isOpen, setIsOpen] = useState(true);
    const change = (next: unknown) => {
      reported.push(next);
      setValue(next);
    };
    const input = <FieldInput field={field} value={value} onChange={change} />;
    if (!isInDialog) return input;
    return (
      isOpen && (
        <ModalShell title="潮間帶" onClose={() => setIsOpen(false)}>
          {input}
        </ModalShell>
      )
    );
  }
  const app = await openApp({ app: Screen, seed: ['assets'], leavesOut });
  // Gives one inner list for each report. `flat` lets a single picture and a list of pictures be
  // read alike, and a report of null becomes `[undefined]`.
  const names = () =>
    reported.map((value) => [value].flat().map((picture) => (picture as { name: string } | null)?.name));
  return { ...app, reported, names };
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
const box = page.getByRole('dialog', { name: '潮間帶' });

test('a single picture is picked, replaced by pressing it, and removed', async () => {
  const { names } = await openField({}, null);
  await button('選擇圖片').click();
  await expect.element(page.getByRole('dialog', { name: '選擇圖片' })).toBeVisible();
  // Two dialogs are open here, and Escape may close only the upper one.
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog', { name: '選擇圖片' })).not.toBeInTheDocument();
  await expect.element(box).toBeVisible();

  await button('選擇圖片').click();
  await button('沙丘').click();
  await button('更換 沙丘.png').click();
  await button('夜色').click();
  await button('移除 夜色.png').click();
  await expect.element(button('選擇圖片')).toBeVisible();
  expect(names()).toEqual([['沙丘.png'], ['夜色.png'], [undefined]]);
});

test.each(['dialog', 'grid'])(
  'while a picture is being uploaded into a %s, the person is asked before that is left',
  async (where) => {
    const { site, asked, names } = await openField({}, null, where === 'dialog');
    const isLost = () => pageUnsavedWork.isLostBy({ to: '/board' });
    await button('選擇圖片').click();
    // Holds back the first request of the upload, so that the state during the upload can be
    // checked for as long as needed.
    const upload = await site.hold(assetEndpoints.startUpload);
    // The markup starts at the first `<` of the address, so the file contains the bare SVG.
    const drawing = new File([PIXEL.slice(PIXEL.indexOf('<'))], '海岸.svg', { type: 'image/svg+xml' });
    const picker = page.getByRole('dialog', { name: '選擇圖片' });
    await expect.element(picker).toBeVisible();
    await userEvent.upload((await picker.findElement()).querySelector('input[type=file]')!, drawing);
    await upload.arrived();
    expect(isLost()).toBe(true);
    // Only the dialog can be left with Escape. The answer `false` means staying, so the upload
    // continues and its picture is still reported below.
    if (where === 'dialog') {
      await userEvent.keyboard('{Escape}');
      await expect.poll(() => asked).toHaveLength(1);
      asked.pop()!.answer(false);
    }
    await upload.release();
    await expect.poll(names).toEqual([['海岸.svg']]);
    await expect.poll(isLost).toBe(false);
  },
);

test.each([
  ['not loaded', undefined],
  ['loaded if the site has not said where its pictures are', 'everything'],
] as const)('a picture from another host is %s, small and large', async (_, leavesOut) => {
  const stranger = 'https://stranger.example/spy.png';
  // The second picture has an address without a scheme and a thumbnail of its own, so both
  // spellings and both sizes are covered.
  const pictures = [
    { url: stranger, name: '甲' },
    { url: '//stranger.example/spy.png', thumbUrl: stranger, name: '乙' },
  ];
  await openField({ is_multiple: true }, pictures, true, leavesOut);
  await button('放大 甲').click();
  await expect.element(page.getByRole('dialog', { name: '甲' })).toBeVisible();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(page.getByRole('dialog', { name: '乙' })).toBeVisible();
  const strangers = [...document.images].filter(({ src }) => URL.parse(src)?.host === 'stranger.example');
  // Works in both directions: foreign images must be present if everything is left out, and absent
  // otherwise.
  expect(strangers.length > 0).toBe(leavesOut === 'everything');
  // The browser keeps an entry for a resource that it has fetched, so this also notices a request
  // whose image is no longer in the page.
  if (!leavesOut) expect(performance.getEntriesByName(stranger)).toEqual([]);
});

test('several pictures are viewed one after the other, sorted, and saved as files', async () => {
  const { names, saved } = await openField({ is_multiple: true }, pictures('甲乙丙'));
  await expectAccessible(box);
  await button('放大 甲').click();
  const large = () => document.querySelector('[role=dialog] > img')?.getAttribute('alt');
  // Going back from the first picture leads round to the last, from 甲 to 丙.
  await userEvent.keyboard('{ArrowLeft}');
  await expect.poll(large).toBe('丙');
  await userEvent.keyboard('{Escape}');
  await expect.poll(large).toBe(undefined);
  await expect.element(box).toBeVisible();

  const tile = async (name: string) => (await button(`放大 ${name}`).findElement()).parentElement!;
  // A drop near the left edge of 乙 means the place before it, where 甲 already is. An unchanged
  // order must not be reported.
  await userEvent.dragAndDrop(await tile('甲'), await tile('乙'), { targetPosition: { x: 10, y: 30 } });
  expect(names()).toEqual([]);
  // A drop on the button for adding pictures means the end of the list, so 甲乙丙 becomes 乙丙甲.
  await userEvent.dragAndDrop(await tile('甲'), await button('加入圖片').findElement());
  expect(names()).toEqual([['乙', '丙', '甲']]);

  await button('放大 乙').click({ button: 'right' });
  await page.getByText('下載原圖').click();
  expect(saved).toEqual([{ address: `${PIXEL}#乙`, name: '乙' }]);

  // After the first click, the next picture is under the pointer. The second click must not remove it.
  await button('移除 乙').dblClick();
  // Skips the report of the sorting above. Exactly one more may follow, in which 丙 is still there.
  expect(names().slice(1)).toEqual([['丙', '甲']]);
});
