/*
 * Runs the whole video tab in a browser against a simulated site. The tests follow a clip from its
 * settings to saving and previewing, pick and remove frames and clips, and check where the focus
 * goes when an element disappears. They act through the visible buttons and fields, and read the
 * card store to confirm what was kept.
 */
import { mediaFileEndpoint } from '@velmora/core/media-file/media-file-reader';
import { clipEndpoints } from '@velmora/core/media-editor/video-workspace/clip-endpoints';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { openMediaEditorPart } from '@velmora/test-kit/media-editor/open-media-editor-part';
import { passTimeUntil } from '@velmora/test-kit/pass-time';
import { pictureFile } from '@velmora/test-kit/picture-files';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { VideoWorkspace } from './video-workspace';

/**
 * Exact names are needed, because '點擊選擇影片' is also the beginning of '點擊選擇影片開始畫面'.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByLabelText(name, { exact: true });
const pick = async (name: string, option: RegExp) => {
  await field(name).click();
  await page.getByRole('option', { name: option }).click();
};

test('a clip is generated with the visible settings, and can be saved even if its picture cannot be read', async () => {
  const { site, expectError } = await openMediaEditorPart(<VideoWorkspace />, { tab: 'video' });
  await pick('模型', /貼文/);
  // No ratio was picked: it has to follow from the chosen model. Waiting for it here also makes
  // sure that the settings are in place before the request, whose body is compared below.
  await expect.element(field('比例')).toHaveTextContent('1:1');
  // This does not click, because on a busy computer the cards may still be moving.
  await field('提示詞').fill('a quiet river');
  // One status read fails and the following ones do not, so the test passes only if a generation
  // survives a single 503.
  await site.disturb({ method: 'GET', path: clipEndpoints.read.path, answer: { status: 503 }, times: 1 });
  // Failing file reads are what leaves the finished clip without a picture further down.
  await site.disturb({ path: mediaFileEndpoint.path, answer: { status: 500 } });
  // The start request is held back, so that the progress bar can be observed before any answer
  // arrives.
  const held = await site.hold(clipEndpoints.start);
  await expect.element(button('生成影片')).toBeEnabled();
  // The click is sent to the element directly, since a locator's click would first wait for the
  // card to stop moving.
  ((await button('生成影片').findElement()) as HTMLElement).click();
  await held.arrived();
  await expect.element(page.getByRole('progressbar')).toBeVisible();
  await held.release();

  await passTimeUntil(() => button('查看影片').query());
  // `toMatchObject` also compares the length of arrays, so this fails if the clip was requested
  // twice.
  expect(await site.askedFor(clipEndpoints.start)).toMatchObject([
    { body: { model: 'practice-post', aspect_ratio: '1:1', prompt: 'a quiet river' } },
  ]);
  await expectAccessible();
  // The save button vanishes once it has done its work. The focus must then move to the
  // neighbouring button, or keyboard users would lose their place.
  await button('永久保存').click();
  await expect.element(button('永久保存')).not.toBeInTheDocument();
  await expect.element(button('下載影片')).toHaveFocus();

  await expectError('Failed to extract thumbnail:');
  await expect.element(page.getByText('沒有預覽畫面')).toBeVisible();

  // From here on the file can be fetched but not played, which is a different failure from the 500
  // above and has to show up in the preview dialog.
  await site.disturb({
    method: 'GET',
    path: '/media/files/*',
    answer: { text: 'a format that no browser knows' },
  });
  await button('查看影片').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('這部影片無法在這裡播放');
});

test('the frames and the reference clips of a card can be picked and removed', async () => {
  const { stores } = await openMediaEditorPart(<VideoWorkspace />, { tab: 'video' });
  const [card] = stores.videoCards.getState().cards;
  await pick('生成模式', /參考影片生成/);

  const openFirst = button('點擊選擇影片開始畫面');
  await openFirst.click();
  const picker = page.getByRole('dialog', { name: '選擇圖片' });
  await userEvent.upload((await picker.findElement()).querySelector('input[type=file]')!, [
    await pictureFile('dawn.png'),
  ]);
  await expect.element(page.getByRole('img', { name: '第一幀' })).toBeVisible();
  await expect.element(button('生成影片')).toBeEnabled();

  const openClips = button('點擊選擇影片');
  await openClips.click();
  const clips = page.getByRole('dialog', { name: '選擇影片' });
  await expectAccessible();
  // Two files are offered where the mode takes one clip: 'a.mp4' is kept, and 'b.mp4' is turned
  // away with a message that names it.
  const files = ['a', 'b'].map((name) => new File(['x'], `${name}.mp4`, { type: 'video/mp4' }));
  await userEvent.upload((await clips.findElement()).querySelector('input[type=file]')!, files);
  await expect.element(clips).not.toBeInTheDocument();
  await expect.element(button('已達上限')).toBeDisabled();
  expect(stores.videoCards.getState().cards[0]!.localVideos.map(({ name }) => name)).toEqual(['a.mp4']);
  await expect.element(page.getByText('「b.mp4」沒有加入：只能再加入 1 個。')).toBeVisible();
  await expectAccessible();

  // After each ×, the focus is on the element that replaced the tile.
  await button('移除影片 1').click();
  // `openClips` finds its button again only now, because a full slot names it '已達上限' instead.
  await expect.element(openClips).toHaveFocus();
  const [frame] = stores.videoCards.getState().cards[0]!.localImages;
  // The second picture is put in through the store, in front of the picked one, so the slot shows
  // 'noon.png' with the old frame waiting behind it.
  stores.videoCards.getState().update(card!.id, { localImages: [await pictureFile('noon.png'), frame!] });
  await expect.element(page.getByText('共 2 張')).toBeVisible();
  // The second click of the pair lands where the next picture has just appeared. Only 'noon.png'
  // may go, which leaves the old frame.
  await button('移除第一幀').dblClick();
  expect(stores.videoCards.getState().cards[0]!.localImages).toEqual([frame]);
  await button('移除第一幀').click();
  await expect.element(openFirst).toHaveFocus();

  await button('新增影片工作台').click();
  await button('新增影片工作台').click();
  await expect.element(button('移除影片工作台')).toHaveLength(3);
  // One card plus two added makes three. Without the first, two are left, and a double click that
  // removed two cards would leave one.
  const [, ...staying] = stores.videoCards.getState().cards;
  // The next card moves up under the pointer.
  await button('移除影片工作台').first().dblClick();
  expect(stores.videoCards.getState().cards).toEqual(staying);
});

test('what is typed right after a card was added is its prompt', async () => {
  const { stores } = await openMediaEditorPart(<VideoWorkspace />, { tab: 'video' });
  const prompts = () => stores.videoCards.getState().cards.map(({ localPrompt }) => localPrompt);
  await page.getByTestId('add-card').click();
  // The keys go to whatever has the focus. Since no field is clicked, the text arrives only if
  // adding a card moves the focus into its prompt.
  await userEvent.keyboard('a quiet river');
  expect(prompts()).toEqual(['', 'a quiet river']);
});
