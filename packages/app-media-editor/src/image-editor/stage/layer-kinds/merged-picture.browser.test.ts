/*
 * Runs layers through the editor's own kinds, text boxes and scene sync on a small Konva stage,
 * exports the same store state with the merged picture drawer, and compares the two results pixel
 * by pixel. `openStage` builds that set-up for every test and hands back the store, the export and
 * readers for the stage. The tests change the store and then read both sides again. Stage and
 * export share one set of picture sources, through which the export learns which pictures already
 * count as failed. The comparison needs a device pixel ratio of 1, because the export has one
 * pixel for each unit and both sizes must be equal.
 */
import { CanvasTooLarge } from '@velmora/core/media-editor/image-editor/canvas-too-large';
import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import type { DrawingLine, Layer } from '@velmora/core/media-editor/image-editor/layer';
import { drawingLayer, pictureLayer, textLayer } from '@velmora/test-kit/media-editor/image-layers';
import { typedLayerIdOf } from '@velmora/hooks/media-editor/image-editor/typed-layer-id';
import { createImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-store';
import Konva from 'konva';
import iconFont from 'lucide-static/font/lucide.woff2?url';
import { expect, onTestFinished, test } from 'vitest';
import { editorLayerIdOf } from '../layer-group';
import { createPictureSources } from '../picture-sources';
import { canvasSizeOf } from '../scene-environment';
import { createSceneSync } from '../scene-sync';
import { createTextBoxes } from '../text/text-boxes';
import { pageTextSource } from '../text/use-stage-text-boxes';
import { createLayerKinds } from './layer-kinds';
import { createMergedPictureDrawer } from './merged-picture';

const SIZE = { width: 600, height: 400 };

/** Shows the layers on a stage as in the editor, and exports them. */
async function openStage(
  layers: readonly Layer[],
  load: (address: string) => Promise<HTMLImageElement> = loadPhoto,
  canvasSize: Size = SIZE,
) {
  // The shapes that a browser picks for characters such as 骨 and 直 can depend on the language of
  // the page, so it is fixed here for the stage and the export alike.
  document.documentElement.lang = 'zh-Hant';
  const store = createImageEditorStore();
  store.setState({ layers, canvasSize });
  const container = document.body.appendChild(document.createElement('div'));
  const stage = new Konva.Stage({ container, ...SIZE });
  const sheet = new Konva.Layer();
  const scene = new Konva.Group();
  stage.add(sheet.add(scene));

  const pictureSources = createPictureSources(load);
  const text = pageTextSource();
  // Looks the layer up in the store at each call, so layers that a test sets later are found too.
  const layerOf = (id: string) => store.getState().layers.find((layer) => layer.id === id);
  const textBoxes = createTextBoxes({ ...text, layerOf });
  const kinds = createLayerKinds({
    konva: Konva,
    pictureSources,
    canvasSize: canvasSizeOf(store),
    textBoxes,
    typedLayerId: typedLayerIdOf(store),
  });
  const sync = createSceneSync({
    konva: Konva,
    scene,
    kinds,
    // Nothing is drawn on request. `shownPixels` draws the sheet itself, just before it reads the
    // pixels.
    requestDraw() {},
    setCursor() {},
    source: {
      layers: () => store.getState().layers,
      canvasSize: () => store.getState().canvasSize,
      textBox: textBoxes.textBox,
      subscribe: store.subscribe,
    },
  });
  // The sync stops first, so that no store change is drawn with text boxes or a stage that are
  // already gone.
  onTestFinished(() => {
    sync.stop();
    textBoxes.release();
    stage.destroy();
    container.remove();
    document.documentElement.lang = '';
  });
  // Waits for the pictures of the first layers. Without this, a test could read the stage before
  // they are drawn, or export before a missing picture counts as failed.
  await sync.settled();
  const exportPicture = createMergedPictureDrawer({
    konva: Konva,
    stagePictures: () => pictureSources,
    text,
  });
  return {
    store,
    shownPixels() {
      // Draws the hit canvas as well as the visible one. `layerIdAt` reads the hit canvas, so it
      // only knows a change after `shownPixels` has run.
      sheet.draw();
      return pixelsOf(sheet.getNativeCanvasElement());
    },
    layerIdAt: (x: number, y: number) => editorLayerIdOf(stage.getIntersection({ x, y })),
    exportPicture: () => exportPicture(store.getState().layers, store.getState().canvasSize),
  };
}

/** A green picture with a blue vertical stripe in the middle fifth. */
const photo = () => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 300, height: 200 });
  const pen = canvas.getContext('2d')!;
  pen.fillStyle = '#0a8040';
  pen.fillRect(0, 0, 300, 200);
  pen.fillStyle = '#2040c0';
  pen.fillRect(120, 0, 60, 200);
  return canvas.toDataURL();
};

