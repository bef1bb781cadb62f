/*
 * Drives the image tab of the whole app in a browser, against a test site that records and can
 * hold requests. The tests follow a card from its settings to a saved result, then the typing
 * after a result is reused, then the copy offer for a removed prompt. Holding a request lets a
 * test look at the state in between. The helpers look their elements up at each call, so they keep
 * working when cards are added or the app is opened again.
 */
import { makeImagesEndpoint } from '@velmora/core/media-editor/image-workspace/image-make-endpoint';
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { heicPhoto, pictureFile } from '@velmora/test-kit/picture-files';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import MediaEditorApp from '../media-editor-app';

/**
 * Finds a card by its position. `select` and `makeButton` pass no index, so they mean the first
 * card.
 */
const card = (index = 0) => page.getByTestId('workspace-card').nth(index);
const select = (name: string) => card().getByRole('combobox', { name });
const makeButton = () => card().getByRole('button', { name: '生成圖片' });
const results = () => page.getByRole('img', { name: /^Generated/ });

async function pick(name: string, option: string) {
  // The select is looked up in the first card, but its options on the whole page, so the list need
  // not lie inside the card.
  await select(name).click();
  await page.getByRole('option', { name: option }).click();
}

test('a card generates with the visible settings, once, even while another app is open, and one result is saved', async () => {
  const { site, router } = await openApp({
    app: MediaEditorApp,
    apps: { document: () => <p>文件</p> },
    at: '/media-editor/image',
    seed: ['assets', 'mediaEditor'],
  });
  // The theme has to be picked first. It also sets the model, the aspect ratio and the quality, so
  // a later pick of it would overwrite the choices below.
  await pick('主題', '紙雕');
  await expect.element(select('比例')).toHaveTextContent('4:3');
  await pick('模型', '練習・去背');
  // The new model has no 4:3, so its first aspect ratio is shown and used.
  await expect.element(select('比例')).toHaveTextContent('1:1');
  await pick('生成精細度', '高');
  await pick('生成數量', '2 張');
  await card().getByRole('textbox', { name: '提示詞' }).click();
  // Types as an input method does: the phonetic signs are a passing state, and the request below
  // must hold the finished 一壺茶 alone.
  await compose('ㄧ ㄏㄨ');
  await endComposing('一壺茶');

  await card().getByRole('button', { name: '選擇圖片' }).click();
  const picker = page.getByRole('dialog', { name: '選擇圖片' });
  await userEvent.upload((await picker.findElement()).querySelector('input[type=file]')!, [
    await heicPhoto(),
    await pictureFile('second.jpg', 'image/jpeg'),
  ]);
  // Until the photo is converted, generating would not include it.
  await expect.element(makeButton()).toBeDisabled();
  await expect.element(card().getByRole('img', { name: '參考圖片 2' })).toBeVisible();
  await expectAccessible();

  // The held answer keeps the card generating while the test leaves the app and comes back. The
  // waiting cells must be there again afterwards, so the run cannot depend on the card staying
  // mounted.
  const held = await site.hold(makeImagesEndpoint);
  await makeButton().click();
  await held.arrived();
  await expect.element(page.getByTestId('waiting-cell').nth(1)).toBeVisible();
  await router.navigate('/document');
  await expect.element(page.getByText('文件', { exact: true }).last()).toBeVisible();
  await router.navigate('/media-editor/image');
  await expect.element(page.getByTestId('waiting-cell').first()).toHaveTextContent('0%');
  await held.release();
  await expect.element(results().nth(1)).toBeVisible();
  const asked = await site.askedFor(makeImagesEndpoint);
  // Opening the app a second time must not send the request again. The body mirrors the picks: 2 張
  // became the number 2, and both uploaded pictures are among `subject_images`.
  expect(asked).toHaveLength(1);
  expect(asked[0]!.body).toMatchObject({
    prompt: '一壺茶',
    model: 'practice-cutout',
    aspect_ratio: '1:1',
    openai_quality: 'high',
    output_format: 'jpeg',
    count: 2,
    theme_id: 'theme-paper',
    subject_images: [expect.any(String), expect.any(String)],
  });

  await results().first().hover();
  await page.getByRole('button', { name: '永久保存' }).first().click();
  await expect.poll(() => site.askedFor(assetEndpoints.keep)).toHaveLength(1);
  // Two results start with a save button each. Saving one takes its button away, so 2 - 1 = 1 is
  // left.
  await expect.poll(() => page.getByRole('button', { name: '永久保存' }).elements().length).toBe(1);
  await expectAccessible();
});

test('what is typed right after a result was put into a card is the prompt of that card', async () => {
  const { site } = await openApp({ app: MediaEditorApp, at: '/media-editor/image', seed: ['mediaEditor'] });
  const prompts = () =>
    page
      .getByRole('textbox', { name: '提示詞' })
      .elements()
      .map((box) => (box as HTMLTextAreaElement).value);
  await card().getByRole('textbox', { name: '提示詞' }).click();
  await userEvent.keyboard('tea');
  await makeButton().click();
  await results().first().hover();

  // Reads are held so that typing starts before their answers arrive. The first part must land in
  // the new card during the wait, and the rest must continue it after the release: 'a lan' and
  // 'tern' give 'a lantern'.
  const reading = await site.hold({ method: 'GET' });
  await page.getByRole('button', { name: '打開新的智能工作台設計' }).click();
  await userEvent.keyboard('a lan');
  await reading.release();
  await expect.poll(prompts).toEqual(['tea', 'a lan']);
  await userEvent.keyboard('tern');
  expect(prompts()).toEqual(['tea', 'a lantern']);

  // This button reuses the current card instead of adding one. Its old text 'tea' is replaced by
  // 'a cup', and there are still two prompts.
  await results().first().hover();
  await page.getByRole('button', { name: '在目前的智能工作台重新設計' }).click();
  await userEvent.keyboard('a cup');
  await expect.poll(prompts).toEqual(['a cup', 'a lantern']);
});

test('the prompt of a removed card is offered for copying, if nothing was generated from it', async () => {
  const copied: string[] = [];
  await openApp({
    app: MediaEditorApp,
    at: '/media-editor/image',
    seed: ['assets', 'mediaEditor'],
    platform: { clipboard: { writeText: async (words) => copied.push(words) > 0 } },
  });
  // Adds a card through the theme dialog without choosing a theme. The prompt is typed without a
  // click, which relies on the new card having the focus once the dialog closes.
  const add = async (prompt: string) => {
    await page.getByRole('button', { name: '新增智能工作台' }).click();
    await page.getByRole('button', { name: '建立', exact: true }).click();
    if (prompt) await userEvent.keyboard(prompt);
  };
  const remove = () => page.getByRole('button', { name: '移除智能工作台' }).last().click();
  // A card without text goes first. Removing it must offer nothing, so the one copy button at the
  // end belongs to the second card.
  await add('');
  await remove();
  await add('秋日午後的窗邊');
  await remove();
  await page.getByRole('button', { name: '複製提示詞' }).click();
  expect(copied).toEqual(['秋日午後的窗邊']);
});
