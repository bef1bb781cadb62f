/*
 * Drives the image editor store through its actions and compares the state that results, without
 * drawing anything. Each test opens its own store, so no selection, zoom or canvas size carries
 * over. Gestures follow one pattern: a start action returns an object or null, `move` is called
 * with positions or distances, and `end` finishes. Where rotation or scale matters, the tests
 * compare points as they appear on the canvas, because the stored `x` and `y` may have to change
 * for a corner to stay in place. The box of a text comes from a function that the test passes in.
 */
import type { Handle, Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { DrawingLayer, Layer, TextLayer } from '@velmora/core/media-editor/image-editor/layer';
import { NO_TEXT_BOX } from '@velmora/core/media-editor/image-editor/layer-box';
import { LINE_BREAK, textRunsOf } from '@velmora/core/media-editor/image-editor/text-runs';
import {
  drawingLayer,
  drawnPoint,
  drawnPoints,
  pictureLayer,
  textLayer,
} from '@velmora/test-kit/media-editor/image-layers';
import { describe, expect, test } from 'vitest';
import { createImageEditorStore } from './image-editor-store';
import { selectedLayerOf } from './layer-changes';
import { isLayerBarHidden } from './transform-slice';
import { typedLayerIdOf } from './typed-layer-id';

/** An editor with these layers, from bottom to top. */
function openEditor(...layers: Layer[]) {
  // The layers are put straight into the state instead of through `addLayer`, which would also
  // select them and activate a tool. A test that needs a selection has to make it itself.
  const store = createImageEditorStore();
  store.setState({ layers });
  // Looks the layer up again at each call, because an edit replaces the layer object and a kept
  // one would show old values. The cast hides that the result is undefined for an unknown id.
  const layerOf = <Kind extends Layer = Layer>(id: string) =>
    store.getState().layers.find((layer) => layer.id === id) as Kind;
  // `editor` is `getState` itself, so `editor()` gives the state of that moment. A stored result
  // would not show later changes.
  return { store, editor: store.getState, layerOf };
}

/** Counts the changes of `layers` and `canvasSize`, by which auto-save and undo notice an edit. */
function editsOf({ store }: ReturnType<typeof openEditor>, act: () => void): number {
  // A store change that replaces both objects at once counts as one edit. Changes of the
  // selection, the tool or the zoom count as none, so a result of 0 does not mean that the state
  // stayed the same.
  let edits = 0;
  const stop = store.subscribe((state, before) => {
    if (state.layers !== before.layers || state.canvasSize !== before.canvasSize) edits += 1;
  });
  // The store calls its listeners synchronously, so the count is complete as soon as `act`
  // returns.
  act();
  stop();
  return edits;
}

describe('adding, selecting and changing layers', () => {
  test('adding or selecting a layer activates its tool', () => {
    const { editor } = openEditor();
    editor().addLayer(pictureLayer());
    expect(editor()).toMatchObject({ toolMode: 'IMAGE', selectedLayerId: 'picture' });
    editor().addTextLayer();
    const text = selectedLayerOf(editor())!;
    expect(editor()).toMatchObject({ toolMode: 'TEXT_EDIT', editingTextLayerId: text.id });
    expect(text).toMatchObject({ x: 174, y: 230 });
    editor().enterDrawingMode();
    const drawing = selectedLayerOf(editor())!;
    expect(editor()).toMatchObject({ toolMode: 'DRAWING', editingTextLayerId: null });
    editor().enterDrawingMode();
    // The second call finds a drawing already selected and adds no other. The three layers are the
    // picture, the text and one drawing.
    expect(editor().layers).toHaveLength(3);

    // Selecting a drawing must not activate the pen, because drawing on a rotated layer would move it.
    editor().selectLayer(drawing);
    expect(editor().toolMode).toBe('DRAWING_SELECT');
    editor().selectLayer(text);
    expect(editor().toolMode).toBe('TEXT_SELECT');
    editor().toggleCanvasMode();
    expect(editor()).toMatchObject({ toolMode: 'CANVAS', selectedLayerId: null });
    // Clicking beside the layers does not leave the canvas mode. Toggling it a second time does.
    editor().deselect();
    expect(editor().toolMode).toBe('CANVAS');
    editor().toggleCanvasMode();
    expect(editor().toolMode).toBe('SELECT');
  });

  // The actions take the accessor instead of a state, because they run twice in each case, at
  // different moments.
  test.each<[string, (editor: ReturnType<typeof openEditor>['editor']) => void]>([
    ['hiding', (editor) => editor().updateLayer('text', { isVisible: false })],
    ['locking', (editor) => editor().toggleLayerLock('text')],
    ['removing', (editor) => editor().removeLayer('text')],
  ])('%s a text that is being edited deselects it in a single change', (_, act) => {
    const opened = openEditor(textLayer(), pictureLayer());
    const { editor } = opened;
    editor().editTextFromPanel('text');
    expect(editor().toolMode).toBe('TEXT_EDIT');
    // The action also ends the typing and the selection, yet `layers` may be replaced just once.
    // Otherwise the history and auto-save would be told of more than one edit.
    expect(editsOf(opened, () => act(editor))).toBe(1);
    expect(editor()).toMatchObject({
      toolMode: 'SELECT',
      selectedLayerId: null,
      editingTextLayerId: null,
      textToolbarLayerId: null,
    });
    // Hiding, locking or removing a layer that is not selected keeps the selection.
    editor().selectLayer(pictureLayer());
    // The same action runs again on the same id: the text is hidden once more, its lock is toggled
    // back, or its id is no longer found. In each case the picture stays selected.
    act(editor);
    expect(editor().selectedLayerId).toBe('picture');
  });

  test('a text that is locked or hidden cannot be edited', () => {
    const { editor } = openEditor(
      textLayer({ id: 'a', isLocked: true }),
      textLayer({ id: 'b', isVisible: false }),
    );
    // The third id belongs to no layer, as can happen when a layer has been removed in the
    // meantime.
    for (const id of ['a', 'b', 'missing']) {
      editor().editTextFromPanel(id);
      editor().openText(id);
      // The id is selected although the text cannot be opened, even if no layer has it. Code that
      // reads `selectedLayerId` must therefore cope with an id that finds nothing.
      expect(editor()).toMatchObject({ toolMode: 'SELECT', selectedLayerId: id, textToolbarLayerId: null });
      editor().writeTextContent('<p>x</p>');
    }
    expect(editor().layers[0]).toMatchObject({ content: '<p>茶</p>' });
  });

  test('the Delete key removes the selected layer, unless it is locked or its text is being edited', () => {
    const { editor, layerOf } = openEditor(textLayer(), pictureLayer({ isLocked: true }));
    editor().toggleLayerList();
    // Nothing is selected yet. The next two attempts fail for other reasons: the picture is
    // locked, and then the text is being typed in, where the key has to delete letters.
    expect(editor().removeSelectedByKey()).toBe(false);
    editor().selectLayer(layerOf('picture'));
    expect(editor().removeSelectedByKey()).toBe(false);
    editor().editTextFromPanel('text');
    expect(editor().removeSelectedByKey()).toBe(false);
    // Leaves the typing first, so that the text is afterwards selected without being edited.
    editor().selectTool();
    editor().selectLayer(layerOf('text'));
    expect(editor().removeSelectedByKey()).toBe(true);
    // The list stays open while the picture is left, and closes with the removal of the last
    // layer.
    expect(editor().layerListOpen).toBe(true);
    editor().removeLayer('picture');
    expect(editor().layerListOpen).toBe(false);
  });

  test('only changes of the design count as an edit', () => {
    const opened = openEditor(pictureLayer(), textLayer());
    const { editor, layerOf } = opened;
    // These calls change nothing in the design, for different reasons: the target is missing, the
    // width is already 500, the square canvas already fits 1:1, the drag never moves and no stroke
    // is open. An action that stored equal values in new objects would be counted here.
    const quiet = () => {
      editor().moveLayer('picture', 'missing');
      editor().selectLayer(layerOf('picture'));
      editor().toggleLayerList();
      editor().setZoom(150);
      editor().typeCanvasSize('width', '500');
      editor().setAspectRatioMode('1:1');
      editor().startLayerDrag('picture', NO_TEXT_BOX)!.end();
      editor().endStroke();
    };
    expect(editsOf(opened, quiet)).toBe(0);
    const text = layerOf('text');
    expect(editsOf(opened, () => editor().updateLayer('picture', { opacity: 0.5 }))).toBe(1);
    // Compares by identity: changing the picture must keep the object of the text, not just its
    // values.
    expect(layerOf('text')).toBe(text);
  });

  test('a snapshot restores everything, with nothing selected', () => {
    const { editor } = openEditor(pictureLayer(), textLayer(), drawingLayer([100, 100, 150, 150]));
    editor().typeCanvasSize('width', '800');
    editor().editTextFromPanel('text');
    // Going through JSON shows that the snapshot survives being stored as text. Properties that
    // are undefined get lost on the way, which `toEqual` does not count as a difference.
    const data = JSON.parse(JSON.stringify(editor().snapshot()));
    editor().clearEditor();
    // Clearing also resets the width from 800 to 500, so the 800 found later can only come from
    // the snapshot.
    expect(editor()).toMatchObject({ layers: [], canvasSize: { width: 500, height: 500 } });
    editor().loadSaved(data);
    expect(editor().snapshot()).toEqual(data);
    expect(editor()).toMatchObject({
      toolMode: 'SELECT',
      selectedLayerId: null,
      editingTextLayerId: null,
      canvasSize: { width: 800, height: 500 },
    });
  });
});

describe('drawing with the pen', () => {
  // With a single point the loop does nothing, and the stroke is just started and ended.
  const stroke = (editor: ReturnType<typeof openEditor>['editor'], ...points: Point[]) => {
    expect(editor().startStroke(points[0]!)).toBe(true);
    for (const point of points.slice(1)) editor().extendStroke(point);
    editor().endStroke();
  };

  test('draws and erases only in the selected drawing', () => {
    const { editor } = openEditor(pictureLayer());
    // No drawing is selected yet, so the stroke is refused instead of creating a layer.
    expect(editor().startStroke({ x: 1, y: 1 })).toBe(false);
    editor().enterDrawingMode();
    // The eraser is off here, so this sets the brush. The erasing line below therefore still has
    // the eraser's own width of 10.
    editor().setPenSize(20);
    editor().setBrushColour('#ff0000');
    stroke(editor, { x: 30, y: 40 }, { x: 60.246, y: 40 });
    editor().toggleEraser();
    stroke(editor, { x: 50, y: 0 }, { x: 50, y: 80 });
    // The stroke has already ended, so this point must not be added to the last line.
    editor().extendStroke({ x: 400, y: 400 });
    // Coordinates are rounded to two decimals, so 60.246 becomes 60.25. The bounds add half the
    // brush width on each side: x from 30 - 10 to 60.25 + 10 gives 20 and a width of 50.25, and y
    // from 40 - 10 to 40 + 10 gives 30 and a height of 20. The erasing line runs from y 0 to 80
    // but does not enlarge them.
    expect(selectedLayerOf(editor())).toMatchObject({
      lines: [
        { points: [30, 40, 60.25, 40], width: 20, colour: '#ff0000', isEraser: false },
        { points: [50, 0, 50, 80], width: 10, isEraser: true },
      ],
      contentBounds: { x: 20, y: 30, width: 50.25, height: 20 },
    });
    expect(editor()).toMatchObject({ brushSize: 20, eraserSize: 10, isDrawing: false });
  });

  test('a drawing keeps its visible position when the canvas size is typed smaller and larger again', () => {
    const { editor, layerOf } = openEditor();
    editor().enterDrawingMode();
    const { id } = selectedLayerOf(editor())!;
    stroke(editor, { x: 220, y: 140 }, { x: 420, y: 240 });
    // The rotation, the scale and the offset make the visible position depend on more than the
    // points, so keeping the points alone would not pass.
    editor().updateLayer(id, { rotation: 35, scale: 1.4, x: 20 });
    // Reads both the layer and the canvas size at each call, because typing a size can change
    // either.
    const drawn = () => drawnPoints(layerOf<DrawingLayer>(id), editor().canvasSize);
    const before = drawn();
    // While typing "1200", the size is "120" for a moment, at which nothing of the drawing is visible.
    for (const typed of ['300', '120', '1200']) {
      // The widths follow one another on the same drawing, while `before` stays the position at
      // 500. An error made at 300 or 120 would thus still show at 1200.
      editor().typeCanvasSize('width', typed);
      for (const [at, { x, y }] of drawn().entries()) {
        expect(x).toBeCloseTo(before[at]!.x);
        expect(y).toBeCloseTo(before[at]!.y);
      }
    }
  });
});

describe('moving, resizing and rotating layers', () => {
  test('a drag selects the layer at once, but only moves it after a minimum distance, and snaps', () => {
    const { editor, layerOf } = openEditor(pictureLayer(), pictureLayer({ id: 'other', x: 340, y: 300 }));
    editor().setZoom(200);
    // At a zoom of 200 percent, a distance in the window is twice that on the canvas.
    const drag = editor().startLayerDrag('picture', NO_TEXT_BOX)!;
    expect(editor().selectedLayerId).toBe('picture');
    drag.move(3, -3, false);
    // Three pixels are below the minimum distance, so the picture stays at 100 and the layer bar
    // stays visible.
    expect([layerOf('picture').x, isLayerBarHidden(editor())]).toEqual([100, false]);
    // The right side of the dragged picture, at 300, is near the left side of the other layer.
    drag.move(84, 60, false);
    // 84 pixels in the window are 42 on the canvas, which puts the right side at 342. That is 2
    // away from 340, so x becomes 140 instead of 142. Vertically, 60 pixels move y from 50 to 80,
    // where nothing is near.
    expect(layerOf('picture')).toMatchObject({ x: 140, y: 80 });
    expect(editor()).toMatchObject({
      snapGuidesX: [{ position: 340, type: 'layer' }],
      snapGuidesY: [],
      isTransforming: true,
    });
    drag.move(84, 60, true);
    // Each distance counts from the start of the drag, not from the last position. With snapping
    // off, x is 100 + 42, without a trace of the earlier snap.
    expect(layerOf('picture').x).toBe(142);
    drag.move(100, 298, false);
    // 298 pixels are 149 on the canvas, so y is 199 and the middle of the picture is at 249, next
    // to the middle of the canvas at 250. The bottom at 299 is just as near to the other layer at
    // 300, but the canvas line is the one reported.
    expect(editor().snapGuidesY).toEqual([{ position: 250, type: 'canvas' }]);
    drag.end();
    expect(editor()).toMatchObject({ toolMode: 'SELECT', snapGuidesX: [], isTransforming: false });
  });

  test('a click activates the tool of the layer, and a second one edits a text', () => {
    const { editor } = openEditor(
      pictureLayer(),
      textLayer(),
      drawingLayer([1, 1]),
      pictureLayer({ id: 'locked', isLocked: true }),
    );
    // Starting and ending a drag without a move is what the store sees of a click.
    const tap = (id: string) => {
      editor().startLayerDrag(id, NO_TEXT_BOX)?.end();
      return editor().toolMode;
    };
    // The order matters, because the taps share one editor: the second tap on the text opens it
    // only because the first has selected it.
    expect(['picture', 'drawing', 'text', 'text'].map(tap)).toEqual([
      'IMAGE',
      'DRAWING_SELECT',
      'TEXT_SELECT',
      'TEXT_EDIT',
    ]);
    // The text is still open for typing after the last tap, so it cannot be dragged. A refused
    // drag leaves the selection as it was.
    expect(editor().startLayerDrag('text', NO_TEXT_BOX)).toBeNull();
    expect(editor().startLayerDrag('locked', NO_TEXT_BOX)).toBeNull();
    expect(editor().startMoveHandle('locked', NO_TEXT_BOX)).toBeNull();
    expect(editor().selectedLayerId).toBe('text');
    tap('picture');
    expect(editor().editingTextLayerId).toBeNull();

    // Dragging selects a layer, but does not activate its tool.
    const drag = editor().startLayerDrag('text', NO_TEXT_BOX)!;
    // Goes beyond the minimum distance, so that `end` does not treat the gesture as a click. The
    // tool is still that of the picture tapped before.
    drag.move(30, 30, true);
    drag.end();
    expect(editor()).toMatchObject({ toolMode: 'IMAGE', selectedLayerId: 'text' });
  });

  test('a drag of another text ends the typing in the first, so that the toolbar does not go on changing it', () => {
    const { editor } = openEditor(textLayer({ id: 'typed' }), textLayer({ id: 'dragged' }));
    editor().openText('typed');
    const drag = editor().startLayerDrag('dragged', NO_TEXT_BOX)!;
    drag.move(30, 30, true);
    drag.end();
    expect(editor()).toMatchObject({
      selectedLayerId: 'dragged',
      editingTextLayerId: null,
      textToolbarLayerId: null,
    });
  });

  /** The corners of a picture by the names of their handles, in the coordinates of the canvas. */
  const cornerOf = (layer: Layer, name: Handle): Point => {
    const { width, height } = layer as ReturnType<typeof pictureLayer>;
    // A handle is named by the sides it touches. For a picture of 200 by 100, `ne` gives x 200 and
    // y 0, while `e` gives x 200 and y 50, because it names neither top nor bottom. These are
    // positions in the unscaled, unturned box, which `drawnPoint` then places on the canvas.
    const along = (far: string, near: string, length: number) =>
      name.includes(far) ? length : name.includes(near) ? 0 : length / 2;
    return { x: along('e', 'w', width), y: along('s', 'n', height) };
  };
  const OPPOSITE = { nw: 'se', ne: 'sw', sw: 'ne', se: 'nw', n: 's', s: 'n', w: 'e', e: 'w' } as const;

  // Eight handles, three rotations and two scales make 48 cases. A mistake in the order of turning
  // and scaling would not show at rotation 0.
  test.each(
    (['nw', 'ne', 'sw', 'se', 'n', 'e', 's', 'w'] as const).flatMap((handle) =>
      [0, 30, -120].flatMap((rotation) => [0.5, 2].map((scale) => [handle, rotation, scale] as const)),
    ),
  )(
    'resizing a picture by the handle %s, turned by %i at scale %d, keeps the opposite corner in place',
    (handle, rotation, scale) => {
      const { editor, layerOf } = openEditor(pictureLayer({ rotation, scale }));
      const size = editor().canvasSize;
      const drawn = (name: Handle) =>
        drawnPoint(layerOf('picture'), cornerOf(layerOf('picture'), name), size);
      const [pulled, opposite] = [drawn(handle), drawn(OPPOSITE[handle])];
      // The middle between both handles is the centre of the picture before the resize, and the
      // pointer positions below are measured from it.
      const middle = { x: (pulled.x + opposite.x) / 2, y: (pulled.y + opposite.y) / 2 };

      const resize = editor().startResize('picture', handle, pulled, { x: 0, y: 0 }, NO_TEXT_BOX)!;
      // Moves the handle outwards, and then back beyond the opposite side.
      for (const far of [1.3, 2, 0.8, -3]) {
        // A factor of 1 is the original handle and -1 the opposite one. At 1.3 the distance from
        // the opposite handle is (1.3 + 1) / 2 = 1.15 times the original, and -3 lies well beyond
        // the opposite side.
        const at = { x: middle.x + far * (pulled.x - middle.x), y: middle.y + far * (pulled.y - middle.y) };
        resize.move(at, { x: 5, y: 6 }, true);
        const now = drawn(OPPOSITE[handle]);
        expect(now.x).toBeCloseTo(opposite.x);
        expect(now.y).toBeCloseTo(opposite.y);
        // The handle follows the pointer until the picture would turn inside out. At -3 it cannot,
        // and what still counts is that the opposite side has not moved.
        if (far > 0) {
          expect(drawn(handle).x).toBeCloseTo(at.x);
          expect(drawn(handle).y).toBeCloseTo(at.y);
        }
      }
      // This is measured after the pointer has gone to -3, so it shows the smallest size at which
      // the resize stops, instead of zero or a negative one.
      expect(Math.min(...Object.values(editor().resizeDimensions))).toBeGreaterThanOrEqual(20);
      resize.end();
      // The tooltip position is left at the last pointer position, since the flags already tell
      // that the resize is over.
      expect(editor()).toMatchObject({
        isTransforming: false,
        isResizing: false,
        resizeTooltipPos: { x: 5, y: 6 },
      });
    },
  );

  // Each entry starts a gesture and returns a function that makes one move of it. The test can
  // thus repeat the same move after the layers have been replaced under the running gesture.
  test.each<[string, (editor: ReturnType<typeof openEditor>['editor']) => () => void]>([
    ['drag', (editor) => dragStep(editor().startLayerDrag('picture', NO_TEXT_BOX)!)],
    ['move', (editor) => dragStep(editor().startMoveHandle('picture', NO_TEXT_BOX)!)],
    ['turn', (editor) => pointStep(editor().startRotate('picture', { x: 200, y: 100 }, FROM, FROM)!)],
    ['resize', (editor) => pointStep(editor().startResize('picture', 'se', FROM, FROM, NO_TEXT_BOX)!)],
    ['resize of the canvas', (editor) => dragStep(editor().startCanvasResize('w', NO_TEXT_BOX))],
  ])('layers that are restored or removed during a %s are not changed back by its next steps', (_, start) => {
    const opened = openEditor(pictureLayer());
    const { editor } = opened;
    const before = editor().snapshot();
    const step = start(editor);
    step();
    // Shows that the step really changes the design. Without this, a step that does nothing would
    // pass the checks below.
    expect(editor().snapshot()).not.toEqual(before);
    editor().loadSnapshot(before);
    // The restored picture has the same id as the dragged one, so finding it by id is not enough:
    // the gesture has to notice that the canvas is no longer the one it was changing.
    expect(editsOf(opened, step)).toBe(0);
    expect(editor().snapshot()).toEqual(before);

    const second = start(editor);
    // Here the gesture has not moved yet when its layer disappears, so its first step must also
    // leave the cleared canvas alone.
    editor().clearEditor();
    expect(editsOf(opened, second)).toBe(0);
  });
  // The table above uses these constants before they are declared. That works because it holds
  // functions that run with the tests, after the whole block has been evaluated. The point is the
  // bottom right corner of the picture.
  const FROM = { x: 300, y: 150 };
  const dragStep = (drag: { move(x: number, y: number, disableSnap: boolean): void }) => () =>
    drag.move(-70, 80, true);
  // Passes the flag to rotations as well, whose `move` takes two arguments and ignores the third.
  const pointStep = (drag: { move(at: Point, clientAt: Point, disableSnap: boolean): void }) => () =>
    drag.move({ x: 340, y: 260 }, FROM, true);

  test('the side of a picture snaps, and a text or a drawing has no handles at its sides', () => {
    const { editor, layerOf } = openEditor(pictureLayer(), textLayer(), drawingLayer([1, 1]));
    const resize = editor().startResize('picture', 'e', { x: 300, y: 100 }, { x: 0, y: 0 }, NO_TEXT_BOX)!;
    resize.move({ x: 496, y: 100 }, { x: 0, y: 0 }, false);
    // The pointer at 496 is 4 away from the edge of the canvas, so the right side goes to 500 and
    // the width becomes 500 - 100 = 400. The left side stays at 100.
    expect(layerOf('picture')).toMatchObject({ x: 100, width: 400 });
    expect(editor().snapGuidesX).toEqual([{ position: 500, type: 'canvas' }]);
    resize.end();
    // Supplies a size, so that the refusals below come from the handle and not from a missing
    // measurement.
    const measured = () => ({ width: 60, height: 40 });
    expect(editor().startResize('text', 'e', { x: 0, y: 0 }, { x: 0, y: 0 }, measured)).toBeNull();
    expect(editor().startResize('drawing', 'e', { x: 0, y: 0 }, { x: 0, y: 0 }, measured)).toBeNull();
  });

  // 3 and 87 degrees are 3 away from a right angle and snap, while 95.5 is 5.5 away and does not.
  // Angles beyond half a turn are wrapped, so 190 becomes -170. A snapped half turn keeps its
  // sign: 178 gives 180, but -177 gives -180.
  test.each([
    [3, 0],
    [87, 90],
    [178, 180],
    [-177, -180],
    [190, -170],
    [95.5, 95.5],
  ])('turning a picture by %d degrees sets its rotation to %d, snapped to right angles', (by, rotation) => {
    const { editor, layerOf } = openEditor(pictureLayer());
    const centre = { x: 200, y: 100 };
    const pointAt = (degrees: number) => ({
      x: centre.x + 50 * Math.cos((degrees * Math.PI) / 180),
      y: centre.y + 50 * Math.sin((degrees * Math.PI) / 180),
    });
    // Starts at 20 degrees instead of 0, because the turn is the difference between two pointer
    // angles. For the first case the pointer goes from 20 to 23, which counts as 3.
    const turn = editor().startRotate('picture', centre, pointAt(20), centre)!;
    turn.move(pointAt(20 + by), centre);
    expect(layerOf('picture').rotation).toBeCloseTo(rotation);
    turn.end();
    expect(isLayerBarHidden(editor())).toBe(false);
  });
});

describe('editing texts', () => {
  /** Measures a line of text whose letters are as wide as their font size. The margin is 4 on each side. */
  const wordsBox = ({ content, defaultFontSize }: TextLayer) => {
    // Makes a pair of letter count and font size for each piece of text. A line break yields an
    // empty list, which `flatMap` drops, and a piece without its own size takes that of the layer.
    const sizes = textRunsOf(content).flatMap(({ pieces }) =>
      pieces.flatMap((piece) =>
        piece === LINE_BREAK ? [] : [[piece.text.length, piece.fontSize ?? defaultFontSize] as const],
      ),
    );
    // All pieces are added up as a single line, so "Hello" at size 24 is 8 + 5 × 24 = 128 wide and
    // 8 + 36 = 44 high. At least one piece of text is needed, because the maximum of no sizes is
    // minus infinity.
    return {
      width: 8 + sizes.reduce((sum, [letters, size]) => sum + letters * size, 0),
      height: 8 + 1.5 * Math.max(...sizes.map(([, size]) => size)),
    };
  };
  const START = { x: 0, y: 0 };

  test.each([2, 0.5])('text scaled by %d keeps its size when the design is opened again', (factor) => {
    const { editor, layerOf } = openEditor(textLayer({ content: '<p>Hello</p><p></p>', x: 100, y: 100 }));
    editor().editTextFromPanel('text');
    const { width, height } = wordsBox(layerOf('text'));
    const scale = editor().startTextScale('text', 'se', START, wordsBox)!;
    // Scaling ends the typing, because the text editor would restore the old sizes.
    expect(editor()).toMatchObject({ editingTextLayerId: null, isScalingText: true, textScalePercent: 100 });
    scale.move({ x: 100 + factor * width, y: 100 + factor * height }, { x: 7, y: 8 }, true);
    expect(editor()).toMatchObject({ textScalePercent: factor * 100, textScaleTooltipPos: { x: 7, y: 8 } });
    scale.end();
    const scaled = layerOf<TextLayer>('text');
    // Scaling changes the font size and leaves `scale` at 1. For factor 2 the pointer asks for 256
    // instead of 128 and the size becomes 48. The box is then only 248 wide, because the margin
    // does not grow.
    expect(scaled).toMatchObject({ x: 100, y: 100, scale: 1, defaultFontSize: 24 * factor });

    const data = JSON.parse(JSON.stringify(editor().snapshot()));
    editor().loadSnapshot(data);
    expect(layerOf('text')).toEqual(scaled);
    // Programs that do not know `defaultFontSize` must show the same size.
    expect(wordsBox({ ...scaled, defaultFontSize: 24 })).toEqual(wordsBox(scaled));
  });

  test.each([0, 30])('the opposite corner stays in place while a text turned by %i is scaled', (rotation) => {
    const { editor, layerOf } = openEditor(textLayer({ content: '<p>春天</p>', x: 200, y: 200, rotation }));
    // A text layer has no stored width and height, so a picture with the measured size takes its
    // place, which `drawnPoint` can turn around the same centre.
    const corner = (across: boolean) => {
      const layer = layerOf<TextLayer>('text');
      const { width, height } = wordsBox(layer);
      const picture = pictureLayer({ x: layer.x, y: layer.y, rotation, width, height });
      return drawnPoint(picture, across ? { x: width, y: height } : START, editor().canvasSize);
    };
    const [pulled, opposite] = [corner(false), corner(true)];
    const scale = editor().startTextScale('text', 'nw', START, wordsBox)!;
    for (const far of [0.5, 1.7, 3]) {
      // The factor is measured from the fixed corner here, not from the middle as for pictures, so
      // it equals the scale of the text: 0.5 means 50 percent.
      const at = {
        x: opposite.x + far * (pulled.x - opposite.x),
        y: opposite.y + far * (pulled.y - opposite.y),
      };
      scale.move(at, START, true);
      // Just the fixed corner is checked. The pulled one does not meet the pointer exactly,
      // because the margin stays the same: half of 56 is 28, but two letters of size 12 take 32.
      expect(corner(true).x).toBeCloseTo(opposite.x);
      expect(corner(true).y).toBeCloseTo(opposite.y);
      expect(editor().textScalePercent).toBe(far * 100);
    }
  });

  test('a scaled text snaps with the box that it really occupies', () => {
    const { editor } = openEditor(textLayer({ content: '<p>春天來了</p>', x: 100, y: 100 }));
    // The text is 8 + 4 × 24 = 104 wide at first. The pointer at 251 asks for 151, about 1.45
    // times as much, which turns 24 into about 35.
    const scale = editor().startTextScale('text', 'se', START, wordsBox)!;
    // With a font size of 35, four letters end at 248, which is near enough to the middle of the canvas.
    scale.move({ x: 251, y: 164 }, START, false);
    expect(editor().snapGuidesX).toEqual([{ position: 250, type: 'canvas' }]);
    scale.move({ x: 251, y: 164 }, START, true);
    // The pointer has not moved, but each move sets the guides anew, so turning snapping off
    // removes the line.
    expect(editor().snapGuidesX).toEqual([]);
    scale.end();
    editor().toggleLayerLock('text');
    expect(editor().startTextScale('text', 'se', START, wordsBox)).toBeNull();
  });

  test('the component that draws the layers only learns which text is being edited', () => {
    const { store, editor } = openEditor(textLayer(), pictureLayer());
    const typed = typedLayerIdOf(store);
    const reported: (string | null)[] = [];
    // Reads the id when the report comes, so the list holds what a component would see at that
    // moment.
    const stop = typed.subscribe(() => reported.push(typed()));
    editor().setZoom(50);
    editor().openText('text');
    editor().writeTextContent('<p>茶湯</p>');
    editor().selectTool();
    stop();
    editor().openText('text');
    // Zooming and typing change the store but not the id, so they report nothing. The two entries
    // come from opening the text and from leaving it, and the last opening follows after `stop`.
    expect(reported).toEqual(['text', null]);
  });
});
