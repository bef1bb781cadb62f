import type { HttpClient } from '@velmora/core/http/http-client';
import { createListeners, type Listeners } from '@velmora/core/async/listeners';
import { logError } from '@velmora/core/http/log-error';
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
import { ALWAYS_ONLINE } from '@velmora/core/platform/always-online';
import { retryWhileNeeded } from '@velmora/core/platform/retry-while-needed';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { offerLateResult } from '@velmora/core/workspace/late-result';
import type { Notify } from '../frame/media-editor-notify';
import { createDraftKeeper } from './draft-keeper';
import { createEditFileSave, type SaveEnd } from './edit-file-save';
import type { EditorHistoryParts } from './editor-history';
import { createFirstCanvas } from './first-canvas';
import { canvasOf, type HeldCanvas, holdsCanvas } from './held-canvas';
import type { ImageEditorState, ImageEditorStore } from './image-editor-state';
import { createCanvasSaveState } from './canvas-save-state';

export interface EditFilePersistenceParts {
  http: HttpClient;
  memory: LocalMemory;
  editor: ImageEditorStore;
  notify: Notify;
  askToConfirm: AskToConfirm;
  /** One queue for the whole page, so that a newly opened editor waits for the last save of the previous one. */
  inTurn: ReturnType<typeof createOneAfterAnother<void>>;
  /** Tells, for the whole page, that another editor has started. It goes on with the work of the previous one. */
  starts: Listeners<[]>;
  signOutHasBegun(): boolean;
  timers?: Pick<Timers, 'now' | 'after'>;
}

export interface EditFilePersistence extends Pick<
  EditorHistoryParts,
  'versions' | 'switchToVersion' | 'pauseAutoSave'
> {
  /** Opens the first canvas, and then saves each change. Returns the function that stops it. */
  start(): () => void;
  /** Returns false if work would be lost if the window closed now. */
  writeDraft(): boolean;
  /**
   * Shows another canvas. The current one is saved first, and if that fails, the person is asked. `prepare` loads the
   * new canvas and returns a function that shows it, or null to change nothing. It runs again if the person has drawn
   * meanwhile, unless `isWanted` returns false. Returns whether the new canvas is shown.
   */
  replaceCanvas(
    prepare: () => Promise<(() => void) | null>,
    options?: { leavesDesign?: boolean; isWanted?: () => boolean },
  ): Promise<boolean>;
  /** Deletes a design. If the editor shows it, the canvas stays and becomes a new design at the next change. */
  deleteDesign(id: string, request: () => Promise<void>): Promise<void>;
  keepDraftEdit(): void;
  keepSiteVersion(): void;
  /**
   * The listener is called when the first canvas or a version is shown, and after the person's answer about a draft.
   * Without `editOver`, `data` is the current version of the site. With `editOver`, it is an unsaved edit of that
   * version, or of no version if it is null.
   */
  onDataLoaded(listener: (data: EditorData, editOver?: string | null) => void): () => void;
}

const AUTO_SAVE_DELAY_MS = 1000;
const DRAFT_DELAY_MS = 500;

/**
 * Saves the designs of one open image editor. Saving and showing another canvas happen one after another, in a queue:
 *
 *     first canvas ▶ save ▶ save ▶ [ last save, or a question ▶ another design, version or picture ] ▶ save
 */
