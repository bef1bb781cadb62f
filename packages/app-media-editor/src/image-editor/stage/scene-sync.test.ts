/*
 * Runs the scene sync on real Konva groups, but with layer kinds that only log their calls.
 * `write` replaces the layers and tells the sync, which compares layer objects by identity and
 * then makes, redraws, reorders or removes groups. The log is emptied whenever it is read, so a
 * test that skips a reading finds older entries in the next one. There is no stage: the tests look
 * at the groups and fire the mouse events by hand.
 */
import type { Layer } from '@velmora/core/media-editor/image-editor/layer';
import { createListeners } from '@velmora/core/async/listeners';
import { drawingLayer, pictureLayer, textLayer } from '@velmora/test-kit/media-editor/image-layers';
import Konva from 'konva';
import { expect, test } from 'vitest';
import type { LayerKind } from './layer-kind';
import { createSceneSync } from './scene-sync';

const CANVAS = { width: 500, height: 500 };

/** A scene with the test's layers, and the calls to their kinds. */
function openScene(first: readonly Layer[]) {
  const work: string[] = [];
  const cursors: (string | null)[] = [];
  const changes = createListeners();
  const stale = createListeners<[string]>();
  let layers = first;
  const kindOf = (cursor: string): LayerKind => ({
    cursor,
    make({ id }) {
      work.push(`make ${id}`);
      return new Konva.Group();
    },
    redraw: (_, { id }) => void work.push(`redraw ${id}`),
    settled: () => Promise.resolve(),
  });
  // Layers of the other types get no kind, so the sync must skip them without a group.
  const kinds: Partial<Record<Layer['type'], LayerKind>> = { IMAGE: kindOf('move'), TEXT: kindOf('pointer') };
  const scene = new Konva.Group();
  const sync = createSceneSync({
    konva: Konva,
    scene,
    kinds: { kindOf: ({ type }) => kinds[type], watch: stale.on },
    requestDraw: () => void work.push('draw'),
    setCursor: (cursor) => void cursors.push(cursor),
    source: {
      layers: () => layers,
      canvasSize: () => CANVAS,
      // The null size gives a text layer that has a kind but no box, which is the second reason
      // for not drawing a layer.
      textBox: (id) => (id === 'unmeasured' ? null : { width: 60, height: 40 }),
      subscribe: changes.on,
    },
  });
  return {
    scene,
    sync,
    cursors,
    tellStale: stale.tell,
    drawn: () => scene.getChildren().map((group) => group.id()),
    group: (id: string) => scene.findOne<Konva.Group>(`#${id}`)!,
    /** Returns the calls since the last time. */
    work: () => work.splice(0),
    write(next: readonly Layer[]) {
      layers = next;
      changes.tell();
    },
  };
}

test('only a changed layer is drawn, and a change of the order creates no group', () => {
  const [photo, words] = [pictureLayer({ id: 'photo' }), textLayer({ id: 'words' })];
  const scene = openScene([photo, words]);
  expect(scene.work()).toEqual(['make photo', 'make words', 'draw']);

  // The array is new, but the layer objects are the same, so not even a draw is requested.
  scene.write([photo, words]);
  expect(scene.work()).toEqual([]);

  const moved = { ...photo, x: 7, rotation: 90, scale: 2 };
  scene.write([moved, words]);
  expect(scene.work()).toEqual(['redraw photo', 'draw']);
  // The photo is rotated around its middle. Its size is 200 by 100.
  const corner = scene.group('photo').getTransform().point({ x: 0, y: 0 });
  // The middle is at x = 7 + 100 = 107. At scale 2 the corner is 200 left of it and 100 above it,
  // and the quarter turn changes that to 100 right and 200 above. So x is 107 + 100 = 207.
  expect([Math.round(corner.x), Math.round(corner.y)]).toEqual([207, -100]);

  // Both objects are unchanged, so the groups are only moved, which still needs a draw.
  scene.write([words, moved]);
  expect(scene.work()).toEqual(['draw']);
  expect(scene.drawn()).toEqual(['words', 'photo']);

  // A stale layer is redrawn although its object is the same.
  scene.tellStale('words');
  expect(scene.work()).toEqual(['redraw words', 'draw']);

  scene.sync.stop();
  scene.write([photo]);
  expect(scene.drawn()).toEqual([]);
  expect(scene.work()).toEqual([]);
});

test('a layer that cannot be drawn does not affect the others', () => {
  const later: Layer = {
    ...pictureLayer({ id: 'later' }),
    type: 'UNKNOWN',
    stored: { id: 'later', type: 'VIDEO' },
  };
  const words = textLayer({ id: 'words' });
  const scene = openScene([later, drawingLayer([0, 0]), textLayer({ id: 'unmeasured' }), words]);
  expect(scene.drawn()).toEqual(['words']);

  // If the type changes, the layer must be drawn anew, even with the same id.
  scene.write([later, pictureLayer({ id: 'words' })]);
  // The log still has the entries of the first drawing, so only the last two belong to this write.
  expect(scene.work().slice(-2)).toEqual(['make words', 'draw']);
  scene.write([{ ...later, id: 'words' }]);
  expect(scene.drawn()).toEqual([]);
  // Removing a group calls no kind, but the draw is needed to make it disappear.
  expect(scene.work()).toEqual(['draw']);
});

test('the cursor is that of the layer under the pointer, even after that layer is deleted', () => {
  const words = textLayer({ id: 'words', isLocked: true });
  const scene = openScene([pictureLayer({ id: 'photo', isVisible: false }), words]);
  expect(scene.group('photo').visible()).toBe(false);
  expect(scene.group('words').listening()).toBe(false);

  scene.group('photo').fire('mouseenter');
  scene.group('words').fire('mouseenter');
  // The photo is left after the words were entered. The sync ignores this, because the pointer
  // already belongs to the words, so no null comes between.
  scene.group('photo').fire('mouseleave');
  expect(scene.cursors).toEqual(['move', 'pointer']);
  // No `mouseleave` is fired here. The cursor is reset because the removal of the group counts as
  // leaving it.
  scene.write([]);
  expect(scene.cursors).toEqual(['move', 'pointer', null]);
});
