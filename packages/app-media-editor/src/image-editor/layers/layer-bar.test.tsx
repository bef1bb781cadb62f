/*
 * Tests the toolbar of the selected layer in a browser, with the real store and canvas. Each test
 * opens a canvas through openCanvas, sends touch or mouse input and reads the result from the
 * store. They cover drags that go on while the toolbar is hidden, presses that must not reach the
 * canvas, and double clicks on buttons that vanish after the first press.
 */
import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { Layer } from '@velmora/core/media-editor/image-editor/layer';
import { createImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-store';
import { byCss } from '@velmora/test-kit/by-css';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { canvasInput, press, release, touch } from '@velmora/test-kit/media-editor/canvas-input';
import { pictureLayer } from '@velmora/test-kit/media-editor/image-layers';
import { openMediaEditorPart } from '@velmora/test-kit/media-editor/open-media-editor-part';
import { near, resetMouseAfterEach } from '@velmora/test-kit/mouse';
import { tap } from '@velmora/test-kit/tap';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { EditorContext } from '../editor-context';
import { LayerGeometryProvider } from '../stage/layer-geometry-provider';
import { StageCanvas } from '../stage/stage-canvas';

const bar = byCss('[data-test="layer-bar"]');

/** Shows a canvas of 400 by 400 with the toolbar of the selected layer. */
async function openCanvas(layers: readonly Layer[]) {
  const store = createImageEditorStore();
  store.setState({ layers, canvasSize: { width: 400, height: 400 } });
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
    editor: store.getState,
    // This reads the store at each call, because a layer object from before a change may be
    // outdated. An unknown id gives undefined, in spite of the type.
    layerOf: (id: string) => store.getState().layers.find((layer) => layer.id === id)!,
  };
}

resetMouseAfterEach();

test('the handles of the toolbar rotate and move a layer while the toolbar is hidden', async () => {
  const { editor, layerOf, clientOf, moveTo } = await openCanvas([pictureLayer({ x: 100, y: 100 })]);
  editor().selectLayer(layerOf('picture'));
  await expectAccessible(bar);
  const middleOf = async (name: string): Promise<Point> => {
    const element = await byCss(`[data-test="${name}"]`).findElement();
    const { x, y, width, height } = element.getBoundingClientRect();
    return { x: x + width / 2, y: y + height / 2 };
  };

  // A touch keeps rotating the layer, although the handle is hidden.
  const handle = await middleOf('rotate-handle');
  const centre = clientOf({ x: 200, y: 150 });
  await touch('touchStart', handle);
  // This turns the handle's offset from the centre by a quarter, clockwise because y points down.
  // An offset of (0, 80) becomes (-80, 0), from below the centre to its left.
  const quarter = { x: centre.x - (handle.y - centre.y), y: centre.y + (handle.x - centre.x) };
  // The touch moves there in a straight line with three stops, and the toolbar must be hidden at
  // each of them.
  for (const step of [0.3, 0.7, 1]) {
    const along = (from: number, to: number) => from + step * (to - from);
    await touch('touchMove', { x: along(handle.x, quarter.x), y: along(handle.y, quarter.y) });
    await expect.element(bar).not.toBeVisible();
  }
  // This is read before the touch ends, so the store must already have the rotation during the
  // drag.
  expect(layerOf('picture').rotation).toBe(90);
  await touch('touchEnd');
  await expect.element(bar).toBeVisible();

  const grip = await middleOf('move-handle');
  await moveTo(grip);
  await press();
  await moveTo({ x: grip.x + 37, y: grip.y - 22 });
  await release();
  // The pointer moved by 37 and -22, which takes the layer from 100, 100 to 137, 78. The rotation
  // from before must not change the direction of the move.
  expect(layerOf('picture')).toMatchObject({ x: near(137), y: near(78) });
});

test('a press on the toolbar does not reach the layers below it', async () => {
  const under: string[] = [];
  const { editor, layerOf } = await openCanvas([
    pictureLayer({ x: 100, y: 100 }),
    pictureLayer({ id: 'below' }),
  ]);
  for (const type of ['pointerdown', 'mousedown', 'click']) {
    const handle = ({ target }: Event) => {
      if (target instanceof Element && target.closest('[data-test="image-editor-stage"]')) under.push(type);
    };
    // The capture phase on the document comes before the toolbar's own handlers, so stopping an
    // event there cannot hide it from this list. What counts is the target: an event is recorded
    // if it was sent to an element in the stage.
    document.addEventListener(type, handle, true);
    onTestFinished(() => document.removeEventListener(type, handle, true));
  }
  editor().selectLayer(layerOf('picture'));
  await expect.element(bar).toBeVisible();
  await page.getByRole('button', { name: '刪除' }).click({ button: 'right' });
  // Only the main button deletes, so both layers are still there after the right click.
  expect(editor().layers).toHaveLength(2);
  await tap(page.getByRole('button', { name: '刪除' }));
  expect(editor().layers.map(({ id }) => id)).toEqual(['below']);
  editor().selectLayer(layerOf('below'));
  await page.getByRole('button', { name: '鎖定' }).click();
  expect(layerOf('below').isLocked).toBe(true);
  // Locking a layer also ends its selection.
  expect(editor().selectedLayerId).toBe(null);
  expect(under).toEqual([]);
});

test('the second press of a double click on 刪除 or 鎖定 in the toolbar does not select the layer behind it', async () => {
  const { editor, move } = await openCanvas([
    pictureLayer({ id: 'below', height: 400 }),
    pictureLayer({ id: 'locked' }),
    pictureLayer({ id: 'deleted' }),
  ]);
  // The last layer in the array is on top, so the rounds go from the top down. Once the first
  // layer is deleted, the same point selects the one called locked.
  for (const [id, name] of [
    ['deleted', '刪除'],
    ['locked', '鎖定'],
  ] as const) {
    await move(200, 100);
    await press();
    await release();
    expect(editor().selectedLayerId).toBe(id);
    // The first press ends the selection and with it the toolbar, so the second one lands on
    // whatever is behind the button. It must not select a layer there.
    await page.getByRole('button', { name }).dblClick();
    expect(editor().selectedLayerId, name).toBe(null);
  }
  // The lock was toggled once. If the second press had counted too, isLocked would be false again.
  expect(editor().layers).toMatchObject([{ id: 'below' }, { id: 'locked', isLocked: true }]);

  // A new press beside the toolbar selects the layer behind it.
  await move(210, 110);
  await press();
  expect(editor().selectedLayerId).toBe('below');
});