async function loadPhoto(): Promise<HTMLImageElement> {
  return pictureAt(photo());
}

async function pictureAt(address: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = address;
  // The size and the pixels of an image are only there once it is decoded.
  await image.decode();
  return image;
}

async function exportedPixels(address: string): Promise<ImageData> {
  const image = await pictureAt(address);
  // The canvas takes its size from the export and not from `SIZE`, so an export of the wrong size
  // is caught in `differenceOf`.
  const { naturalWidth: width, naturalHeight: height } = image;
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  canvas.getContext('2d')!.drawImage(image, 0, 0);
  return pixelsOf(canvas);
}

const pixelsOf = (canvas: HTMLCanvasElement) =>
  canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);

/**
 * The data holds four bytes for each pixel, row by row. In a picture 600 wide, the pixel at 150,
 * 100 starts at 4 * (100 * 600 + 150) = 240600.
 */
const pixelAt = ({ data, width }: ImageData, x: number, y: number) => [
  ...data.subarray(4 * (y * width + x), 4 * (y * width + x) + 4),
];

/** Returns how many pixels differ by more than a rounding error. */
function differenceOf(a: ImageData, b: ImageData): number {
  expect([a.width, a.height]).toEqual([b.width, b.height]);
  let count = 0;
  for (let at = 0; at < a.data.length; at += 4) {
    // One channel is enough to count the pixel, and it counts once however many channels differ.
    // For a value of 10, 13 still passes and 14 does not.
    if ([0, 1, 2, 3].some((channel) => Math.abs(a.data[at + channel]! - b.data[at + channel]!) > 3))
      count += 1;
  }
  return count;
}

const pen = (points: number[], changes: Partial<DrawingLine> = {}): DrawingLine => ({
  points,
  width: 20,
  colour: '#ff0000',
  isEraser: false,
  ...changes,
});

// The layers combine erasing, cropping, rotation, opacity, a dotted border, mixed text styles and
// a hidden layer, so that a difference between the two ways of drawing shows up in at least one of
// them.
test('exports what the canvas shows, and an eraser does not change the photo below', async () => {
  const { exportPicture, shownPixels } = await openStage([
    pictureLayer({ x: 0, y: 0, width: 300, height: 200 }),
    drawingLayer([], {
      lines: [
        pen([20, 100, 280, 100]),
        pen([60, 40, 60, 160], { isEraser: true, width: 30 }),
        pen([20, 110, 100, 110], { colour: '#ffff00', width: 4 }),
        pen([320, 30]),
      ],
    }),
    pictureLayer({
      id: 'cut',
      ...{ x: 350, y: 40, width: 200, height: 100, rotation: 20, opacity: 0.6 },
      ...{ originalWidth: 400, originalHeight: 200, cropRect: { x: 100, y: 50, width: 200, height: 100 } },
      ...{ borderWidth: 6, borderStyle: 'dotted', borderColor: '#ff00ff', borderRadius: 500 },
    }),
    textLayer({
      content:
        '<p style="text-align: center"><span style="font-size: 48px; color: #883300">骨直<u>今角</u></span>草<s>令</s></p>' +
        '<p><strong>Spring <em>tea</em></strong></p>',
      ...{ x: 40, y: 230, rotation: -10, scale: 1.3 },
    }),
    pictureLayer({ id: 'hidden', isVisible: false }),
  ]);
  const shown = shownPixels();
  const exported = await exportedPixels(await exportPicture());
  expect(differenceOf(exported, shown)).toBe(0);
  // The red line lies above the blue stripe, which covers x from 120 to 180.
  expect(pixelAt(exported, 150, 100)).toEqual([255, 0, 0, 255]);
  // The eraser is 30 wide around x = 60, so it removes the red from 45 to 75. The green of the
  // photo, #0a8040, is still there below.
  expect(pixelAt(exported, 60, 100)).toEqual([10, 128, 64, 255]);
  // The yellow line comes after the eraser in the list, so it stays whole where the two cross.
  expect(pixelAt(exported, 60, 110)).toEqual([255, 255, 0, 255]);
  // A line with a single point still leaves a dot.
  expect(pixelAt(exported, 320, 30)).toEqual([255, 0, 0, 255]);
  // No layer reaches this corner, and the export adds no background of its own.
  expect(pixelAt(exported, 599, 399)).toEqual([0, 0, 0, 0]);
});

