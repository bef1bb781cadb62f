/*
 * Tests the whole image editor in a real browser against a simulated site. Each test opens the
 * editor with seeded data, works it through visible buttons, keys and drags, and then compares the
 * layer list, the site's tables or the recorded alerts. Drafts are put into the browser's memory
 * before the editor opens, because it reads them at the start. Errors that a test causes on
 * purpose are claimed with `expectError`.
 */
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import { IMAGE_EDITOR_DRAFT_KEY } from '@velmora/core/media-editor/image-editor-draft';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { mediaFileEndpoint } from '@velmora/core/media-file/media-file-reader';
import { pictureLayer, textLayer } from '@velmora/test-kit/media-editor/image-layers';
import { openMediaEditorPart } from '@velmora/test-kit/media-editor/open-media-editor-part';
import { pickUp } from '@velmora/test-kit/mouse';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ImageEditor } from './image-editor';

/**
 * The names must match exactly, since several contain each other: 設計 is part of 設計檔案 and of 智能設計.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const layers = page.getByTestId('image-editor-layers').getByRole('listitem');
/**
 * Matches a part of the row's text, so a name used here must not occur in the text of another row.
 */
const layerOf = (name: string) => layers.filter({ hasText: name });
/**
 * Reads the rows at this moment without waiting. Where a change may take time, the tests pass the
 * function to `expect.poll` instead.
 */
const listed = () => layers.elements().map((row) => row.textContent);
const cover = page.getByTestId('image-editor-busy');

/**
 * Opens the editor and waits until its tools can be used. A test that expects a question at the
 * start opens the editor itself.
 */
async function openEditor(memory: Record<string, string> = {}) {
  const opened = await openMediaEditorPart(<ImageEditor />, {
    tab: 'editor',
    seed: ['assets', 'mediaEditor', 'designs'],
    memory,
  });
  // The view is inert until the design has loaded, and steps taken before that would be lost when
  // it arrives.
  await expect.element(button('新增文字')).toBeEnabled();
  return opened;
}

test('tools add layers, the 「圖層」 panel sorts, locks and deletes them, and the keys work unless a dialog is open', async () => {
  await openEditor();
  // Without layers there is nothing to list, so the button is off.
  await expect.element(button('圖層')).toBeDisabled();
  await button('畫布').click();
  await expect.element(button('畫布')).toHaveAttribute('aria-pressed', 'true');
  await button('繪圖模式').click();
  // Only one mode is active at a time, so starting the drawing mode ends the canvas mode.
  await expect.element(button('畫布')).toHaveAttribute('aria-pressed', 'false');
  // Nothing has been drawn yet, so the pen keeps the same drawing.
  await button('繪圖模式').click();
  await button('新增文字').click();
  await button('圖層').click();
  // The newest layer comes first: the text was added after the drawing. There is only one drawing
  // although the pen was chosen twice.
  expect(listed()).toEqual(['點擊編輯文字', '繪圖']);
  await expectAccessible();

  // A function, because the drawing is picked up twice and its row has another place the second
  // time.
  const pickUpDrawing = () => pickUp(layerOf('繪圖').getByTestId('layer-grip'));
  const inPanel = await pickUpDrawing();
  await inPanel.moveTo(layerOf('點擊編輯文字'));
  await inPanel.release();
  expect(listed()).toEqual(['繪圖', '點擊編輯文字']);

  // The text is in the middle of the canvas. The pointer moves over it and away again.
  await button('選擇').click();
  // The drawing is on top when this drag starts. With the pointer over the canvas it must stay
  // below the text at all three heights, so the order may not flip back and forth as the text
  // comes under the pointer.
  const overCanvas = await pickUpDrawing();
  for (const down of [0.49, 0.5, 0.51]) {
    await overCanvas.moveTo(page.getByTestId('image-editor-paper'), down);
    await expect.poll(listed).toEqual(['點擊編輯文字', '繪圖']);
  }
  // The order was already checked during the drag, so releasing only ends it.
  await overCanvas.release();

  // Locks the drawing. The button keeps its name when the layer is locked, so the same lookup
  // unlocks it further down.
  await layerOf('繪圖').getByRole('button', { name: '鎖定' }).click();
  // Selects the drawing, so that the Delete key has a target and only the lock can protect it.
  await layerOf('繪圖').getByRole('button', { name: '繪圖' }).click();
  await userEvent.keyboard('{Delete}');
  expect(listed()).toHaveLength(2);
  await layerOf('繪圖').getByRole('button', { name: '鎖定' }).click();
  // The drawing is still selected, so after unlocking, the same key now removes it.
  await userEvent.keyboard('{Delete}');
  await expect.poll(listed).toEqual(['點擊編輯文字']);

  // While a panel beside the tools is open, the editor can still be used.
  await button('設計檔案').click();
  await page.getByRole('tab', { name: '設計', exact: true }).click();
  // Undoes the deletion while the panel is open, which brings the count from 1 back to 2.
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(page.getByTestId('layer-count')).toHaveTextContent('2');
  await button('建立新的設計').click();
  // Moves the focus to a button. In a text field the browser could use Ctrl+Z for the text, and
  // the check below would prove nothing.
  await userEvent.keyboard('{Tab}{Tab}');
  await expect.element(button('取消')).toHaveFocus();
  // Presses Z four times with Control held. If the editor still heard the keys behind the dialog,
  // it would undo more steps and the count would not stay at 2.
  await userEvent.keyboard('{Control>}zzzz{/Control}');
  await expect.element(page.getByTestId('layer-count')).toHaveTextContent('2');
});

