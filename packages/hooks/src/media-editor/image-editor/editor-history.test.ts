import type { EditFileVersion } from '@velmora/core/media-editor/image-editor/edit-file';
import type { EditorData } from '@velmora/core/media-editor/image-editor/layer';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { pictureLayer } from '@velmora/test-kit/media-editor/image-layers';
import { expect, test } from 'vitest';
import { createEditorHistory } from './editor-history';
import { createImageEditorStore } from './image-editor-store';

const canvasOf = (width: number): EditorData => ({
  canvas: { width, height: 500 },
  layers: [pictureLayer()],
});

/**
 * A design with four versions, opened at the newest. Version 4 is 400 wide, version 3 is 300 wide, and so on. `answer`
 * is the site's response to showing another version.
 */
async function openDesign({ answer = async () => true } = {}) {
  // The time is kept apart from the timers, so that a test can move it on without running a timer
  // that is due.
  const clock = { now: 0 };
  const timers = createHandTimers(0, () => clock.now);
  const store = createImageEditorStore();
  const editor = store.getState;
  const file = {
    list: ['4', '3', '2', '1'].map((id): EditFileVersion => ({ id, created_at: '' })),
    currentId: '4',
  };
  const asked: string[] = [];
  const pauses: boolean[] = [];
  const history = createEditorHistory({
    editor: store,
    timers,
    pauseAutoSave: (paused) => pauses.push(paused),
    versions: { read: () => file, setCurrent: (id) => void (file.currentId = id) },
    // Shows the new canvas at once, without saving or asking. `prepare` must return a function
    // here, not null.
    async replaceCanvas(prepare) {
      (await prepare())();
      return true;
    },
    async switchToVersion(id) {
      // Noted before the answer, so that requests that fail or are still waiting count too.
      asked.push(id);
      if (!(await answer())) return false;
      file.currentId = id;
      // The canvas is loaded before the history starts again from it. Version 3, for example,
      // gives a canvas 300 wide.
      editor().loadSaved(canvasOf(Number(id) * 100));
      history.getState().initialize(canvasOf(Number(id) * 100));
      return true;
    },
  });
  const steps = history.getState;
  steps().start();
  editor().loadSaved(canvasOf(400));
  steps().initialize(canvasOf(400));
  return {
    editor,
    steps,
    file,
    asked,
    pauses,
    timers,
    clock,
    width: () => editor().canvasSize.width,
    /** An edit, followed by the pause that makes it a step. */
    async edit(width: number) {
      editor().typeCanvasSize('width', `${width}`);
      // 300 ms is long enough to end a step, while changes 200 ms apart still belong together.
      await timers.pass(300);
    },
  };
}

test('a change after a pause is its own step, even if the browser is busy and reports it before the timer', async () => {
  const { steps, editor, width, clock } = await openDesign();
  editor().typeCanvasSize('width', '610');
  // Only the clock moves, so the timer for 610 has not run when 700 arrives. The step must come
  // from comparing times.
  clock.now += 300;
  editor().typeCanvasSize('width', '700');
  await steps().undo();
  expect(width()).toBe(610);
  await steps().undo();
  expect(width()).toBe(400);
});

test('several changes without a pause are one step, and a change after an undo deletes the steps that could be redone', async () => {
  const { steps, editor, width, edit, timers, pauses } = await openDesign();
  for (const each of [610, 620, 630]) {
    editor().typeCanvasSize('width', `${each}`);
    await timers.pass(200);
  }
  await edit(700);
  editor().typeCanvasSize('width', '800');
  // The pause after the last change has not ended yet, but it can already be undone.
  await steps().undo();
  // The steps are 400, 700 and 800. The changes to 610, 620 and 630 came 200 ms apart, and 700
  // came 200 ms after the last, so they all ended up in the step 700.
  expect([width(), steps().steps.length, steps().canRedo()]).toEqual([700, 3, true]);
  await steps().undo();
  // Auto-save is paused during the undo and goes on once replaying ends, 100 ms later.
  expect([width(), pauses.at(-1)]).toEqual([400, true]);
  await timers.pass(100);
  expect([steps().replaying, pauses.at(-1)]).toEqual([false, false]);
  await steps().redo();
  await timers.pass(400);
  // Still three steps, because a canvas shown by redo is not recorded as a new edit.
  expect([width(), steps().steps.length]).toEqual([700, 3]);
  // An edit right after an undo does not belong to it, and is undone by itself.
  await steps().undo();
  editor().typeCanvasSize('width', '750');
  // Does nothing, because the edit to 750 has already replaced the steps that could be redone.
  await steps().redo();
  expect(width()).toBe(750);
  await steps().undo();
  await timers.pass(400);
  await edit(900);
  expect(steps().steps.map(({ canvas }) => canvas.width)).toEqual([400, 900]);
  expect(steps().canRedo()).toBe(false);
});