export function createEditFilePersistence(parts: EditFilePersistenceParts): EditFilePersistence {
  const { http, editor, askToConfirm, inTurn, starts, signOutHasBegun, timers = systemTimers } = parts;
  const saveState = createCanvasSaveState(editor);
  const drafts = createDraftKeeper({ ...parts, saveState, timers });
  const send = createEditFileSave({ ...parts, saveState, drafts });
  const loaded = createListeners<[data: EditorData, editOver?: string | null]>();
  const stopped = createListeners();
  let phase: 'new' | 'open' | 'left' = 'new';
  let runningSaves = 0;
  let cancelDraftWrite = () => {};
  let cancelSaveTimer: (() => void) | null = null;
  let stopRepeating: (() => void) | null = null;

  const markedAsSaving = async <Result>(save: () => Promise<Result>): Promise<Result> => {
    runningSaves += 1;
    editor.getState().markSaving(true);
    try {
      return await save();
    } finally {
      runningSaves -= 1;
      if (runningSaves === 0) editor.getState().markSaving(false);
    }
  };

  const cancelSave = () => {
    cancelSaveTimer?.();
    cancelSaveTimer = null;
  };
  const scheduleSave = () => {
    cancelSave();
    cancelSaveTimer = timers.after(AUTO_SAVE_DELAY_MS, () => {
      cancelSaveTimer = null;
      const { isInitialized, isSaving, autoSavePaused } = editor.getState();
      if (isInitialized && !isSaving && !autoSavePaused) void saveInTurn();
    });
  };
  const saveInTurn = () =>
    markedAsSaving(() =>
      inTurn(async () => {
        if (!saveState.hasUnsavedWork() || signOutHasBegun()) return endRepeating();
        const sent = canvasOf(editor.getState());
        const end = await send();
        const isChanged = !holdsCanvas(editor.getState(), sent);
        // After a refusal, the canvas is only saved again when it changes. If its design was deleted, a new one is
        // created.
        if (end === 'gone' || (isChanged && end !== 'asking')) scheduleMissedSave();
        if (end === 'failed') repeatSave();
        else endRepeating();
      }),
    );
  /** Saves again once the site can be reached, also after the person has left the editor. */
  const repeatSave = () => {
    const tryAgain = async () => {
      await saveInTurn();
      return stopRepeating !== null;
    };
    stopRepeating ??= retryWhileNeeded(http.connection ?? ALWAYS_ONLINE, tryAgain, timers);
  };
  const endRepeating = () => {
    stopRepeating?.();
    stopRepeating = null;
  };
  /** Saves a change that could not be sent when its own pause ended. */
  const scheduleMissedSave = () => {
    if (phase === 'open' && !cancelSaveTimer && saveState.hasUnsavedWork()) scheduleSave();
  };

  const handleChange = (state: ImageEditorState, before: ImageEditorState) => {
    if (holdsCanvas(state, canvasOf(before))) return;
    cancelDraftWrite();
    cancelDraftWrite = timers.after(DRAFT_DELAY_MS, drafts.write);
    scheduleSave();
  };

  /** Waits for a state. Returns false if the editor is closed before. */
  const until = (isSo: (state: ImageEditorState) => boolean): Promise<boolean> =>
    new Promise((resolve) => {
      if (phase === 'left') return resolve(false);
      const end = (result: boolean) => {
        stopListening();
        stopListeningToStop();
        resolve(result);
      };
      const stopListening = editor.subscribe((state) => isSo(state) && end(true));
      const stopListeningToStop = stopped.on(() => end(false));
      if (isSo(editor.getState())) end(true);
    });

  const showSavedCanvas = (data: EditorData) => {
    editor.getState().loadSaved(data);
    loaded.tell(data);
  };
  const openFirstCanvas = createFirstCanvas({
    http,
    editor,
    saveState,
    drafts,
    showSavedCanvas,
    tellLoaded: loaded.tell,
    cancelSave,
  });

  /**
   * Saves the canvas. If that fails, the person is asked: returns false if they stay, or the canvas that they give up.
   * `alreadyGivenUp` is one that they gave up before. A person who does not want to leave any more is not asked.
   */
  async function saveBeforeLeaving(
    alreadyGivenUp: HeldCanvas | null,
    isWanted: () => boolean,
  ): Promise<HeldCanvas | null | false> {
    let givenUp = alreadyGivenUp;
    while (saveState.hasUnsavedWork() && !holdsCanvas(editor.getState(), givenUp)) {
      const end: SaveEnd = await markedAsSaving(send);
      if (end === 'asking' && !(await until(({ draftQuestion }) => !draftQuestion))) return false;
      if (end !== 'failed' && end !== 'refused') continue;
      if (!isWanted()) return false;
      const unsaved = canvasOf(editor.getState());
      if (!(await askToConfirm.ask(LEAVE_UNSAVED_DESIGN))) return false;
      givenUp = unsaved;
    }
    return givenUp;
  }

  /**
   * Tells the site which version was shown, so that the design opens with it next time. A failure loses nothing,
   * because the site has all versions.
   */
  async function leaveAtShownVersion(): Promise<void> {
    const { currentFileId: id, currentVersionId: shown, setCurrentVersionId } = editor.getState();
    if (id === null || shown === null || signOutHasBegun()) return;
    if (saveState.hasUnsavedWork() || !saveState.showsOtherVersion()) return;
    try {
      await switchEditFileVersion(http, id, shown);
      setCurrentVersionId(shown);
      drafts.write();
    } catch (error) {
      console.warn('The site did not store which version was shown:', error);
    }
  }

  const persistence: EditFilePersistence = {
    start() {
      let isCurrent = true;
      phase = 'open';
      starts.tell();
      const stopWatchingStarts = starts.on(() => {
        stopWatchingStarts();
        endRepeating();
      });
      void inTurn(() => (isCurrent ? openFirstCanvas(() => isCurrent) : undefined));
      const stopListening = editor.subscribe(handleChange);
      return () => {
        isCurrent = false;
        phase = 'left';
        stopListening();
        stopped.tell();
        drafts.write();
        cancelDraftWrite();
        const isSaveDue = cancelSaveTimer !== null || runningSaves > 0;
        cancelSave();
        if (!editor.getState().isInitialized) return;
        // Saves at once, so that the newest state is on the site if the editor is opened again.
        if (isSaveDue) void saveInTurn();
        void inTurn(leaveAtShownVersion);
      };
    },

    writeDraft: drafts.write,

    async replaceCanvas(prepare, { leavesDesign = false, isWanted = () => true } = {}) {
      // Not in the queue, because the first canvas is opened through the queue too.
      if (!(await until(({ isInitialized }) => isInitialized))) return false;
      return inTurn(async () => {
        let givenUp: HeldCanvas | null | false = null;
        for (;;) {
          if (!(await until(({ draftQuestion }) => !draftQuestion))) return false;
          givenUp = await saveBeforeLeaving(givenUp, isWanted);
          if (givenUp === false) return false;
          if (leavesDesign) await leaveAtShownVersion();
          const before = canvasOf(editor.getState());
          const show = await prepare();
          if (!show || phase !== 'open' || !isWanted()) return false;
          if (!holdsCanvas(editor.getState(), before)) continue;
          drafts.forgetKnownFiles();
          show();
          return true;
        }
      });
    },

    async switchToVersion(versionId) {
      const { currentFileId: id, draftQuestion } = editor.getState();
      if (id === null || draftQuestion) return false;
      const isStillOpen = () => editor.getState().currentFileId === id;
      const chosenOver = canvasOf(editor.getState());
      const hasGoneOn = () => !holdsCanvas(editor.getState(), chosenOver);
      /** The person has gone on drawing, so their canvas stays, and they can choose the version again. */
      const offerVersion = (title: string) => {
        const showVersion = () => isStillOpen() && persistence.switchToVersion(versionId);
        offerLateResult(showVersion, { title, label: '返回此版本' });
        return null;
      };
      try {
        return await persistence.replaceCanvas(async () => {
          if (!isStillOpen()) return null;
          if (hasGoneOn()) return offerVersion('剛才選的版本還沒有開啟');
          const file = await switchEditFileVersion(http, id, versionId);
          const data = file.editor_data;
          if (!data) return null;
          const takeFile = () =>
            editor.getState().setFile({ ...file, current_version_id: file.current_version_id ?? versionId });
          if (hasGoneOn()) {
            // The next save makes the canvas the newest version.
            takeFile();
            return offerVersion('之前的版本讀好了');
          }
          return () => {
            takeFile();
            showSavedCanvas(data);
          };
        });
      } catch (error) {
        logError('Failed to switch history:', error);
        if (isEditFileGone(error)) await readVersionsAgain(id, isStillOpen);
        return false;
      }
    },

    deleteDesign: (id, request) =>
      inTurn(async () => {
        await request();
        if (editor.getState().currentFileId !== id) return;
        editor.getState().detachFile();
        saveState.markNotWorthSaving();
        drafts.write();
      }),

    keepDraftEdit: () =>
      answerQuestion(({ draft, site }) => {
        if (draft) editor.getState().loadSnapshot(draft);
        else scheduleSave();
        loaded.tell(draft ?? editor.getState().snapshot(), site.current_version_id);
      }),
    keepSiteVersion() {
      answerQuestion(({ site }) => showSavedCanvas(site.editor_data));
      void showNewestVersion();
    },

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

  function answerQuestion(show: (question: DraftQuestion) => void): void {
    const { draftQuestion, endDraftQuestion, setFile } = editor.getState();
    if (!draftQuestion) return;
    endDraftQuestion();
    setFile(draftQuestion.site);
    show(draftQuestion);
    drafts.write();
  }

  /** Others may have saved again while the question was open. */
  async function showNewestVersion(): Promise<void> {
    const { currentFileId: id, siteVersionId } = editor.getState();
    if (id === null) return;
    const chosen = canvasOf(editor.getState());
    const isWanted = () => editor.getState().currentFileId === id && holdsCanvas(editor.getState(), chosen);
    const prepare = async () => {
      const file = await readEditFile(http, id);
      const data = file.editor_data;
      if (!data || file.current_version_id === siteVersionId) return null;
      return () => {
        editor.getState().setFile(file);
        showSavedCanvas(data);
      };
    };
    await persistence
      .replaceCanvas(prepare, { isWanted })
      .catch((error: unknown) => logError('Failed to read the newest version:', error));
  }

  async function readVersionsAgain(id: string, isStillOpen: () => boolean): Promise<void> {
    try {
      const { versions } = await readEditFile(http, id);
      if (isStillOpen()) editor.getState().setVersions(versions);
    } catch (error) {
      logError('Failed to read the versions again:', error);
    }
  }

  return persistence;
}