test('if a picture is to be opened, the person first decides about an unsaved draft, and nothing is lost', async () => {
  const id = 'design-mountains';
  // The draft is unsaved and based on a version that is not the latest one of the site, and these
  // two facts together raise the question.
  const draft = {
    fileId: id,
    siteVersionId: 'an-older-one',
    unsaved: true,
    data: { canvas: { width: 300, height: 300 }, layers: [textLayer({ id: 'kept' })] },
  };
  const { stores, site, expectError } = await openMediaEditorPart(<ImageEditor />, {
    tab: 'editor',
    seed: ['assets', 'mediaEditor', 'designs'],
    memory: { [IMAGE_EDITOR_DRAFT_KEY]: JSON.stringify(draft) },
  });
  const question = page.getByRole('alertdialog', { name: '這個設計在其他地方有較新的版本' });
  await expect.element(question).toBeVisible();
  await expectAccessible(question);

  const { holdImageForEditor } = stores.frame.getState();
  const [asset] = stores.assets.getState().assets;
  // Hands over a picture while the question is still open, so the two compete for the canvas.
  holdImageForEditor(asset!.image_url!);
  // Escape must not count as an answer, because either choice decides which edits survive.
  await userEvent.keyboard('{Escape}');
  await expect.element(question).toBeVisible();
  // The picture is waiting, but the busy cover would hide the question and block its buttons, so
  // it stays away until the person has answered.
  await expect.element(cover).not.toBeInTheDocument();

  await question.getByRole('button', { name: '保留這個瀏覽器的編輯' }).click();
  // Becomes null when the editor has taken the picture, so the checks below see the finished
  // state.
  await expect.poll(() => stores.frame.getState().pendingImageForEditor).toBeNull();
  await expect.element(cover).not.toBeInTheDocument();
  const versions = await site.tables.designVersions.where({ designId: id });
  // The layer of the draft must be in the newest saved version, which shows that it was stored
  // before the picture replaced it on the canvas.
  expect(versions.at(-1)!.data.layers).toMatchObject([{ id: 'kept' }]);
  expect(await site.tables.designs.all()).toHaveLength(3);
  await button('圖層').click();
  expect(listed()).toEqual(['圖片']);

  // The address has the form of a PNG, but its content cannot be decoded. The failure must be
  // reported and must leave the open picture alone.
  holdImageForEditor('data:image/png;base64,broken');
  await expect.element(page.getByText('載入圖片失敗')).toBeVisible();
  await expectError('Failed to load pending image:');
  expect(listed()).toEqual(['圖片']);
});

