/*
 * Renders the real stage over a fresh store and drives it with browser input, so that selecting,
 * dragging, resizing, scrolling and cursor changes are tested together. Each test puts layers into
 * the store, sends mouse, touch or stylus input at points of the canvas, and then compares the
 * layers and the cursor with worked-out positions. Points are in canvas units, while the browser
 * works in window pixels, so the zoom decides how the two relate: at 200 percent, 20 pixels are 10
 * units. Effects that need a later frame are polled.
 */
import type { DrawingLayer, Layer } from '@velmora/core/media-editor/image-editor/layer';
import { createImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-store';
import { isLayerBarHidden } from '@velmora/hooks/media-editor/image-editor/transform-slice';
import { byCss } from '@velmora/test-kit/by-css';
import { canvasInput, pagePointOf, press, release, touch } from '@velmora/test-kit/media-editor/canvas-input';
import {
  drawingLayer,
  drawnPoints,
  drawnPoint,
  pictureLayer,
  textLayer,
} from '@velmora/test-kit/media-editor/image-layers';
import { openMediaEditorPart } from '@velmora/test-kit/media-editor/open-media-editor-part';
import { near, resetMouseAfterEach } from '@velmora/test-kit/mouse';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { expect, test } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { EditorContext } from '../../editor-context';
import { LayerGeometryProvider } from '../layer-geometry-provider';
import { StageCanvas } from '../stage-canvas';

/**
 * The element is looked up when an assertion uses it, so this can be defined before a canvas is
 * shown.
 */
const bar = byCss('[data-test="layer-bar"]');

/** Shows a canvas of 400 by 400, with real input at points of that canvas. */
async function openCanvas(layers: readonly Layer[], canvasZoom = 100) {
  // A store of its own for each call keeps layers, selection and zoom from leaking into the next
  // test.
  const store = createImageEditorStore();
  store.setState({ layers, canvasSize: { width: 400, height: 400 }, canvasZoom });
  await openMediaEditorPart(
    <EditorContext value={{ store, persistence: null, history: null, editFiles: null }}>
      <LayerGeometryProvider>
        <div className="flex h-full">
          <StageCanvas />
        </div>
      </LayerGeometryProvider>
    </EditorContext>,
    { tab: 'editor' },
  );
  return {
    ...canvasInput(store),
    store,
    editor: store.getState,
    // The layer is read from the current state on each call, because a layer held from before a
    // drag would keep its old position. The result is undefined once the layer is removed, despite
    // the assertion, so the test that removes it uses optional access.
    layerOf: (id: string) => store.getState().layers.find((layer) => layer.id === id)!,
  };
}

resetMouseAfterEach();

test('a press selects a layer and drags it, even while all text of the page is selected, its toolbar follows, and a press beside the layers clears the selection', async () => {
  const { editor, layerOf, move, clientOf } = await openCanvas([
    pictureLayer({ x: 100, y: 50 }),
    textLayer(),
  ]);
  // The browser would drag the selected text of the page instead of the layer.
  await userEvent.keyboard('{Control>}a{/Control}');
  // Without a real selection on the page, the drag below would pass without proving anything.
  expect(getSelection()!.isCollapsed).toBe(false);
  await move(200, 100);
  await press();
  await expect.element(bar).toBeVisible();
  await move(230, 185);
  // The pointer went from (200, 100) to (230, 185), so the layer moves by 30 and 85: from x 100 to
  // 130 and from y 50 to 135.
  expect(layerOf('picture')).toMatchObject({ x: near(130), y: near(135) });
  await expect.element(bar).not.toBeVisible();
  await release();
  expect(editor()).toMatchObject({ toolMode: 'SELECT', selectedLayerId: 'picture' });
  await expect.element(bar).toBeVisible();
  const { left, width, top } = (await bar.findElement()).getBoundingClientRect();
  // The picture is 200 by 100. At (130, 135) its bottom centre is therefore x 130 + 100 and y 135
  // + 100. The toolbar is centred there, 12 window pixels lower.
  const below = clientOf({ x: 230, y: 235 });
  expect([left + width / 2, top]).toEqual([near(below.x), near(below.y + 12)]);

  await move(390, 390);
  await press();
  expect(editor()).toMatchObject({ toolMode: 'SELECT', selectedLayerId: null });
  // During the drag the toolbar was only hidden. Without a selection it is not rendered at all.
  await expect.element(bar).not.toBeInTheDocument();
});

test('a drag ends when the pointer is lost or the layer is deleted', async () => {
  const { editor, layerOf, move } = await openCanvas([pictureLayer()]);
  const before = editor().snapshot();
  // Each entry has a name for failure messages, the action that ends the drag, and the x expected
  // afterwards. Losing the pointer keeps the 30 units already dragged, the undo returns to 100,
  // and a removed layer has no x.
  const endings: [string, () => unknown, x?: number][] = [
    ['the window loses the pointer', () => window.dispatchEvent(new Event('blur')), 130],
    ['an undo', () => editor().loadSnapshot(before), 100],
    ['the layer is removed', () => editor().removeLayer('picture')],
  ];
  for (const [how, end, x] of endings) {
    // Every round starts from the same picture at x 100, whatever the round before did to it.
    editor().loadSnapshot(before);
    await move(200, 100);
    await press();
    await move(230, 185);
    expect(isLayerBarHidden(editor()), how).toBe(true);
    end();
    // The array itself is compared below, not its content, so a late move may not even write equal
    // layers to the store.
    const layersAfter = editor().layers;
    await move(260, 200);
    expect(editor().layers, how).toBe(layersAfter);
    // The button is still down after the drag has ended. It must be released before the next round
    // can press again.
    await release();
    expect(editor(), how).toMatchObject({ isTransforming: false, snapGuidesX: [], snapGuidesY: [] });
    // For the removed layer both sides are undefined, because the expression stops at the missing
    // x.
    expect(layerOf('picture')?.x, how).toEqual(x && near(x));
  }
});

test('at 200 percent, dragging a corner of a rotated picture keeps the opposite corner in place', async () => {
  const { store, editor, layerOf, scrollBox, move, cursor } = await openCanvas(
    [pictureLayer({ x: 150, y: 200, rotation: 30, scale: 0.8 })],
    200,
  );
  scrollBox.scrollTo(scrollBox.scrollWidth, scrollBox.scrollHeight);
  // Gives where a point of the picture's own area appears on the canvas, after rotation and scale.
  // It reads the current layer, so the same call gives the new place of a corner after resizing.
  const corner = (x: number, y: number) => drawnPoint(layerOf('picture'), { x, y }, editor().canvasSize);
  store.getState().selectLayer(layerOf('picture'));
  const opposite = corner(0, 0);
  // The picture's own area is 200 by 100, so this is the corner diagonally opposite (0, 0).
  const pulled = corner(200, 100);

  await move(pulled.x, pulled.y);
  // The handle appears only after the selection is drawn, hence the polling. The rotation by 30
  // degrees turns the resize direction: an unrotated corner shows a diagonal cursor, as in the
  // next test.
  await expect.poll(cursor).toBe('ns-resize');
  await press();
  await move(pulled.x + 20, pulled.y + 20);
  expect(editor().isResizing).toBe(true);
  expect(layerOf('picture').scale).toBeGreaterThan(0.85);
  expect(corner(0, 0)).toEqual({ x: near(opposite.x), y: near(opposite.y) });
  // The pointer is not above the handle any more, but the cursor stays until the drag ends.
  expect(cursor()).toBe('ns-resize');
  await release();
  expect(editor().isResizing).toBe(false);
});

test('the cursor is updated when something changes under a mouse that does not move', async () => {
  const { editor, layerOf, move, cursor, scrollBox } = await openCanvas(
    [textLayer({ x: 20, y: 20, content: '<p>茶湯茶湯</p>' }), pictureLayer({ x: 60, y: 40 })],
    200,
  );
  // This is the corner of the picture, above the text.
  await move(61, 41);
  // The mouse is not moved again from here on. Every later cursor must come from the change
  // itself.
  expect(cursor()).toBe('move');
  editor().selectLayer(layerOf('picture'));
  // Selecting puts a handle on the corner at (60, 40), which is then on top of the picture under
  // the mouse.
  await expect.poll(cursor).toBe('nwse-resize');
  editor().removeLayer('picture');
  // With the picture and its handle gone, the text below is what the mouse points at.
  await expect.poll(cursor).toBe('pointer');
  const { scrollTop } = scrollBox;
  scrollBox.scrollBy(0, 200);
  await expect.poll(cursor).toBe('');
  scrollBox.scrollTo(0, scrollTop);
  await expect.poll(cursor).toBe('pointer');
});

test('a left handle of the canvas adds space on the left, and the layers stay where they are on the screen', async () => {
  const moved = drawingLayer([100, 300, 150, 300], {
    x: 30,
    contentBounds: { x: 95, y: 295, width: 60, height: 10 },
  });
  const { editor, layerOf, move, moveTo, clientOf, cursor } = await openCanvas([pictureLayer(), moved], 50);
  editor().toggleCanvasMode();
  await move(0, 200);
  await expect.poll(cursor).toBe('ew-resize');
  await press();
  // The window position is taken before the drag, because the canvas grows during it and the same
  // canvas point would then be elsewhere in the window.
  const from = clientOf({ x: 0, y: 200 });
  await moveTo({ x: from.x - 50, y: from.y + 30 });
  // The canvas stays centred, so the handle is not under the pointer.
  expect(cursor()).toBe('ew-resize');
  await release();
  // At 50 percent, 50 window pixels are 100 canvas units, so the width grows from 400 to 500. The
  // 30 pixels downwards have no effect on a left handle.
  expect(editor()).toMatchObject({ canvasSize: { width: 500, height: 400 }, toolMode: 'CANVAS' });
  // The 100 units are added on the left, so everything must shift by 100 to stay in place: the
  // picture from 100 to 200.
  expect(layerOf('picture').x).toBe(200);
  const drawn = drawnPoints(layerOf('drawing') as DrawingLayer, editor().canvasSize);
  // The first point is at 100 in the line, plus the layer's offset of 30 and the added 100, which
  // gives 230. The second is 150 + 30 + 100 = 280.
  expect(drawn).toEqual([expect.objectContaining({ x: 230 }), expect.objectContaining({ x: 280 })]);
  // The canvas is now 250 pixels wide instead of 200, so its left edge moved by only 25 of the
  // pointer's 50 pixels. After the release nothing holds the resize cursor.
  await expect.poll(cursor).toBe('');
});

test('a touch on a layer drags it, and a touch elsewhere scrolls', async () => {
  const { editor, layerOf, clientOf, scrollBox } = await openCanvas(
    [pictureLayer({ id: 'locked', x: 0, y: 200, isLocked: true }), pictureLayer({ x: 0, y: 0 })],
    200,
  );
  scrollBox.scrollTo(0, 0);
  // Swipes up by 60 window pixels in three steps. The start is converted once, so that scrolling
  // during the swipe does not change the path of the finger.
  const swipe = async (x: number, y: number) => {
    const from = clientOf({ x, y });
    await touch('touchStart', from);
    for (const distance of [20, 40, 60]) await touch('touchMove', { x: from.x, y: from.y - distance });
    await touch('touchEnd');
  };

  await swipe(100, 80);
  // At 200 percent, 60 pixels upwards are 30 canvas units.
  expect(layerOf('picture').y).toEqual(near(-30));
  expect(scrollBox.scrollTop).toBe(0);

  // A second finger neither ends the drag nor moves the layer.
  const [first, second] = [clientOf({ x: 50, y: 30 }), clientOf({ x: 150, y: 30 })];
  await touch('touchStart', first);
  await touch('touchMove', { x: first.x + 20, y: first.y });
  await touch('touchStart', { x: first.x + 20, y: first.y }, second);
  await touch('touchMove', { x: first.x + 20, y: first.y }, { x: second.x + 90, y: second.y });
  // The first finger moved 20 pixels, which is 10 units. The 90 pixels of the second finger must
  // not count.
  expect(layerOf('picture').x).toEqual(near(10));
  await touch('touchMove', { x: first.x + 40, y: first.y }, { x: second.x + 90, y: second.y });
  expect(layerOf('picture').x).toEqual(near(20));
  await touch('touchCancel');
  await expect.poll(() => isLayerBarHidden(editor())).toBe(false);

  editor().enterDrawingMode();
  // This swipe starts on no layer, so only the drawing mode can keep the canvas from scrolling.
  await swipe(100, 180);
  expect(scrollBox.scrollTop).toBe(0);
  editor().selectTool();
  // The touch is beside the line that was drawn.
  await swipe(180, 180);
  await expect.poll(() => scrollBox.scrollTop).toBeGreaterThan(20);
  // The locked layer starts at y 200, just below where the swipe began, and is not dragged.
  expect(layerOf('locked').y).toBe(200);

  // A stylus hovers before it touches the screen, and dragging with it then does not scroll.
  const hover = async (x: number, y: number) => {
    const point = pagePointOf(clientOf({ x, y }));
    await cdp().send('Input.dispatchMouseEvent', { type: 'mouseMoved', pointerType: 'pen', ...point });
    return getComputedStyle(document.querySelector('.konvajs-content')!).touchAction;
  };
  editor().updateLayer('picture', { x: 200, y: 150 });
  // The moved picture has to be drawn before the stage can find it under the stylus.
  await nextFrames();
  // The picture now starts at (200, 150), so the first point is on it and the second is just
  // outside of its corner.
  expect([await hover(250, 180), await hover(190, 140)]).toEqual(['none', 'auto']);
});
