/*
 * Checks which marks and toolbar a selected layer gets in each tool mode, where they sit and which
 * keys run a command. The table test feeds one layer and mode to three functions, so frame,
 * handles and toolbar are compared for the same state. The other tests call the functions directly
 * with small numbers, and no state is shared between them.
 */
import { drawingLayer, pictureLayer, textLayer } from '@velmora/test-kit/media-editor/image-layers';
import { expect, test } from 'vitest';
import { editorShortcutOf, isMacPlatform } from './editor-shortcuts';
import type { Layer, ToolMode } from './layer';
import { layerBarAnchorOf, layerBarShownOf } from './layer-bar';
import { NO_TEXT_BOX } from './layer-box';
import { CANVAS_HANDLES, canvasHandleAt, canvasHandleCursor, frameShownOf, handlesOf } from './marks';

const content = { x: 0, y: 0, width: 10, height: 10 };

// The handle string also fixes the drawing order: edges come before corners. At scale 0.39 a
// picture loses its edge handles but keeps its corners. A drawing without `contentBounds` has
// nothing visible, so it gets no frame.
test.each<[string, Layer, ToolMode, frame: boolean, handles: string, bar: boolean]>([
  ['picture', pictureLayer(), 'IMAGE', true, 'n e s w nw ne sw se', true],
  ['small picture', pictureLayer({ scale: 0.39 }), 'SELECT', true, 'nw ne sw se', true],
  ['picture', pictureLayer(), 'CANVAS', false, '', true],
  ['hidden picture', pictureLayer({ isVisible: false }), 'IMAGE', false, '', false],
  ['text', textLayer(), 'TEXT_SELECT', true, 'nw ne sw se', true],
  ['text', textLayer(), 'TEXT_EDIT', true, 'nw ne sw se', false],
  ['drawing', drawingLayer([1, 1], { contentBounds: content }), 'DRAWING_SELECT', true, '', true],
  ['drawing', drawingLayer([1, 1], { contentBounds: content }), 'DRAWING', false, '', false],
  ['erased drawing', drawingLayer([1, 1]), 'DRAWING_SELECT', false, '', false],
])('the frame, handles and toolbar of a %s (%#)', (_, layer, mode, frame, handles, bar) => {
  expect(frameShownOf(layer, mode)).toBe(frame);
  expect(
    handlesOf(layer, mode)
      .map(({ handle }) => handle)
      .join(' '),
  ).toBe(handles);
  expect(layerBarShownOf(layer, mode)).toBe(bar);
});

test('the cursor shows the direction in which a handle moves on the screen', () => {
  const cursorOf = (rotation: number) => handlesOf(pictureLayer({ rotation }), 'IMAGE')[0]!.cursor;
  // The first handle is `n`, at index 0 of the clockwise list. A turn of -45 gives step -1, which
  // wraps to 3, and 179 rounds to 4 steps, which is 0 again.
  expect([0, 90, -45, 179].map(cursorOf)).toEqual(['ns-resize', 'ew-resize', 'nwse-resize', 'ns-resize']);
  expect(canvasHandleCursor('sw')).toBe('nesw-resize');
  const places = CANVAS_HANDLES.map((handle) => canvasHandleAt(handle, { width: 200, height: 100 }));
  expect(places[0]).toEqual({ x: 100, y: 0 });
  expect(places.at(-1)).toEqual({ x: 200, y: 100 });
});

test('the toolbar is placed below a rotated layer', () => {
  const square = pictureLayer({ x: 0, y: 0, width: 100, height: 100, scale: 2, rotation: 45 });
  const anchor = layerBarAnchorOf(square, content, NO_TEXT_BOX)!;
  expect(anchor.x).toBeCloseTo(50);
  // Scaling keeps the centre at (50, 50) and makes the sides 200 long, so the lowest corner is
  // half a diagonal, 100√2, below the centre.
  expect(anchor.y).toBeCloseTo(50 + 100 * Math.SQRT2);
  // Without a measured text box there is nothing to place the toolbar at.
  expect(layerBarAnchorOf(textLayer(), content, NO_TEXT_BOX)).toBeNull();
});

test('the shortcuts for undo, redo and remove work on each system', () => {
  const shortcut = (keys: string, isMac = false) =>
    editorShortcutOf(
      {
        key: keys.split('+').at(-1)!,
        ctrlKey: keys.includes('Ctrl'),
        metaKey: keys.includes('Cmd'),
        shiftKey: keys.includes('Shift'),
      },
      isMac,
    );
  // Cmd does nothing outside a Mac, just as Ctrl+z does nothing on one.
  expect(['Ctrl+z', 'Ctrl+Shift+Z', 'Ctrl+y', 'Cmd+z', 'z'].map((keys) => shortcut(keys))).toEqual([
    'undo',
    'redo',
    'redo',
    null,
    null,
  ]);
  expect(['Cmd+z', 'Cmd+Shift+Z', 'Cmd+y', 'Ctrl+z'].map((keys) => shortcut(keys, true))).toEqual([
    'undo',
    'redo',
    null,
    null,
  ]);
  expect([shortcut('Delete'), shortcut('Ctrl+Backspace'), shortcut('Backspace', true)]).toEqual(
    Array(3).fill('remove'),
  );
  expect(['MacIntel', 'Win32', 'Linux x86_64'].map(isMacPlatform)).toEqual([true, false, false]);
});