test('圖層 shows the pictures that the canvas has loaded, and never requests the address of a layer itself', async () => {
  const src = 'https://pictures.example/shop.png';
  // Many SVG pictures specify no size, like this one.
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 300"><rect width="400" height="300"/></svg>';
  const drawing = pictureLayer({ id: 'drawing', src: `data:image/svg+xml,${encodeURIComponent(svg)}` });
  // Both layers come from the draft, so the pictures are loaded as part of opening and not by a
  // tool.
  const data = { canvas: { width: 300, height: 300 }, layers: [pictureLayer({ src }), drawing] };
  const { site } = await openEditor({ [IMAGE_EDITOR_DRAFT_KEY]: JSON.stringify({ unsaved: true, data }) });
  await button('圖層').click();
  await expect.poll(listed).toHaveLength(2);
  // Reads the alpha value of the bottom right pixel of each thumbnail, where 0 is transparent and
  // 255 opaque.
  const lastPixels = () =>
    layers.elements().map((row) => {
      const canvas = row.querySelector('canvas')!;
      return canvas.getContext('2d')!.getImageData(canvas.width - 1, canvas.height - 1, 1, 1).data[3];
    });
  // The rows exist before their pictures have loaded, so the pixels are polled. The first
  // thumbnail must be opaque in the corner and the second transparent.
  await expect.poll(lastPixels).toEqual([255, 0]);
  // Shows that a picture was requested through the endpoint of the site. Without this, the empty
  // result below could also mean that nothing was loaded at all.
  await expect.poll(() => site.askedFor(mediaFileEndpoint)).not.toEqual([]);
  // The browser's resource timing lists the requests of the page itself, including those of img
  // elements, which no simulated endpoint would see.
  const called = performance.getEntriesByType('resource').map(({ name }) => name);
  expect(called.filter((address) => address.startsWith(src))).toEqual([]);
});

test('智能設計 and 永久保存 save the drawn layers, and report a failure', async () => {
  const { site, stores, openedTabs, alerted, expectError } = await openEditor();
  await button('智能設計').click();
  await button('設計檔案').click();
  await button('永久保存').click();
  // One alert for each of the two commands, because neither has anything to save yet.
  expect(alerted).toEqual(['請先新增圖層', '請先新增圖層']);
  // The refused save must return the button to idle; under another state its name would differ and
  // this lookup would fail.
  await expect.element(button('永久保存')).toBeEnabled();

  await button('新增文字').click();
  await button('設計檔案').click();
  // Fails a single upload, so that the later save in this test can succeed.
  await site.disturb({ path: assetEndpoints.startUpload.path, answer: { status: 500 }, times: 1 });
  await button('永久保存').click();
  await expect.poll(() => alerted.at(-1)).toBe('永久保存失敗，請重試。');
  // The failure is logged twice: once by the export and once by the hook behind the button, which
  // receives the same error.
  await expectError('Failed to export the picture:');
  await expectError('永久保存失敗:');
  await expect.element(button('永久保存')).toBeEnabled();

  // Keeps the upload waiting, so the state during a save can be examined without racing against
  // its end.
  const held = await site.hold(assetEndpoints.startUpload);
  await button('智能設計').click();
  await held.arrived();
  // While the picture is being saved, no key reaches the editor.
  await expect.element(cover).toBeVisible();
  // The canvas has one layer. A Delete or an undo that got through would change the count from 1.
  await userEvent.keyboard('x{Backspace}{Delete}{Control>}z{/Control}');
  await expect.element(page.getByTestId('layer-count')).toHaveTextContent('1');
  await held.release();
  await expect.poll(() => openedTabs).toEqual(['image']);
  // The two alerts about missing layers and the one about the failed save. The successful save
  // adds none.
  expect(alerted).toHaveLength(3);
  // The store lists the newest asset first and the table of the site last, so both ends must name
  // the same asset.
  expect(stores.assets.getState().assets[0]!.id).toBe((await site.tables.assets.all()).at(-1)!.id);
});
