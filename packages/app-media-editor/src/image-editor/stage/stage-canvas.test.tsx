/*
 * Tests the stage in a real browser by reading the pixels it has drawn. `openStage` mounts it with
 * its own store, `show` writes layers, size and zoom into that store, and the tests poll until the
 * drawing has followed. Expected positions come from the background element and not from the
 * stage's own geometry, so a mistake in that geometry cannot confirm itself.
 */
import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { Layer } from '@velmora/core/media-editor/image-editor/layer';
import { mediaFileEndpoint } from '@velmora/core/media-file/media-file-reader';
import { createImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-store';
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { pictureLayer } from '@velmora/test-kit/media-editor/image-layers';
import {
  openMediaEditorPart,
  type OpenMediaEditorPartOptions,
} from '@velmora/test-kit/media-editor/open-media-editor-part';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { useState } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { EditorContext } from '../editor-context';
import { LayerThumbnail } from '../layers/layer-thumbnail';
import type { LayerGeometry } from './layer-geometry';
import { LayerGeometryProvider, useLayerGeometry } from './layer-geometry-provider';
import { StageCanvas } from './stage-canvas';

/** Shows a canvas with the test's store and a stored picture of the site. */
async function openStage(options?: OpenMediaEditorPartOptions) {
  const store = createImageEditorStore();
  // `Area` assigns these variables again at each render, so the test reaches them through
  // functions and never keeps an old value.
  let readers: Partial<LayerGeometry> = {};
  let leave = () => {};
  let showThumbnail: (layer: Layer) => void = () => {};
  function Area() {
    const [isShown, show] = useState(true);
    const [thumbnail, setThumbnail] = useState<Layer | null>(null);
    leave = () => show(false);
    showThumbnail = setThumbnail;
    readers = { ...useLayerGeometry() };
    return (
      <div className="flex h-full">
        {isShown && <StageCanvas />}
        {thumbnail && <LayerThumbnail layer={thumbnail} />}
      </div>
    );
  }
  const opened = await openMediaEditorPart(
    <EditorContext value={{ store, persistence: null, history: null, editFiles: null }}>
      <LayerGeometryProvider>
        <Area />
      </LayerGeometryProvider>
    </EditorContext>,
    { tab: 'editor', ...options },
  );
  const stage = document.querySelector('[data-test="image-editor-stage"]')!;
  // The scroll box is found two levels above this element, so another wrapper between them would
  // break the tests.
  const paper = document.querySelector('[data-test="image-editor-paper"]')!;
  const canvases = () => [...stage.querySelectorAll('canvas')];
  return {
    ...opened,
    store,
    readers: () => readers,
    leave: () => leave(),
    showThumbnail: (layer: Layer) => showThumbnail(layer),
    paper,
    canvases,
    scrollBox: paper.parentElement!.parentElement!,
    photo: opened.stores.assets.getState().assets.find(({ id }) => id === 'asset-dawn')!.image_url!,
    show: (layers: readonly Layer[], side: number, canvasZoom: number) =>
      store.setState({ layers, canvasSize: { width: side, height: side }, canvasZoom }),
    /**
     * Converts a point of the canvas to one of the window. It uses only the position of the canvas's background
     * element.
     */
    clientOf({ x, y }: Point): Point {
      // The zoom is a percentage. At 200, the canvas point 4950 is 9900 pixels from the corner of
      // the background.
      const scale = store.getState().canvasZoom / 100;
      const corner = paper.getBoundingClientRect();
      return { x: corner.x + x * scale, y: corner.y + y * scale };
    },
    /** Returns the opacity of the layers at a point of the window. */
    coverAt({ x, y }: Point): number {
      const [sheet] = canvases();
      const corner = sheet!.getBoundingClientRect();
      // The canvas is addressed in device pixels. At a ratio of 2, an offset of 110 is pixel 220.
      const pixel = [(x - corner.x) * devicePixelRatio, (y - corner.y) * devicePixelRatio] as const;
      // The fourth value is the opacity, from 0 to 255. A point outside the sheet also gives 0, so
      // a test for 0 only means something within the view.
      return sheet!.getContext('2d')!.getImageData(...pixel, 1, 1).data[3]!;
    },
  };
}

test('for a huge canvas, only the visible part is drawn', async () => {
  const { show, photo, canvases, scrollBox, paper, clientOf, coverAt, readers, store } = await openStage();
  // The pictures fill the last 100 points of the 5000, so they are out of view until the box is
  // scrolled.
  const corner = { width: 100, height: 100, x: 4900, y: 4900 };
  show(
    [
      { ...pictureLayer({ id: 'later' }), type: 'UNKNOWN', stored: { id: 'later', type: 'VIDEO' } },
      pictureLayer({ id: 'broken', src: 'https://nowhere.test/gone.png' }),
      pictureLayer({ id: 'photo', src: photo, ...corner }),
      pictureLayer({ id: 'locked', src: photo, ...corner, isLocked: true }),
    ],
    5000,
    200,
  );
  const sizes = () => canvases().map(({ width, height }) => [width, height]);
  // 5000 points at 200 percent are 10,000 pixels, and the space around the canvas adds 176.
  await expect.poll(() => scrollBox.scrollWidth).toBe(10_176);
  const { clientWidth, clientHeight } = scrollBox;
  // Both sheets have the size of the view, not that of the zoomed canvas.
  await expect.poll(sizes).toEqual([
    [clientWidth, clientHeight],
    [clientWidth, clientHeight],
  ]);

  scrollBox.scrollTo(10_176, 10_176);
  await expect.poll(() => coverAt(clientOf({ x: 4999, y: 4999 }))).toBe(255);
  // This is 2 points left of the pictures, which begin at 4900.
  expect(coverAt(clientOf({ x: 4898, y: 4999 }))).toBe(0);
  const { x, y } = clientOf({ x: 4950, y: 4950 });
  // The locked layer lies on top at the same place, but the layer below it is found.
  expect(readers().layerIdAt?.(x, y)).toBe('photo');
  // The bar is centred on the layer, whose middle is 4950, and starts 12 pixels below its lower
  // edge at 5000.
  expect(readers().barPlaceOf?.('photo')).toEqual({ left: x, top: clientOf({ x: 0, y: 5000 }).y + 12 });

  // The browser scrolls before any script runs. Until then, the layers must move together with the background.
  const distance = () => canvases()[0]!.getBoundingClientRect().y - paper.getBoundingClientRect().y;
  const before = distance();
  scrollBox.scrollBy(0, -30);
  // This must be read without waiting, because the sheet is moved back into the view as soon as a
  // script handles the scrolling.
  expect(distance()).toBe(before);
  // The background is now 30 pixels lower in the view, while the sheet is back at its place.
  await expect.poll(distance).toBe(before - 30);

  // The new zoom is drawn at the new position of the background.
  store.setState({ canvasZoom: 10 });
  await expect.poll(() => scrollBox.scrollWidth).toBe(scrollBox.clientWidth);
  // At 10 percent the picture is only 10 pixels wide, from 490 to 500, and this point is at 495.
  await expect.poll(() => coverAt(clientOf({ x: 4950, y: 4950 }))).toBe(255);
  expect(coverAt(clientOf({ x: 4850, y: 4950 }))).toBe(0);

  // The middle of the view stays the same.
  const middle = () => {
    const view = scrollBox.getBoundingClientRect();
    const point = clientOf({ x: 2500, y: 2500 });
    return [point.x - view.x - scrollBox.clientWidth / 2, point.y - view.y - scrollBox.clientHeight / 2];
  };
  store.setState({ canvasZoom: 100 });
  await expect.poll(() => scrollBox.scrollWidth).toBe(5176);
  // One pixel at zoom 10 covers ten points, so a shift of one pixel there becomes 10 pixels at
  // zoom 100.
  for (const distance of middle()) expect(Math.abs(distance)).toBeLessThan(10);
});

test("the canvas is as sharp as the screen, even after the program's zoom has changed", async () => {
  const { show, photo, canvases, scrollBox, clientOf, coverAt } = await openStage();
  show([pictureLayer({ src: photo })], 400, 100);
  await expect.poll(() => coverAt(clientOf({ x: 110, y: 60 }))).toBe(255);

  const { innerWidth: width, innerHeight: height } = window;
  // This is registered before the screen is changed, so the old size comes back even if an
  // expectation fails.
  onTestFinished(async () => {
    await cdp().send('Emulation.clearDeviceMetricsOverride');
    await page.viewport(width, height);
  });
  // A width and height of 0 leave the size alone, so only the pixel ratio is overridden.
  const screen = { width: 0, height: 0, mobile: false, deviceScaleFactor: 2 };
  await cdp().send('Emulation.setDeviceMetricsOverride', screen);
  // Half the size at twice the ratio is what a program zoom of 200 percent does to a window.
  await page.viewport(width / 2, height / 2);
  await expect.poll(() => canvases()[0]!.width).toBe(2 * scrollBox.clientWidth);
  // A canvas is emptied when its width is set, so the layers must have been drawn again by the
  // time the new width is seen.
  expect(coverAt(clientOf({ x: 110, y: 60 }))).toBe(255);
});

test('a picture that could not be loaded without a connection appears when that is back, also in 圖層', async () => {
  const connectivity = createHandConnectivity();
  const opened = await openStage({ services: { connectivity } });
  const { show, showThumbnail, photo, site, clientOf, coverAt } = opened;
  // Requests for the file fail until `mend` is called, so the first loading cannot succeed.
  const mend = await site.disturb({ path: mediaFileEndpoint.path, answer: { status: 500 } });
  const layer = pictureLayer({ src: photo });
  show([layer], 400, 100);
  await expect.poll(() => site.askedFor(mediaFileEndpoint)).toHaveLength(1);
  showThumbnail(layer);
  // The thumbnail gets time to ask for the picture while requests still fail.
  await nextFrames();
  await mend();

  const thumbnailCover = () => {
    const canvas = document.querySelector<HTMLCanvasElement>('canvas.size-full')!;
    return canvas.getContext('2d')!.getImageData(40, 40, 1, 1).data[3];
  };
  // Only addresses already marked as failed are loaded again, so a gap that comes too early does
  // nothing. The new picture arrives later, so it is seen by a later poll.
  const coversAfterGap = () => {
    connectivity.set(false);
    connectivity.set(true);
    return [coverAt(clientOf({ x: 110, y: 60 })), thumbnailCover()];
  };
  // Nothing tells the test when the picture has failed to load, so it repeats the gap until the picture appears.
  await expect.poll(coversAfterGap).toEqual([255, 255]);
});

test('a canvas that is unmounted while its pictures load leaves nothing behind', async () => {
  const { show, photo, site, leave, readers } = await openStage();
  const held = await site.hold(mediaFileEndpoint);
  show([pictureLayer({ src: photo })], 400, 100);
  // The request must have arrived before the canvas is removed, or nothing would be loading at
  // that moment.
  await held.arrived();
  leave();
  await expect.poll(() => document.querySelector('[data-test="image-editor-stage"]')).toBe(null);
  // The provider is still mounted, so this shows that the canvas has withdrawn its functions.
  expect(readers()).toEqual({});
  // The picture is answered only now, when the canvas that asked for it is gone.
  await held.release();
  // Any error that follows makes this test fail.
  await nextFrames();
});