test('leaves out a picture that the canvas shows as missing, and fails if another one fails during the export', async () => {
  const late = Promise.withResolvers<HTMLImageElement>();
  const pictures: Record<string, () => Promise<HTMLImageElement>> = {
    '/a.png': loadPhoto,
    '/late.png': () => late.promise,
  };
  const load = async (address: string) => {
    const picture = await pictures[address]?.();
    // An address without an entry in `pictures` fails at once, as `/missing.png` does.
    if (!picture) throw new Error('Failed to load image');
    return picture;
  };
  const layers = [
    pictureLayer({ x: 0, y: 0, width: 300, height: 200 }),
    pictureLayer({ id: 'missing', src: '/missing.png' }),
  ];
  const { exportPicture, store } = await openStage(layers, load);
  expect(pixelAt(await exportedPixels(await exportPicture()), 20, 20)).toEqual([10, 128, 64, 255]);

  store.setState({ layers: [...layers, pictureLayer({ id: 'late', src: '/late.png' })] });
  // The export must start before the picture is rejected. At that moment the picture has not
  // failed on the stage, so the export expects it. If it had failed earlier, it would count as
  // missing and be left out.
  const failure = expect(exportPicture()).rejects.toThrow('would not be whole');
  late.reject(new Error('503'));
  await failure;
});

// Only the store has the large size, and the stage stays at 600 by 400. The export would need 400
// million pixels.
test('reports that a canvas is too large to export', async () => {
  const { exportPicture } = await openStage([drawingLayer([10, 10, 500, 300])], loadPhoto, {
    width: 20_000,
    height: 20_000,
  });
  await expect(exportPicture()).rejects.toThrow(CanvasTooLarge);
});

test('text that is being typed is shown only in its input, but is exported too', async () => {
  const { exportPicture, shownPixels, store, layerIdAt } = await openStage([textLayer({ x: 100, y: 100 })]);
  const words = shownPixels();
  expect(layerIdAt(120, 120)).toBe('text');
  store.getState().openText('text');
  // Not even a transparent trace is left, since the alpha values are checked as well.
  expect(shownPixels().data.some(Boolean)).toBe(false);
  expect(layerIdAt(120, 120)).toBeNull();
  // The export creates its kinds without a typed layer, so it draws the text as it was before
  // typing began.
  expect(differenceOf(await exportedPixels(await exportPicture()), words)).toBe(0);
  store.getState().deselect();
  expect(differenceOf(shownPixels(), words)).toBe(0);
});

test('text is drawn again when its font has loaded, and the export waits for the font', async () => {
  const { exportPicture, shownPixels, store } = await openStage([]);
  const face = new FontFace('Late', `url(${iconFont})`);
  document.fonts.add(face);
  onTestFinished(() => void document.fonts.delete(face));
  // The first two characters are from the private use area, where the icon font has its glyphs.
  // The colour is invalid on purpose, so the text must fall back to `defaultColor`.
  const wordsIn = (family: string) =>
    textLayer({
      content: `<p><span style="font-family: ${family}; font-size: 90px; color: no-such">\ue0a1\ue0a2茶</span></p>`,
      defaultColor: '#ff0000',
    });

  store.setState({ layers: [wordsIn('Late')] });
  // Shows that nothing has loaded the font so far. Otherwise the check after the export would
  // prove nothing.
  expect(face.status).not.toBe('loaded');
  const exported = await exportedPixels(await exportPicture());
  expect(face.status).toBe('loaded');
  expect(differenceOf(exported, shownPixels())).toBe(0);
  // Finds the alpha byte of the first opaque pixel. Its colour is in the three bytes before it,
  // and pixels at the soft edges of a glyph are passed over.
  const solid = exported.data.findIndex((value, at) => at % 4 === 3 && value === 255);
  expect([...exported.data.subarray(solid - 3, solid + 1)]).toEqual([255, 0, 0, 255]);

  store.setState({ layers: [wordsIn('Missing')] });
  // Guards the comparison above, which would also succeed if both sides had used a fallback font.
  expect(differenceOf(exported, shownPixels())).toBeGreaterThan(500);
});