test('when there are no more steps, undo shows the previous versions, and each of them is read only once', async () => {
  const { steps, width, edit, asked, file, editor, timers } = await openDesign();
  expect(steps().canRedo()).toBe(false);
  await steps().undo();
  expect([width(), file.currentId]).toEqual([300, '3']);
  await steps().redo();
  // Version 4 comes back without a request, so only version 3 was ever asked for.
  expect([width(), file.currentId, asked]).toEqual([400, '4', ['3']]);
  // A version of the site is not an edit, so it is not saved.
  expect(editor().loadedFromSite?.layers).toBe(editor().layers);

  await timers.pass(100);
  await edit(450);
  // Acts as if 450 had been saved as version 5. Going back to 400 is then a change against the
  // site, and no longer counts as loaded from it.
  file.list.unshift({ id: '5', created_at: '' });
  await steps().undo();
  expect(editor().loadedFromSite?.layers).not.toBe(editor().layers);
  file.list.unshift({ id: '6', created_at: '' });
  await steps().undo();
  // The way back leads past the newer versions to version 3, which is shown from memory.
  expect([width(), asked]).toEqual([300, ['3']]);
});

test('the oldest of fifty steps is dropped, and undo then continues with the versions', async () => {
  const { steps, edit } = await openDesign();
  for (let at = 0; at < 49; at += 1) await edit(1000 + at);
  // The opened canvas and 49 edits make fifty. One more edit drops the opened canvas, and the
  // position stays at the last index, 49.
  expect([steps().steps.length, steps().baseIsFirstStep]).toEqual([50, true]);
  await edit(2000);
  expect([steps().steps.length, steps().baseIsFirstStep, steps().at]).toEqual([50, false, 49]);
});

test('the pen keeps its drawing while strokes are undone, and is deselected when the drawing is removed', async () => {
  const { steps, editor, timers } = await openDesign();
  const strokes = () => editor().layers.flatMap((layer) => (layer.type === 'DRAWING' ? layer.lines : []));
  const draw = async () => {
    editor().startStroke({ x: 10, y: 10 });
    editor().endStroke();
    await timers.pass(300);
  };
  editor().enterDrawingMode();
  await timers.pass(300);
  await draw();
  await draw();
  await steps().undo();
  editor().toggleEraser();
  await draw();
  // The eraser stroke went into the same drawing: two layers, with the first pen stroke and the
  // eraser stroke. The second pen stroke was undone.
  expect([editor().layers.length, strokes().map(({ isEraser }) => isEraser)]).toEqual([2, [false, true]]);

  // Three undos are enough to go back past both strokes to the canvas without a drawing.
  for (let step = 0; step < 3; step += 1) await steps().undo();
  expect([editor().layers.length, editor().toolMode, editor().selectedLayerId]).toEqual([1, 'SELECT', null]);
});

test('after a picture was opened, there is nothing to undo', async () => {
  const { steps, width, edit } = await openDesign();
  // With null as the version, undo has no earlier versions to go to, although the design's list
  // still has some.
  steps().initialize(canvasOf(640), null);
  expect({ canUndo: steps().canUndo(), canRedo: steps().canRedo() }).toEqual({
    canUndo: false,
    canRedo: false,
  });
  await edit(700);
  await steps().undo();
  // The first undo went from 700 to 640, and this one must change nothing.
  await steps().undo();
  expect(width()).toBe(640);
});

test('while the person is asked about a draft, undo does nothing and no steps are recorded', async () => {
  const { steps, editor, width, edit } = await openDesign();
  await edit(600);
  // The store ignores a question about a design that is not open, so the design is set first.
  editor().setFile({ id: 'a' });
  const site = { id: 'a', editor_data: canvasOf(1), versions: [], current_version_id: null };
  editor().askAboutDraft({ draft: canvasOf(1), site });
  await edit(700);
  await steps().undo();
  // The edit to 700 stays on the canvas, but the steps are still 400 and 600.
  expect([width(), steps().steps.length]).toEqual([700, 2]);
});

test('a version that is being read is requested once, and an edit made meanwhile stays if the read fails', async () => {
  let respond!: (isShown: boolean) => void;
  const answer = new Promise<boolean>((resolve) => (respond = resolve));
  const { steps, asked, edit, width, timers } = await openDesign({ answer: () => answer });
  // Both are called before the response arrives, and must share one request for version 3.
  const stepping = [steps().undo(), steps().undo()];
  await edit(600);
  respond(false);
  await Promise.all(stepping);
  await timers.pass(400);
  // After the failed read, 600 is recorded as an ordinary step after 400, so the next undo returns
  // to 400.
  expect([asked, width(), steps().steps.length, steps().replaying]).toEqual([['3'], 600, 2, false]);
  await steps().undo();
  expect(width()).toBe(400);
});
