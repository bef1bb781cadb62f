/*
 * Drives the crop window in a browser with real mouse moves and checks the layer that results.
 * openCropWindow mounts the editor, adds two pictures, opens the window for the second and returns
 * helpers; the tests then drag, confirm or cancel and read the layer back from the store. Drag
 * points count from the middle of the window, so they don't depend on where the picture lies on
 * the page.
 */
import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { ImageLayer } from '@velmora/core/media-editor/image-editor/layer';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { createImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-store';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { pictureLayer } from '@velmora/test-kit/media-editor/image-layers';
import { openMediaEditorPart } from '@velmora/test-kit/media-editor/open-media-editor-part';
import { pictureOfPlaces } from '@velmora/test-kit/media-editor/picture-of-places';
import { near, resetMouseAfterEach } from '@velmora/test-kit/mouse';
import Konva from 'konva';
import { expect, onTestFinished, test } from 'vitest';
import { commands, page, userEvent } from 'vitest/browser';
import { ImageEditorView } from '../../image-editor-view';
import { createMergedPictureDrawer } from '../../stage/layer-kinds/merged-picture';
import { stagePicturesOf } from '../../stage/stage-pictures';
import { pageTextSource } from '../../stage/text/use-stage-text-boxes';
import { useEditorShortcuts } from '../../tool-panel/use-editor-shortcuts';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const cropWindow = page.getByRole('dialog', { name: '裁切圖片' });
const confirm = cropWindow.getByRole('button', { name: '確定' });

resetMouseAfterEach();

async function openCropWindow(changes: Partial<ImageLayer>) {
  const store = createImageEditorStore();
  const state = store.getState;
  // The shortcuts only record undo and redo here, so a test can tell whether a key reached the
  // editor.
  const steps: string[] = [];
  function Editor() {
    useEditorShortcuts({
      undo: () => void steps.push('undo'),
      redo: () => void steps.push('redo'),
      remove: () => state().removeSelectedByKey(),
    });
    return <ImageEditorView store={store} persistence={null} history={null} editFiles={null} />;
  }
  await openMediaEditorPart(<Editor />, { tab: 'editor' });
  // This layer takes the first place in the list, so the slices in the tests can separate it from
  // the picture being cropped.
  state().addLayer(pictureLayer({ id: 'other', src: pictureOfPlaces(50, 50) }), false);
  state().addLayer(pictureLayer(changes));
  await button('裁切').click();
  await expect.element(cropWindow).toBeVisible();

  const stage = page.getByTestId('image-crop-stage');
  /** Moves to a point, measured from the middle of the window, which is also the middle of the picture. */
  const moveTo = async ({ x, y }: Point) => {
    const { left, top, width, height } = (await stage.findElement()).getBoundingClientRect();
    const at = { x: left + Math.round(width / 2) + x, y: top + Math.round(height / 2) + y };
    // The position is passed as a share of the viewport: x 250 in a window 1000 wide becomes 0.25.
    await commands.moveMouse(at.x / innerWidth, at.y / innerHeight, 3);
  };
  return {
    store,
    state,
    steps,
    stage,
    moveTo,
    // Looks the layer up at each call, so it reflects the latest update. The cast hides the
    // undefined that a deleted layer would give.
    layer: () => state().layers.find(({ id }) => id === 'picture') as ImageLayer,
    async drag(from: Point, to: Point) {
      // The pointer must be at the start before the button goes down, because the press decides
      // which handle or box is dragged.
      await moveTo(from);
      await commands.setMouseButton('down');
      await moveTo(to);
      await commands.setMouseButton('up');
    },
  };
}

test('the canvas, the exported picture and the size inputs show the part that was selected by dragging', async () => {
  const src = pictureOfPlaces(200, 100);
  const { store, state, steps, layer, drag } = await openCropWindow({ src, x: 100, y: 50 });
  await expect.element(confirm).toBeEnabled();
  await expectAccessible(cropWindow);
  const untouched = state().layers;
  // While the window is open, these keys must not reach the editor behind it. Escape must not
  // close the window either, as the drags below still need it.
  await userEvent.keyboard('{Escape}{Delete}{Control>}z{/Control}');
  expect([steps, state().layers]).toEqual([[], untouched]);

  const isAskedBeforeBack = () => pageUnsavedWork.isLostBy({ to: '/board' });
  // The crop box fills the picture, so it cannot be moved.
  await drag({ x: 0, y: 0 }, { x: 30, y: 10 });
  // A drag that leaves the box as it was does not count as unsaved work; the next one, which
  // shrinks the box, does.
  expect(isAskedBeforeBack()).toBe(false);
  // The picture is 200 by 100 around 0,0, so its bottom right corner is at 100,50. Pulling that to
  // 40,20 leaves a box of 140 by 70.
  await drag({ x: 100, y: 50 }, { x: 40, y: 20 });
  expect(isAskedBeforeBack()).toBe(true);
  // Moves the box by 20,10, so it now spans 20 to 160 across and 10 to 80 down.
  await drag({ x: -50, y: -20 }, { x: -30, y: -10 });
  // The pointer goes far beyond the edge of the picture. The opposite sides stay in place.
  await drag({ x: -80, y: -40 }, { x: -300, y: -30 });
  // The last drag put the left side at 0 and the top at 20, which makes the box 160 by 60. The
  // store still holds the same layers array, because nothing is written before the confirmation.
  expect(state().layers).toBe(untouched);
  await confirm.click();
  await expect.element(cropWindow).not.toBeInTheDocument();
  await expect.element(button('裁切')).toHaveFocus();
  // The layer keeps its middle on the canvas: 100 + 200 / 2 and 120 + 160 / 2 are both 200, and 50
  // + 100 / 2 and 70 + 60 / 2 are both 100.
  expect(layer()).toMatchObject({
    cropRect: { x: near(0), y: near(20), width: near(160), height: near(60) },
    ...{ x: near(120), y: near(70), width: near(160), height: near(60) },
    ...{ src, originalSrc: src, originalWidth: 200, originalHeight: 100 },
  });
  await button('圖片大小').click();
  const typed = page.getByRole('spinbutton', { name: '寬度', exact: true });
  await expect.element(typed).toHaveValue(Math.round(layer().width));

  const exportPicture = createMergedPictureDrawer({
    konva: Konva,
    stagePictures: () => stagePicturesOf(store),
    text: pageTextSource(),
  });
  const exported = new Image();
  // The slice leaves out the other picture, whose pixels would disturb the checks below.
  exported.src = await exportPicture(state().layers.slice(1), state().canvasSize);
  await exported.decode();
  // The canvas has the size of the design, so pixels can be read at layer coordinates.
  const pen = Object.assign(document.createElement('canvas'), state().canvasSize).getContext('2d')!;
  pen.drawImage(exported, 0, 0);
  const pixelAt = (x: number, y: number) => [...pen.getImageData(x, y, 1, 1).data];
  // The point 125,75 is 5,5 inside the layer. The crop starts at 0,20, so place 5,25 of the
  // picture must appear there, with red and green giving the place. In the same way, 270,120 must
  // show place 150,70.
  expect(pixelAt(125, 75)).toEqual([near(5), near(25), 0, 255]);
  expect(pixelAt(270, 120)).toEqual([near(150), near(70), 0, 255]);
  // The layer spans 120 to 280 across, so both points lie just outside it and must be transparent.
  expect([pixelAt(116, 100)[3], pixelAt(284, 100)[3]]).toEqual([0, 0]);
});

test('the crop box keeps its part of the picture if the window gets smaller during a drag', async () => {
  const src = pictureOfPlaces(250, 250);
  const { stage, layer, moveTo } = await openCropWindow({ src, width: 500, height: 250, rotation: 30 });
  await expect.element(confirm).toBeEnabled();
  const { innerWidth: width, innerHeight: height } = window;
  // Registered before the size changes, so the viewport is restored for later tests even if this
  // one fails.
  onTestFinished(() => page.viewport(width, height));

  // The picture is shown 250 pixels square, so this is its bottom right corner.
  await moveTo({ x: 125, y: 125 });
  await commands.setMouseButton('down');
  await moveTo({ x: 0, y: 0 });
  const room = (await stage.findElement()).clientHeight;
  // The rest of the window keeps its height, so the stage takes the whole loss and ends at 157.
  // Less two margins of 16, that leaves 125 for the picture, half of its 250.
  await page.viewport(width, height - room + 157);
  await expect.poll(() => stage.element().clientHeight).toBe(157);
  // The picture is now shown at half the size.
  await moveTo({ x: 31, y: 31 });
  await commands.setMouseButton('up');
  await confirm.click();
  const cut = layer().cropRect!;
  // The picture now reaches 62.5 from the middle, so a corner at 31 gives (62.5 + 31) / 125, about
  // 0.75 of each side. The crop is measured against the layer's 500 by 250, not the file's 250 by
  // 250.
  expect(cut.width / 500).toBeCloseTo(0.75, 1);
  expect(cut.height / 250).toBeCloseTo(0.75, 1);
  expect(layer()).toMatchObject({ rotation: 30, originalWidth: 500 });
});

test('an SVG without its own size is cropped as the canvas shows it', async () => {
  const shape = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 10 10"><path d="M0 0h10v10H0z"/></svg>';
  const src = `data:image/svg+xml,${encodeURIComponent(shape)}`;
  const { layer, drag } = await openCropWindow({ src, width: 300, height: 100 });
  await expect.element(confirm).toBeEnabled();
  // The viewBox gives proportions but no size, so the layer's 300 by 100 counts. Its bottom right
  // corner at 150,50 moves to the middle, which halves the width and keeps the height.
  await drag({ x: 150, y: 50 }, { x: 0, y: 50 });
  await confirm.click();
  expect(layer().cropRect).toEqual({ x: 0, y: 0, width: near(150), height: near(100) });
});

test('the window keeps its picture, and closes if that is deleted', async () => {
  const { state, layer } = await openCropWindow({ src: '/missing.png' });
  await expect.element(cropWindow.getByRole('alert')).toHaveTextContent('圖片載入失敗');
  // A picture that failed to load cannot be cropped, but the window can still be cancelled.
  await expect.element(confirm).toBeDisabled();
  // Kept for the end of the test, where it is loaded again without the cropped layer.
  const design = state().snapshot();
  await cropWindow.getByRole('button', { name: '取消' }).click();
  await expect.element(cropWindow).not.toBeInTheDocument();
  expect(layer().cropRect).toBeUndefined();

  const src = pictureOfPlaces(200, 100);
  state().updateLayer('picture', { src });
  await button('裁切').click();
  await expect.element(confirm).toBeEnabled();
  // This layer comes from an upload that was started earlier.
  state().addLayer(pictureLayer({ id: 'uploaded', src: pictureOfPlaces(50, 50) }), false);
  await confirm.click();
  // The layer added meanwhile must not take over the window. A box that was never dragged confirms
  // the whole picture, 200 by 100.
  expect(layer()).toMatchObject({ originalSrc: src, cropRect: { width: 200, height: 100 } });

  state().selectLayer(layer());
  await button('裁切').click();
  await expect.element(confirm).toBeEnabled();
  // Only the other picture is left, so the window loses its layer and must close by itself.
  state().loadSnapshot({ ...design, layers: design.layers.slice(0, 1) });
  await expect.element(cropWindow).not.toBeInTheDocument();
  // Selecting another picture brings the button back, but must not open the window again.
  state().selectLayer(state().layers[0]!);
  await expect.element(button('裁切')).toBeVisible();
  await expect.element(cropWindow).not.toBeInTheDocument();
});
