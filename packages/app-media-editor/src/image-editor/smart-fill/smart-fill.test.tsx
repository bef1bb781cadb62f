/*
 * Tests smart fill in a real browser, from painting with mouse or finger to the picture stored by
 * the simulated site. `openFillWindow` mounts the editor with one layer, opens the window and
 * returns helpers that act on the page or read the result. The tests hold requests at chosen
 * moments, so that they can look at the state in between, and must release them before the flow
 * can go on. Expected pixels come from a picture whose red and green values give each pixel's own
 * position.
 */
import { CanvasTooLarge } from '@velmora/core/media-editor/image-editor/canvas-too-large';
import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { ImageLayer } from '@velmora/core/media-editor/image-editor/layer';
import { layerMiddleOf } from '@velmora/core/media-editor/image-editor/layer-box';
import { smartFillEndpoint } from '@velmora/core/media-editor/image-editor/smart-fill-requests';
import { mediaFileEndpoint } from '@velmora/core/media-file/media-file-reader';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { createImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-store';
import { byCss } from '@velmora/test-kit/by-css';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { canvasInput, touch } from '@velmora/test-kit/media-editor/canvas-input';
import { pictureLayer } from '@velmora/test-kit/media-editor/image-layers';
import { openMediaEditorPart } from '@velmora/test-kit/media-editor/open-media-editor-part';
import { pictureOfPlaces } from '@velmora/test-kit/media-editor/picture-of-places';
import { resetMouseAfterEach } from '@velmora/test-kit/mouse';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { expect, test } from 'vitest';
import { commands, page, userEvent } from 'vitest/browser';
import { ImageEditorView } from '../image-editor-view';
import { stagePicturesOf } from '../stage/stage-pictures';
import { useEditorShortcuts } from '../tool-panel/use-editor-shortcuts';
import { maskCanvas } from './mask-paint';

const opener = page.getByRole('button', { name: '智慧填補', exact: true });
const fillWindow = page.getByRole('dialog', { name: '智慧填補' });
const button = (name: string) => fillWindow.getByRole('button', { name, exact: true });
const fault = fillWindow.getByRole('alert');

resetMouseAfterEach();

/**
 * `changes` describes the picture layer that is added to an otherwise new editor store.
 */
async function openFillWindow(changes: Partial<ImageLayer>) {
  const store = createImageEditorStore();
  const state = store.getState;
  function Editor() {
    useEditorShortcuts({
      // This undo empties the layers on purpose, so that a shortcut which reaches the editor
      // behind the window cannot go unnoticed.
      undo: () => store.setState({ layers: [] }),
      redo: () => {},
      remove: () => state().removeSelectedByKey(),
    });
    return <ImageEditorView store={store} persistence={null} history={null} editFiles={null} />;
  }
  const opened = await openMediaEditorPart(<Editor />, { tab: 'editor' });
  state().addLayer(pictureLayer(changes));
  await opener.click();
  // The button is disabled while the picture loads. A stroke painted before that would be lost,
  // because there is no scene yet to turn the pointer into a point.
  await expect.element(button('確定')).toBeEnabled();

  /** Returns a point, measured from the middle of the picture. */
  const pointAt = async ({ x, y }: Point): Promise<Point> => {
    // The scene centres the picture in this element, so both have the same middle. A block at x =
    // 100 with a width of 801 has its middle at 500.5, which is rounded to 501, and x = 20 then
    // gives 521.
    const stage = await byCss('[data-testid="smart-fill-stage"]').findElement();
    const block = stage.getBoundingClientRect();
    return { x: Math.round(block.x + block.width / 2) + x, y: Math.round(block.y + block.height / 2) + y };
  };
  const moveTo = async (at: Point) => {
    // The mouse command takes shares of the window's size instead of pixels.
    const { x, y } = await pointAt(at);
    await commands.moveMouse(x / innerWidth, y / innerHeight, 3);
  };
  return {
    ...opened,
    state,
    pointAt,
    /** Returns whether the editor's canvas shows a picture in the middle of the layer. */
    isShown() {
      const { x, y } = canvasInput(store).clientOf(layerMiddleOf(state().layers[0] as ImageLayer));
      const canvas = document.querySelector<HTMLCanvasElement>('[data-test="image-editor-stage"] canvas')!;
      const { left, top, width } = canvas.getBoundingClientRect();
      // The canvas may have more pixels than it covers on the page. At 1600 pixels shown over a
      // width of 800, the ratio is 2, and a point 10 from the left edge is read at 20.
      const ratio = canvas.width / width;
      const pen = canvas.getContext('2d')!;
      return pen.getImageData((x - left) * ratio, (y - top) * ratio, 1, 1).data[3] === 255;
    },
    layer: () => state().layers[0] as ImageLayer,
    async paint(from: Point, to: Point) {
      await moveTo(from);
      await commands.setMouseButton('down');
      await moveTo(to);
      await commands.setMouseButton('up');
    },
    /** Returns the pixels of the stored picture that the layer shows. */
    async pixels() {
      // Waiting for the load matters, because an unfinished picture has no size and would draw
      // nothing. It is drawn at its natural size, so each pixel read is one stored pixel.
      const picture = await stagePicturesOf(store)!.whenLoaded((state().layers[0] as ImageLayer).src);
      const size = { width: picture.naturalWidth, height: picture.naturalHeight };
      const pen = Object.assign(document.createElement('canvas'), size).getContext('2d')!;
      pen.drawImage(picture, 0, 0);
      return pen.getImageData(0, 0, size.width, size.height);
    },
  };
}

test('only the marked area changes, within the visible part of the layer', async () => {
  const place = { x: 40, y: 30, width: 200, height: 100, rotation: 30, scale: 1.5 };
  const { site, state, layer, paint, pixels, isShown } = await openFillWindow({
    src: pictureOfPlaces(200, 100),
    // The visible part is 100 by 50 pixels, starting at 50, 20.
    ...{ originalWidth: 400, originalHeight: 200, cropRect: { x: 100, y: 40, width: 200, height: 100 } },
    ...place,
  });
  await expectAccessible(fillWindow);
  // The array itself is kept, as the later `toBe` compares identity and also notices a change that
  // was undone.
  const untouched = state().layers;
  await button('確定').click();
  await expect.element(fault).toHaveTextContent('請先塗抹要修改的地方');

  // This line goes beyond the right edge of the picture, and is cut off there.
  await paint({ x: 20, y: 0 }, { x: 90, y: 0 });
  // The middle of the visible part is at 50, 25, so this line runs from x = 20 to 50 and the one
  // before it starts at 70. Between them a gap stays unmarked.
  await paint({ x: -30, y: 0 }, { x: 0, y: 0 });
  // Equal ends make a dot, at 50, 10. The undo takes it away again; otherwise the topmost changed
  // row would lie far above 22.
  await paint({ x: 0, y: -15 }, { x: 0, y: -15 });
  await button('復原').click();
  await expect.element(fault).not.toBeInTheDocument();
  await button('橡皮擦').click();
  // The eraser runs from x = 10 to 30 and takes the left end of the second line. With its round
  // tip, the paint that is left begins near 34.
  await paint({ x: -40, y: 0 }, { x: -20, y: 0 });
  await userEvent.keyboard('{Escape}{Delete}{Control>}z{/Control}');
  expect(state().layers).toBe(untouched);

  // Holding the file keeps the filled picture from loading, although the layer already refers to
  // it.
  const held = await site.hold(mediaFileEndpoint);
  await button('確定').click();
  await expect.element(fillWindow).not.toBeInTheDocument();
  await expect.element(opener).toHaveFocus();
  await held.arrived();
  await nextFrames();
  // The window is closed and the new picture has not arrived, yet the layer must not be blank in
  // the meantime.
  expect(isShown()).toBe(true);
  await held.release();
  // The layer keeps its place and size. Its crop moves into `preFill`, because the filled picture
  // consists of the visible part alone and needs no crop.
  expect(layer()).toMatchObject({ ...place, preFill: { cropRect: { x: 100 } } });
  expect(layer().cropRect).toBeUndefined();
  // Otherwise the site would delete the picture after some days.
  await expect.poll(async () => (await site.tables.assets.all()).at(-1)?.isPermanent).toBe(true);

  const { width, height, data } = await pixels();
  expect([width, height]).toEqual([100, 50]);
  const changed: Point[] = [];
  for (let at = 0; at < width * height; at += 1) {
    const [x, y] = [at % width, Math.floor(at / width)];
    // A pixel is untouched if it still names its place in the source. The visible part starts at
    // 50, 20, so the pixel at 3, 4 must have red 53 and green 24.
    const isOwn = data[4 * at] === 50 + x && data[4 * at + 1] === 20 + y && data[4 * at + 3] === 255;
    if (!isOwn) changed.push({ x, y });
  }
  const xs = changed.map(({ x }) => x);
  const ys = changed.map(({ y }) => y);
  // A precision of -0.4 allows a difference below 10^0.4 / 2, about 1.26, so a smoothed edge may
  // be one pixel off.
  const near = (value: number) => expect.closeTo(value, -0.4) as number;
  expect([Math.min(...xs), Math.max(...xs)]).toEqual([near(34), 99]);
  expect([Math.min(...ys), Math.max(...ys)]).toEqual([near(22), near(27)]);
  // This is the gap between the two lines. Changes here would mean that more than the mask was
  // taken from the result.
  expect(xs.filter((x) => x > 55 && x < 65)).toEqual([]);
});

test('if no canvas can hold a picture, it is reported as too large, and not as unmarked', () => {
  const strokes = [{ points: [{ x: 5, y: 5 }], width: 9, isEraser: false }];
  // The size check in `readableCanvas` throws before a stroke is drawn. A canvas without it would
  // stay empty and look like a mask without paint.
  expect(() => maskCanvas({ strokes, width: 60_000, height: 60_000 })).toThrow(CanvasTooLarge);
});

test('if the response is lost, the window says where the picture may be and takes no other, and a result that arrives after the window was closed changes nothing', async () => {
  const { site, asked, stores, layer, pointAt, expectError } = await openFillWindow({
    src: pictureOfPlaces(200, 100),
  });
  const assets = async () => (await site.tables.assets.all()).length;
  const before = await assets();
  const { counts } = stores.assets.getState();
  const paintWithFinger = async () => {
    await touch('touchStart', await pointAt({ x: -40, y: 0 }));
    await touch('touchMove', await pointAt({ x: 0, y: 20 }));
    await touch('touchEnd');
  };
  await paintWithFinger();
  await fillWindow.getByRole('textbox', { name: '提示詞' }).click();
  await userEvent.keyboard('一盆綠色植物');
  expect(pageUnsavedWork.isLostBy({ to: '/board' })).toBe(true);

  // The site still does the work, but its answer is lost once. The second attempt can therefore
  // succeed.
  await site.disturb({ path: smartFillEndpoint.path, loseResponse: true, times: 1 });
  const lost = await site.hold(smartFillEndpoint);
  await button('確定').click();
  await lost.arrived();
  await expect.element(fillWindow.getByRole('status')).toHaveTextContent('正在填補，請稍候…');
  // A filling is running, so this touch meets the `isFilling` check of `MaskStage`.
  await paintWithFinger();
  await lost.release();
  await expect.element(fillWindow).toHaveTextContent('修好的圖片會在「資源」裡');
  await expectError('Failed to fill a picture:');
  // The picture was stored although the window never received its address, which is why the
  // message points to the assets.
  expect(await assets()).toBe(before + 1);
  await button('確定').click();
  await expect.element(fillWindow).not.toBeInTheDocument();
  // The second press makes a picture of its own instead of taking the one that was lost.
  expect(await assets()).toBe(before + 2);
  // The list is read again after the window closes and nobody waits for it, hence the poll. Both
  // pictures must be counted.
  await expect.poll(() => stores.assets.getState().counts.all).toBe(counts.all + 2);
  const { src } = layer();
  expect(src).not.toMatch(/^data:/);

  await opener.click();
  await expect.element(button('確定')).toBeEnabled();
  await paintWithFinger();
  // The request is held at its response this time, so that the result arrives after the window is
  // gone.
  const held = await site.hold(smartFillEndpoint, { at: 'response' });
  await button('確定').click();
  await held.arrived();
  await button('關閉').click();
  // The person is asked first, because the painted area would be lost.
  await expect.poll(() => asked.length).toBe(1);
  await expect.element(fillWindow).toBeVisible();
  asked[0]!.answer(true);
  await expect.element(fillWindow).not.toBeInTheDocument();
  await held.release();
  // Opening the window again and waiting for its picture gives the late result time to do harm
  // before the address is compared.
  await opener.click();
  await expect.element(button('確定')).toBeEnabled();
  expect(layer().src).toBe(src);
});
