/*
 * Runs one test that opens an editor store together with its file saving and follows the stored
 * draft through the life of one design. A change is put into the draft when the window is about to
 * close, a finished save clears it, and a later change is stored again when the page is asked
 * about closing. The steps share one editor and one browser memory, so each relies on the state
 * that the step before it left.
 */
import { rowsOf } from '@velmora/core/async/read';
import {
  clearImageEditorDraft,
  holdsUnsavedDesign,
  IMAGE_EDITOR_DRAFT_KEY,
} from '@velmora/core/media-editor/image-editor-draft';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { createBrowserLocalMemory } from '@velmora/core/web/platform/browser-local-memory';
import { openHook } from '@velmora/test-kit/apps/open-hook';
import { textLayer } from '@velmora/test-kit/media-editor/image-layers';
import { passTimeUntil } from '@velmora/test-kit/pass-time';
import { useState } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import { createImageEditorStore } from './image-editor-store';
import { useEditFiles } from './use-edit-file-persistence';

test('an open editor saves its changes, and keeps the last one when the window closes or the person signs out', async () => {
  const memory = createBrowserLocalMemory();
  // Registered first, so that it runs last, after the editor was closed and has stored its draft.
  onTestFinished(() => clearImageEditorDraft(memory));
  const { result } = await openHook(() => {
    const [editor] = useState(() => createImageEditorStore());
    return { editor: editor.getState, ...useEditFiles(editor, () => () => {}) };
  });
  const { editor, history, editFiles } = result.current;
  await expect.poll(() => editor().isInitialized).toBe(true);

  editor().addLayer(textLayer({ id: 'a' }));
  // `dispatchEvent` returns false if a listener cancels the event. True therefore means that the
  // window may close without asking, because the draft already holds the layer.
  expect(window.dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(true);
  expect(holdsUnsavedDesign(memory)).toBe(true);

  // Both conditions are needed: `isSaving` is also false before the first save has begun.
  await passTimeUntil(() => editor().currentFileId !== null && !editor().isSaving);
  expect([holdsUnsavedDesign(memory), history.getState().canUndo()]).toEqual([false, true]);
  await editFiles.getState().load();
  expect(rowsOf(editFiles.getState().files).map(({ id }) => id)).toEqual([editor().currentFileId]);

  editor().addLayer(textLayer({ id: 'b' }));
  expect(pageUnsavedWork.isLostBy('close')).toBe(false);
  expect(holdsUnsavedDesign(memory)).toBe(true);

  // The device stores only one draft, and it now comes from another window.
  memory.write(IMAGE_EDITOR_DRAFT_KEY, JSON.stringify({ unsaved: true }));
  // The layer `b` is no longer in the stored draft, so even 'close', which lost nothing a moment
  // ago, is now reported as a loss.
  const leaves = [{ to: '/board' }, 'close', 'sign-out'] as const;
  expect(leaves.map((leave) => pageUnsavedWork.isLostBy(leave))).toEqual([true, true, true]);
});
