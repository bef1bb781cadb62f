import type { EditFileVersion } from '@velmora/core/media-editor/image-editor/edit-file';
import {
  canStepBack,
  canStepForward,
  type Steps,
  type StepsBase,
  versionAfterSteps,
  versionBeforeSteps,
  withStep,
} from '@velmora/core/media-editor/image-editor/history-steps';
import type { EditorData } from '@velmora/core/media-editor/image-editor/layer';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { canvasOf, type HeldCanvas, holdsCanvas, snapshotOf } from './held-canvas';
import type { ImageEditorStore } from './image-editor-state';

/** The versions of the open design. */
export interface VersionsView {
  read(): { list: readonly EditFileVersion[]; currentId: string | null };
  /** Marks a version as the shown one, without a request. */
  setCurrent(id: string): void;
}

export interface EditorHistoryParts {
  editor: ImageEditorStore;
  versions: VersionsView;
  /** Reads a version from the site and shows it. Calls `initialize` afterwards. */
  switchToVersion(versionId: string): Promise<boolean>;
  /** Saves the current canvas and then shows another one, unless `isWanted` returns false after the save. */
  replaceCanvas(prepare: () => Promise<() => void>, options: { isWanted: () => boolean }): Promise<boolean>;
  pauseAutoSave(paused: boolean): void;
  timers?: Pick<Timers, 'now' | 'after'>;
}

export interface EditorHistoryState extends Steps, Omit<StepsBase, 'versions'> {
  /** Whether an undo or redo is in progress. Changes of the editor are then not recorded as edits. */
  replaying: boolean;

  /**
   * Clears the steps. Without `editOver`, `data` is the current version of the site. With `editOver`, it is an unsaved
   * edit of that version, or of no version if it is null.
   */
  initialize(data: EditorData, editOver?: string | null): void;
  canUndo(): boolean;
  canRedo(): boolean;
  undo(): Promise<void>;
  redo(): Promise<void>;
  /** The changes so far become a step, however soon the next one comes. */
  endStep(): void;
  /** Records the changes in the editor. Returns the function that stops it. */
  start(): () => void;
}

export type EditorHistory = StoreApi<EditorHistoryState>;

/** Changes with a shorter pause between them become one step, such as a drag, a slider or a typed word. */
const STEP_PAUSE_MS = 300;
/** While the person quickly undoes several steps, the canvas is not saved until this time has passed. */
const SETTLE_MS = 100;

/**
 * 撤銷 and 重做 of one open image editor. When no recorded step is left, 撤銷 shows the previous versions of the design:
 *
 *     version 2 ◀ version 3 ◀ [ step 0 ◀ step 1 ◀ step 2 ]
 *                                version 4, as it was opened
 *
 * Going to a step counts as an edit and is saved as a new version. Going to a version saves nothing, because the site
 * has it.
 */
