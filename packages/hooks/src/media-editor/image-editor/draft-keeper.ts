import {
  type EditFileDraft,
  parseEditFileDraft,
  writeEditFileDraft,
} from '@velmora/core/media-editor/image-editor/edit-file-draft';
import { holdsUnsavedDesign, IMAGE_EDITOR_DRAFT_KEY } from '@velmora/core/media-editor/image-editor-draft';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import type { Timers } from '@velmora/core/time/timers';
import type { ImageEditorStore } from './image-editor-state';
import type { KeptCanvas } from './kept-canvas';

export interface DraftKeeperParts {
  memory: LocalMemory;
  editor: ImageEditorStore;
  canvas: KeptCanvas;
  signOutHasBegun(): boolean;
  timers: Pick<Timers, 'now'>;
}

export type DraftKeeper = ReturnType<typeof createDraftKeeper>;

/** Keeps the canvas on the device, so that a closed window loses nothing. */
export function createDraftKeeper({ memory, editor, canvas, signOutHasBegun, timers }: DraftKeeperParts) {
  /** What this opening read or wrote last. Anything else is the work of another window. */
  let own: string | null = null;
  let newFileKey: string | null = null;

  const isOfAnotherWindow = () => memory.read(IMAGE_EDITOR_DRAFT_KEY) !== own && holdsUnsavedDesign(memory);

  /** Returns false when work would be lost if the window closed now. */
  const write = (): boolean => {
    const { isInitialized, draftQuestion, snapshot, currentFileId, siteVersionId } = editor.getState();
    // The stored draft already is one of the two canvases in question. After a sign-out, the next person would find it.
    if (!isInitialized || draftQuestion || signOutHasBegun()) return true;
    const unsaved = canvas.isUnsaved();
    if (isOfAnotherWindow()) return !unsaved;
    const draft: EditFileDraft = {
      data: snapshot(),
      fileId: currentFileId,
      savedAt: new Date(timers.now()).toISOString(),
      siteVersionId,
      unsaved,
      ...(newFileKey !== null && { clientKey: newFileKey }),
    };
    const stored = JSON.stringify(draft);
    const isStored = writeEditFileDraft(memory, stored);
    if (isStored) own = stored;
    return isStored || !unsaved;
  };

  return {
    read(): EditFileDraft | null {
      own = memory.read(IMAGE_EDITOR_DRAFT_KEY);
      const draft = parseEditFileDraft(own);
      newFileKey = draft?.clientKey ?? null;
      return draft;
    },
    write,
    /**
     * The key with which the canvas becomes a design. The device keeps it before it is sent, so that the next start does
     * not make a second design if the response is lost.
     */
    keyOfNewFile(): string {
      if (newFileKey === null) {
        newFileKey = crypto.randomUUID();
        write();
      }
      return newFileKey;
    },
    forgetNewFileKey: () => void (newFileKey = null),
  };
}
