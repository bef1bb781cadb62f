import {
  type EditFileDraft,
  parseEditFileDraft,
  writeEditFileDraft,
} from '@velmora/core/media-editor/image-editor/edit-file-draft';
import { holdsUnsavedDesign, IMAGE_EDITOR_DRAFT_KEY } from '@velmora/core/media-editor/image-editor-draft';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import type { Timers } from '@velmora/core/time/timers';
import type { ImageEditorStore } from './image-editor-state';
import type { CanvasSaveState } from './canvas-save-state';

export interface DraftKeeperParts {
  memory: LocalMemory;
  editor: ImageEditorStore;
  saveState: CanvasSaveState;
  signOutHasBegun(): boolean;
  timers: Pick<Timers, 'now'>;
}

export type DraftKeeper = ReturnType<typeof createDraftKeeper>;

/** Stores the canvas on the device as a draft, so that no work is lost when the window closes. */
export function createDraftKeeper({ memory, editor, saveState, signOutHasBegun, timers }: DraftKeeperParts) {
  /** The draft that this editor has read or written last. If another one is stored, it comes from another window. */
  let own: string | null = null;
  let knownFiles: string[] | null = null;

  const isOfAnotherWindow = () => memory.read(IMAGE_EDITOR_DRAFT_KEY) !== own && holdsUnsavedDesign(memory);

  /** Returns false if work would be lost if the window closed now. */
  const write = (): boolean => {
    const { isInitialized, draftQuestion, snapshot, currentFileId, siteVersionId } = editor.getState();
    // If the person is asked about a stored draft, the editor shows the canvas of the site, which must not replace the
    // draft. After a sign-out, none is written, because the next person would find it.
    if (!isInitialized || draftQuestion?.draft || signOutHasBegun()) return true;
    const unsaved = saveState.isUnsaved();
    if (isOfAnotherWindow()) return !unsaved;
    const draft: EditFileDraft = {
      data: snapshot(),
      fileId: currentFileId,
      savedAt: new Date(timers.now()).toISOString(),
      siteVersionId,
      unsaved,
      ...(knownFiles && { knownFiles }),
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
      knownFiles = draft?.knownFiles ?? null;
      return draft;
    },
    write,
    /**
     * The designs that were there before one is created from the canvas. They are stored before the request, so that the
     * new one is found after a lost response, also after a restart.
     */
    knownFiles: () => knownFiles,
    rememberFiles(ids: string[]): void {
      knownFiles = ids;
      write();
    },
    forgetKnownFiles: () => void (knownFiles = null),
  };
}