export function createEditorHistory({
  editor,
  versions,
  switchToVersion,
  replaceCanvas,
  pauseAutoSave,
  timers = systemTimers,
}: EditorHistoryParts): EditorHistory {
  const seenVersions = new Map<string, EditorData>();
  /** Cancels the pause after a change that is not a step yet. */
  let cancelPendingStep: (() => void) | null = null;
  let lastChangeAt = 0;
  let cancelSettling = () => {};
  let isSwitching = false;
  /** The canvas after the last step, edit or opening. */
  let shown = canvasOf(editor.getState());

  return createStore<EditorHistoryState>()((set, get) => {
    const base = (): StepsBase => ({ ...get(), versions: versions.read().list });

    const dropPendingStep = () => {
      cancelPendingStep?.();
      cancelPendingStep = null;
    };
    /** The canvas is only read after the pause, because a drag or a stroke changes it with each move. */
    const scheduleStep = () => {
      if (get().replaying || editor.getState().draftQuestion) return;
      dropPendingStep();
      lastChangeAt = timers.now();
      cancelPendingStep = timers.after(STEP_PAUSE_MS, endStep);
    };
    const endStep = () => {
      if (cancelPendingStep) recordStep();
    };
    /** On a busy computer, the next edit can come before the timer has fired, although the pause is over. */
    const recordIfPauseIsOver = (canvas: HeldCanvas) => {
      if (cancelPendingStep && timers.now() - lastChangeAt >= STEP_PAUSE_MS) recordStep(canvas);
    };
    const recordStep = (canvas = canvasOf(editor.getState())) => {
      dropPendingStep();
      shown = canvas;
      const { steps } = get();
      const next = withStep(get(), snapshotOf(canvas));
      const hasLostFirst = steps.length > 0 && next.steps[0] !== steps[0];
      set({ ...next, ...(hasLostFirst && { baseIsFirstStep: false }) });
    };

    const showStep = (at: number) => {
      const { toolMode, selectedLayerId, loadSnapshot } = editor.getState();
      set({ at });
      loadSnapshot(get().steps[at]!);
      // After undoing a stroke, the person can go on drawing in the same drawing. In a new one, they could not erase
      // the remaining lines.
      const isDrawnIn = editor.getState().layers.some(({ id }) => id === selectedLayerId);
      if (toolMode === 'DRAWING' && isDrawnIn) editor.setState({ toolMode, selectedLayerId });
      shown = canvasOf(editor.getState());
    };
    const showVersion = async ({ id }: EditFileVersion) => {
      const data = seenVersions.get(id);
      const showSeen = () => {
        editor.getState().loadSaved(data!);
        versions.setCurrent(id);
        get().initialize(data!);
      };
      // A person who goes on drawing during the save keeps the canvas.
      const left = shown;
      const isWanted = () => holdsCanvas(editor.getState(), left);
      isSwitching = true;
      const going = data ? replaceCanvas(async () => showSeen, { isWanted }) : switchToVersion(id);
      await going.finally(() => (isSwitching = false));
    };

    /** While `step` changes the editor, nothing is recorded or saved. */
    const withoutRecording = async (step: () => void | Promise<void>) => {
      cancelSettling();
      shown = canvasOf(editor.getState());
      set({ replaying: true });
      pauseAutoSave(true);
      try {
        await step();
      } finally {
        cancelSettling();
        cancelSettling = timers.after(SETTLE_MS, () => {
          set({ replaying: false });
          pauseAutoSave(false);
          // The person has made an edit directly after the step, so it is recorded.
          if (!holdsCanvas(editor.getState(), shown)) scheduleStep();
        });
      }
    };
    /** Undo and redo do nothing while the person is asked about a draft, or while a version is being read. */
    const mayStep = () => {
      if (editor.getState().draftQuestion || isSwitching) return false;
      // An edit directly after the last step has not been recorded yet.
      if (get().replaying && !holdsCanvas(editor.getState(), shown)) recordStep();
      endStep();
      return true;
    };

    return {
      steps: [],
      at: -1,
      baseVersionId: null,
      baseIsFirstStep: true,
      replaying: false,
      endStep,

      initialize(data, editOver) {
        dropPendingStep();
        shown = canvasOf(editor.getState());
        const isEdit = editOver !== undefined;
        const baseVersionId = isEdit ? editOver : versions.read().currentId;
        if (!isEdit && baseVersionId !== null) seenVersions.set(baseVersionId, data);
        set({ steps: [data], at: 0, baseVersionId, baseIsFirstStep: !isEdit });
      },

      canUndo: () => canStepBack(get().at, base()),
      canRedo: () => canStepForward(get().at, get().steps.length, base()),
      async undo() {
        if (!mayStep()) return;
        const { at } = get();
        const previousVersion = versionBeforeSteps(base());
        if (at > 0) await withoutRecording(() => showStep(at - 1));
        else if (previousVersion) await withoutRecording(() => showVersion(previousVersion));
      },
      async redo() {
        if (!mayStep()) return;
        const { at, steps } = get();
        const nextVersion = versionAfterSteps(steps.length, base());
        if (at < steps.length - 1) await withoutRecording(() => showStep(at + 1));
        else if (nextVersion) await withoutRecording(() => showVersion(nextVersion));
      },

      start() {
        const stop = editor.subscribe((state, before) => {
          if (holdsCanvas(state, canvasOf(before))) return;
          recordIfPauseIsOver(canvasOf(before));
          scheduleStep();
        });
        return () => {
          stop();
          dropPendingStep();
        };
      },
    };
  });
}
