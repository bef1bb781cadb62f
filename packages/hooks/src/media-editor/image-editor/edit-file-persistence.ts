import type { HttpClient } from '@velmora/core/http/http-client';
import { createListeners } from '@velmora/core/async/listeners';
import type { DraftQuestion } from '@velmora/core/media-editor/image-editor/edit-file';
import {
  isEditFileGone,
  readEditFile,
  switchEditFileVersion,
} from '@velmora/core/media-editor/image-editor/edit-file-requests';
import { LEAVE_UNSAVED_DESIGN } from '@velmora/core/media-editor/image-editor/edit-file-words';
import type { EditorData } from '@velmora/core/media-editor/image-editor/layer';
import type { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import type { AskToConfirm, LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { Notify } from '../frame/media-editor-notify';
import { createDraftKeeper } from './draft-keeper';
import { createEditFileSave, type SaveEnd } from './edit-file-save';
import type { EditorHistoryParts } from './editor-history';
import { createFirstCanvas } from './first-canvas';
import { canvasOf, type HeldCanvas, holdsCanvas } from './held-canvas';
import type { ImageEditorState, ImageEditorStore } from './image-editor-state';
import { createKeptCanvas } from './kept-canvas';

export interface EditFilePersistenceParts {
  http: HttpClient;
  memory: LocalMemory;
  editor: ImageEditorStore;
  notify: Notify;
  askToConfirm: AskToConfirm;
  /** One for the page: an opening waits for the last save of the opening before it. */
  inTurn: ReturnType<typeof createOneAfterAnother<void>>;
  signOutHasBegun(): boolean;
  timers?: Pick<Timers, 'now' | 'after'>;
}

export interface EditFilePersistence extends Pick<
  EditorHistoryParts,
  'versions' | 'switchToVersion' | 'pauseAutoSave'
> {
  /** Opens the first canvas, and saves each change from then on. Returns what stops it. */
  start(): () => void;
  /** Returns false when work would be lost if the window closed now. */
  writeDraft(): boolean;
  /**
   * Puts another canvas on the editor. First it saves what the site lacks, and asks the person when that fails.
   * `prepare` gets the new canvas and returns what puts it on, or null to leave all as it is. It runs again when the
   * person has drawn meanwhile. Returns whether the new canvas stands.
   */
  replaceCanvas(
    prepare: () => Promise<(() => void) | null>,
    options?: { leavesDesign?: boolean },
  ): Promise<boolean>;
  /** Deletes a design. Its canvas stays if the editor shows it, and becomes a new design with the next change. */
  deleteDesign(id: string, request: () => Promise<void>): Promise<void>;
  keepDraftEdit(): void;
  keepSiteVersion(): void;
  /**
   * Hears each canvas that is put on the editor. With `editOver` it is an edit over that version (null: over none),
   * else the current version as the site keeps it.
   */
  onDataLoaded(listener: (data: EditorData, editOver?: string | null) => void): () => void;
}

export const AUTO_SAVE_DELAY_MS = 1000;
const DRAFT_DELAY_MS = 500;

/**
 * Keeps the work of one opening of the image editor. Whatever saves, or puts another canvas on, goes through one queue:
 *
 *     the opening ▶ save ▶ save ▶ [ save what the site lacks, or ask ▶ another design, version or picture ] ▶ save
 */
export function createEditFilePersistence(parts: EditFilePersistenceParts): EditFilePersistence {
  const { http, editor, askToConfirm, inTurn, signOutHasBegun, timers = systemTimers } = parts;
  const canvas = createKeptCanvas(editor);
  const drafts = createDraftKeeper({ ...parts, canvas, timers });
  const send = createEditFileSave({ ...parts, canvas, drafts });
  const loaded = createListeners<[data: EditorData, editOver?: string | null]>();
  const stopped = createListeners();
  let phase: 'new' | 'open' | 'left' = 'new';
  let savesOut = 0;
  let dropDraftWait = () => {};
  let dropSaveWait: (() => void) | null = null;

  const countingSave = async <Result>(save: () => Promise<Result>): Promise<Result> => {
    savesOut += 1;
    editor.getState().markSaving(true);
    try {
      return await save();
    } finally {
      savesOut -= 1;
      if (savesOut === 0) editor.getState().markSaving(false);
    }
  };

  const dropSave = () => {
    dropSaveWait?.();
    dropSaveWait = null;
  };
  const scheduleSave = () => {
    dropSave();
    dropSaveWait = timers.after(AUTO_SAVE_DELAY_MS, () => {
      dropSaveWait = null;
      const { isInitialized, isSaving, autoSavePaused } = editor.getState();
      if (isInitialized && !isSaving && !autoSavePaused) void saveInTurn();
    });
  };
  const saveInTurn = () =>
    countingSave(() =>
      inTurn(async () => {
        if (!canvas.hasWork() || signOutHasBegun()) return;
        const sent = canvasOf(editor.getState());
        const end = await send();
        const isChanged = !holdsCanvas(editor.getState(), sent);
        // A canvas that the site refused waits for its next change, and one whose design is gone becomes a new one.
        if (end === 'gone' || (isChanged && end !== 'asking')) scheduleMissedSave();
      }),
    );
  /** For a change whose own wait ended while nothing could be sent. */
  const scheduleMissedSave = () => {
    if (phase === 'open' && !dropSaveWait && canvas.hasWork()) scheduleSave();
  };

  const heardChange = (state: ImageEditorState, before: ImageEditorState) => {
    if (holdsCanvas(state, canvasOf(before))) return;
    dropDraftWait();
    dropDraftWait = timers.after(DRAFT_DELAY_MS, drafts.write);
    scheduleSave();
  };

  /** Returns false when the editor is left first. */
  const until = (isSo: (state: ImageEditorState) => boolean): Promise<boolean> =>
    new Promise((resolve) => {
      if (phase === 'left') return resolve(false);
      const end = (result: boolean) => {
        stopHearing();
        stopHearingStop();
        resolve(result);
      };
      const stopHearing = editor.subscribe((state) => isSo(state) && end(true));
      const stopHearingStop = stopped.on(() => end(false));
      if (isSo(editor.getState())) end(true);
    });

  const putOnSaved = (data: EditorData) => {
    editor.getState().loadSaved(data);
    loaded.tell(data);
  };
  const openFirstCanvas = createFirstCanvas({
    http,
    editor,
    canvas,
    drafts,
    putOnSaved,
    tellLoaded: loaded.tell,
    dropSave,
  });

  /** Returns false when the person stays, to keep what could not be saved. `left` is a canvas that they gave up. */
  async function saveBeforeLeaving(left: HeldCanvas | null): Promise<HeldCanvas | null | false> {
    let givenUp = left;
    while (canvas.hasWork() && !holdsCanvas(editor.getState(), givenUp)) {
      const end: SaveEnd = await countingSave(send);
      if (end === 'asking' && !(await until(({ draftQuestion }) => !draftQuestion))) return false;
      if (end !== 'failed') continue;
      const unsaved = canvasOf(editor.getState());
      if (!(await askToConfirm.ask(LEAVE_UNSAVED_DESIGN))) return false;
      givenUp = unsaved;
    }
    return givenUp;
  }

  /** So that the design opens as it was left after steps back. The site has each version, so a failure loses nothing. */
  async function leaveAtShownVersion(): Promise<void> {
    const { currentFileId: id, currentVersionId: shown, setCurrentVersionId } = editor.getState();
    if (id === null || shown === null || canvas.hasWork() || !canvas.showsOtherVersion()) return;
    try {
      await switchEditFileVersion(http, id, shown);
      setCurrentVersionId(shown);
    } catch (error) {
      console.warn('The design stays at another version:', error);
    }
  }

  const persistence: EditFilePersistence = {
    start() {
      let isCurrent = true;
      phase = 'open';
      void inTurn(() => (isCurrent ? openFirstCanvas(() => isCurrent) : undefined));
      const stopHearing = editor.subscribe(heardChange);
      return () => {
        isCurrent = false;
        phase = 'left';
        stopHearing();
        stopped.tell();
        drafts.write();
        dropDraftWait();
        if (!dropSaveWait && savesOut === 0) return;
        dropSave();
        // At once, so that the next opening finds it on the site.
        if (editor.getState().isInitialized) void saveInTurn();
      };
    },

    writeDraft: drafts.write,

    async replaceCanvas(prepare, { leavesDesign = false } = {}) {
      // Outside the queue, since the first canvas goes through it too.
      if (!(await until(({ isInitialized }) => isInitialized))) return false;
      return inTurn(async () => {
        let left: HeldCanvas | null | false = null;
        for (;;) {
          if (!(await until(({ draftQuestion }) => !draftQuestion))) return false;
          left = await saveBeforeLeaving(left);
          if (left === false) return false;
          if (leavesDesign) await leaveAtShownVersion();
          const before = canvasOf(editor.getState());
          const put = await prepare();
          if (!put || phase !== 'open') return false;
          if (!holdsCanvas(editor.getState(), before)) continue;
          drafts.forgetNewFileKey();
          put();
          return true;
        }
      });
    },

    async switchToVersion(versionId) {
      const { currentFileId: id, draftQuestion } = editor.getState();
      if (id === null || draftQuestion) return false;
      const isHeld = () => editor.getState().currentFileId === id;
      try {
        return await persistence.replaceCanvas(async () => {
          if (!isHeld()) return null;
          const file = await switchEditFileVersion(http, id, versionId);
          const data = file.editor_data;
          if (!data) return null;
          return () => {
            editor.getState().takeFile({ ...file, current_version_id: file.current_version_id ?? versionId });
            putOnSaved(data);
          };
        });
      } catch (error) {
        console.error('Failed to switch history:', error);
        if (isEditFileGone(error)) await readVersionsAgain(id, isHeld);
        return false;
      }
    },

    deleteDesign: (id, request) =>
      inTurn(async () => {
        await request();
        if (editor.getState().currentFileId !== id) return;
        editor.getState().dropFile();
        canvas.markWorthless();
        drafts.write();
      }),

    keepDraftEdit: () =>
      answerQuestion(({ draft, site }) => {
        editor.getState().loadSnapshot(draft);
        loaded.tell(draft, site.current_version_id);
      }),
    keepSiteVersion: () => answerQuestion(({ site }) => putOnSaved(site.editor_data)),

    onDataLoaded: loaded.on,

    versions: {
      read() {
        const { versions, currentVersionId } = editor.getState();
        return { list: versions, currentId: currentVersionId };
      },
      setCurrent: (id) => editor.getState().showVersion(id),
    },
    pauseAutoSave(paused) {
      editor.getState().pauseAutoSave(paused);
      if (!paused) scheduleMissedSave();
    },
  };

  function answerQuestion(putOn: (question: DraftQuestion) => void): void {
    const { draftQuestion, endDraftQuestion, takeFile } = editor.getState();
    if (!draftQuestion) return;
    endDraftQuestion();
    takeFile(draftQuestion.site);
    putOn(draftQuestion);
    drafts.write();
  }

  async function readVersionsAgain(id: string, isHeld: () => boolean): Promise<void> {
    try {
      const { versions } = await readEditFile(http, id);
      if (isHeld()) editor.getState().setVersions(versions);
    } catch (error) {
      console.error('Failed to read the versions again:', error);
    }
  }

  return persistence;
}
