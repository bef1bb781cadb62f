/*
 * Tests drawing and erasing on the real stage with mouse, fingers and stylus. Each test fills a
 * fresh store, switches to the pen, sends input at canvas points, and then checks the recorded
 * lines or reads pixels from the two canvas elements: one shows the layers, the other the marks
 * such as the circle of the pen. A line stores its points as one flat list of x and y, so its
 * number of points is half the length of that list. Pixels are polled, since drawing follows the
 * store with a delay.
 */
import type { Layer } from '@velmora/core/media-editor/image-editor/layer';
import { createImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-store';
import { canvasInput, pagePointOf, press, release, touch } from '@velmora/test-kit/media-editor/canvas-input';
import { drawingLayer, pictureLayer } from '@velmora/test-kit/media-editor/image-layers';
import { openMediaEditorPart } from '@velmora/test-kit/media-editor/open-media-editor-part';
import { resetMouseAfterEach } from '@velmora/test-kit/mouse';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { EditorContext } from '../../editor-context';
import { StageCanvas } from '../stage-canvas';

/** Shows a canvas of 400 by 400. */
async function openCanvas(layers: readonly Layer[] = [], canvasZoom = 100) {
  const store = createImageEditorStore();
  store.setState({ layers, canvasSize: { width: 400, height: 400 }, canvasZoom });
  // Rendering the area below replaces this function with one that unmounts the stage while the
  // rest of the page stays.
  let leave = () => {};
  function Area() {
    const [isShown, show] = useState(true);
    leave = () => show(false);
    return <div className="flex h-full">{isShown && <StageCanvas />}</div>;
  }
  const { stores } = await openMediaEditorPart(
    <EditorContext value={{ store, persistence: null, history: null, editFiles: null }}>
      <Area />
    </EditorContext>,
    { tab: 'editor' },
  );
  const input = canvasInput(store);
  // The order in the document matters: the sheet of the layers comes before the sheet of the
  // marks.
  const [layersSheet, marksSheet] = document.querySelectorAll('canvas');
  // Reads one pixel of a sheet. The canvas point becomes a window position, then a distance from
  // the corner of the sheet, then device pixels: with a ratio of 2, a point 100 pixels from the
  // corner is read at 200.
  const colourIn = (sheet: HTMLCanvasElement) => (x: number, y: number) => {
    const [client, corner] = [input.clientOf({ x, y }), sheet.getBoundingClientRect()];
    const pixel = [
      (client.x - corner.x) * devicePixelRatio,
      (client.y - corner.y) * devicePixelRatio,
    ] as const;
    return [...sheet.getContext('2d')!.getImageData(...pixel, 1, 1).data];
  };
  return {
    ...input,
    editor: store.getState,
    write: store.setState,
    photo: stores.assets.getState().assets.find(({ id }) => id === 'asset-dawn')!.image_url!,
    // The variable is read at the time of the call, so this uses the function set by the latest
    // render.
    leave: () => leave(),
    lines: () => store.getState().layers.flatMap((layer) => (layer.type === 'DRAWING' ? layer.lines : [])),
    /** Returns red, green, blue and opacity at a point of the canvas. */
    colourAt: colourIn(layersSheet!),
    ringAt: colourIn(marksSheet!),
  };
}

resetMouseAfterEach();

test('a quick line keeps every move, and the photo below is unchanged where the line is erased', async () => {
  const { editor, photo, move, lines, colourAt, clientOf } = await openCanvas();
  editor().addLayer(pictureLayer({ src: photo, x: 0, y: 0, width: 400, height: 300 }));
  // An opaque pixel shows that the photo has loaded and is drawn. Its colour is only worth keeping
  // after that.
  await expect.poll(() => colourAt(200, 150)[3]).toBe(255);
  const own = colourAt(200, 150);

  editor().enterDrawingMode();
  editor().setBrushColour('#ff0000');
  await move(100, 150);
  await press();
  // All moves arrive before the next frame, and the browser combines them in one event.
  const moves = Array.from({ length: 40 }, (_, at) => ({ x: 105 + 5 * at, y: 150 + 20 * Math.sin(at) }));
  // The moves are sent without waiting for each other. Awaiting them one by one would give each
  // its own frame and not test combined events.
  await Promise.all(
    moves.map((point) =>
      cdp().send('Input.dispatchMouseEvent', {
        type: 'mouseMoved',
        button: 'left',
        buttons: 1,
        ...pagePointOf(clientOf(point)),
      }),
    ),
  );
  await release();
  // Forty moves give 80 numbers. More than 80 means that the point of the press is kept as well.
  expect(lines()[0]!.points.length).toBeGreaterThan(2 * moves.length);
  // The twentieth move is at about (200, 153), close enough for the width of the line to cover
  // this point.
  await expect.poll(() => colourAt(200, 150)).toEqual([255, 0, 0, 255]);

  editor().toggleEraser();
  editor().setPenSize(40);
  await move(200, 80);
  await press();
  await move(200, 220);
  await release();
  // The eraser is 40 wide and goes down along x 200, so it clears 180 to 220. The photo shows
  // again at 200, while the line at 170 stays red.
  await expect.poll(() => colourAt(200, 150)).toEqual(own);
  expect(colourAt(170, 150)).toEqual([255, 0, 0, 255]);
});

test('a line ends once when the pen is interrupted, and keeps what was drawn', async () => {
  const { editor, write, move, lines, leave } = await openCanvas();
  editor().enterDrawingMode();
  // Taken after the pen was chosen, so each round can start again with the same empty drawing
  // selected.
  const { layers, selectedLayerId } = editor();
  const before = editor().snapshot();
  // The number is how many lines should remain, one if it is left out. Leaving the editor has to
  // be last, because the stage is not shown again afterwards.
  const endings: [string, () => unknown, strokes?: number][] = [
    ['the window loses the pointer', () => window.dispatchEvent(new Event('blur'))],
    ['a key selects another tool', () => editor().selectTool()],
    [
      'an undo, after which the pen is still active',
      () => {
        editor().loadSnapshot(before);
        write({ toolMode: 'DRAWING', selectedLayerId });
      },
      0,
    ],
    ['the editor is left', leave],
  ];
  for (const [how, end, strokes = 1] of endings) {
    write({ layers, selectedLayerId, toolMode: 'DRAWING' });
    await move(100, 100);
    await press();
    await move(200, 150);
    expect(editor().isDrawing, how).toBe(true);
    // The length just before the interruption is what must remain. The move to (300, 300) after it
    // may not add a point.
    const drawn = lines()[0]!.points.length;
    end();
    await move(300, 300);
    expect(
      lines().map(({ points }) => points.length),
      how,
    ).toEqual(Array(strokes).fill(drawn));
    // The button is released only after the line has ended. This second ending must change
    // nothing, and it frees the button for the next round.
    await release();
    expect(editor().isDrawing, how).toBe(false);
    // Without its bounds, the drawing could not be selected on the canvas.
    expect(editor().layers[0], how).toMatchObject(
      strokes ? { contentBounds: { x: 75, y: 75 } } : before.layers[0]!,
    );
  }
});

test('the circle is as wide as the pen at every zoom, and stays around a mouse that does not move', async () => {
  const { editor, move, ringAt, cursor, scrollBox, moveTo, clientOf } = await openCanvas([], 200);
  editor().setPenSize(100);
  editor().setBrushColour('#ffffff');
  // The mouse moves before the pen is chosen and then rests, so the circle can only appear if its
  // position was remembered.
  await move(150, 100);
  expect(cursor()).toBe('');
  expect(ringAt(101, 100)[3]).toBe(0);
  editor().addDrawingLayer();
  // Choosing the pen hides the cursor at once, as the circle takes its place.
  expect(cursor()).toBe('none');
  // Checks the circle one unit inside its left and right edges and at its empty centre. For a pen
  // of 100 at x 150, the outline covers 100 to 102 on the left, so 101 is the middle of it.
  const expectRing = async (x: number, y: number, radius: number) => {
    await expect.poll(() => ringAt(x - radius + 1, y)).toEqual([255, 255, 255, 255]);
    expect([ringAt(x + radius - 1, y)[3], ringAt(x, y)[3]]).toEqual([255, 0]);
    // The circle is visible on a white canvas.
    expect(ringAt(x - radius - 0.5, y)[3]).toBeGreaterThan(20);
  };
  await expectRing(150, 100, 50);
  scrollBox.scrollBy(0, 60);
  // Scrolling by 60 pixels at 200 percent moves the canvas by 30 units under the mouse, from y 100
  // to 130.
  await expectRing(150, 130, 50);
  editor().setPenSize(60);
  await expectRing(150, 130, 30);

  const outside = clientOf({ x: -10, y: 130 });
  await moveTo(outside);
  await expect.poll(cursor).toBe('');
  expect(ringAt(5, 130)[3]).toBe(0);
  // After zooming, the canvas is under the mouse.
  editor().setZoom(240);
  // The mouse was 20 pixels beside the canvas. From 200 to 240 percent the canvas becomes 160
  // pixels wider and reaches it.
  await expect.poll(cursor).toBe('none');
});

test('fingers and a stylus can draw, and other touches do not disturb the line', async () => {
  const { editor, lines, clientOf, move, scrollBox } = await openCanvas([], 200);
  editor().enterDrawingMode();
  const at = (x: number, y: number) => clientOf({ x, y });
  const lengths = () => lines().map(({ points }) => points.length / 2);
  const { scrollTop } = scrollBox;

  await touch('touchStart', at(50, 50));
  await touch('touchMove', at(80, 90));
  // The mouse moves while a finger draws. It is another pointer, so it must not add a point.
  await move(20, 20);
  await touch('touchStart', at(80, 90), at(150, 50));
  await touch('touchMove', at(80, 90), at(150, 90));
  await touch('touchMove', at(90, 40), at(150, 90));
  await touch('touchEnd');
  // The three points are (50, 50), (80, 90) and (90, 40), all from the first finger. The second
  // finger adds nothing and starts no line of its own.
  expect([lengths(), scrollBox.scrollTop]).toEqual([[3], scrollTop]);

  // Sends a stylus event through the mouse input of the browser. The button counts as held for
  // every type except the release.
  const stylus = (type: string, x: number, y: number) =>
    cdp().send('Input.dispatchMouseEvent', {
      ...{ type: type as 'mouseMoved', pointerType: 'pen', button: 'left', clickCount: 1 },
      ...{ buttons: type === 'mouseReleased' ? 0 : 1, ...pagePointOf(at(x, y)) },
    });
  await stylus('mousePressed', 100, 100);
  await stylus('mouseMoved', 110, 120);
  // This finger comes down and lifts while the stylus draws. It must neither add points nor end
  // the line.
  await touch('touchStart', at(160, 160));
  await touch('touchMove', at(150, 150));
  await stylus('mouseMoved', 130, 120);
  await touch('touchEnd');
  await stylus('mouseReleased', 130, 120);
  expect(lengths()).toEqual([3, 3]);
  // The second last number is the x of the last point, which comes from the stylus and not from
  // the finger at 150.
  expect(lines()[1]!.points.at(-2)).toBeCloseTo(130, 0);
});

test('a press that draws nothing clears the selection of the drawing, unless it is on a layer', async () => {
  const { editor, write, lines, move } = await openCanvas([
    pictureLayer(),
    drawingLayer([], { isLocked: true }),
  ]);
  // Presses without moving in between and returns what is selected afterwards.
  const pressAt = async (x: number, y: number) => {
    await move(x, y);
    await press();
    await release();
    return editor().selectedLayerId;
  };
  const pen = { toolMode: 'DRAWING', selectedLayerId: 'drawing' } as const;
  write(pen);
  // The drawing is locked, so nothing is drawn, but the press is on the picture and the selection
  // stays.
  expect(await pressAt(150, 100)).toBe('drawing');
  // The same press on the empty canvas clears the selection, which also leaves the pen, as the
  // next check shows.
  expect(await pressAt(50, 300)).toBe(null);
  expect([editor().toolMode, lines()]).toEqual(['SELECT', []]);

  editor().toggleLayerLock('drawing');
  // The pen has to be set again, because the press beside the layers switched back to selecting.
  write(pen);
  expect(await pressAt(150, 100)).toBe('drawing');
  // Once the drawing is unlocked, a press without any movement is enough to leave a line.
  expect(lines()).toHaveLength(1);
  // Outside of the canvas the pen cannot draw even in an unlocked drawing, so this press clears
  // the selection too.
  expect(await pressAt(-5, 300)).toBe(null);
});
