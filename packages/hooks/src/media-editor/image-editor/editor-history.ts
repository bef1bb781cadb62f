import type { EditFileVersion } from '@velmora/core/media-editor/image-editor/edit-file';
import {
  canStepBack,
  canStepForward,
  type Steps,
  type StepsBase,
  versionAheadOfTheSteps,
  versionUnderTheSteps,
  withStep,
} from '@velmora/core/media-editor/image-editor/history-steps';
import type { EditorData } from '@velmora/core/media-editor/image-editor/layer';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { canvasOf, type HeldCanvas, holdsCanvas, snapshotOf } from './held-canvas';
import type { ImageEditorStore } from './image-editor-state';

/** The versions of the open design, as its save knows them. */
export interface VersionsView {
  read(): { list: readonly EditFileVersion[]; currentId: string | null };
  /** Shows a version as the current one, without asking the site. */
  setCurrent(id: string): void;
}

export interface EditorHistoryParts {
  editor: ImageEditorStore;
  versions: VersionsView;
  /** Puts a version on the editor from the site, and then calls `initialize` with it. */
  switchToVersion(versionId: string): Promise<boolean>;
  /** Puts another canvas on the editor once the site has the present one. */
  replaceCanvas(prepare: () => Promise<() => void>): Promise<boolean>;
  pauseAutoSave(paused: boolean): void;
  timers?: Pick<Timers, 'now' | 'after'>;
}

export interface EditorHistoryState extends Steps, Omit<StepsBase, 'versions'> {
  /** A step is being put back, and what the editor does meanwhile is no edit. */
  replaying: boolean;

  /**
   * Begins the steps anew. `data` is the current version as the site keeps it, or, with `editOver`, an edit over that
   * version (null: over none).
   */
  initialize(data: EditorData, editOver?: string | null): void;
  canUndo(): boolean;
  canRedo(): boolean;
  undo(): Promise<void>;
  redo(): Promise<void>;
  /** Records the editor's changes until the returned function is called. */
  start(): () => void;
}

export type EditorHistory = StoreApi<EditorHistoryState>;

/** A drag, a slider or a typed word becomes one step. */
const STEP_PAUSE_MS = 300;
/** A quick run of steps is held together, so that nothing of it is saved on the way. */
const SETTLE_MS = 100;

/**
 * 撤銷 and 重做 of one opening of the image editor. Where its steps end, they go on through the versions of the design:
 *
 *     version 2 ◀ version 3 ◀ [ step 0 ◀ step 1 ◀ step 2 ]
 *                                version 4, as it was opened
 *
 * A step counts as the person's edit and is saved as a new version. A version is already kept by the site.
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
  /** Drops the wait of a change that is no step yet. */
  let dropHeldChange: (() => void) | null = null;
  let heldAt = 0;
  let dropSettleWait = () => {};
  let isSwitching = false;
  /** What the last step, edit or opening left on the editor. */
  let shown = canvasOf(editor.getState());

  return createStore<EditorHistoryState>()((set, get) => {
    const base = (): StepsBase => ({ ...get(), versions: versions.read().list });

    const dropHeld = () => {
      dropHeldChange?.();
      dropHeldChange = null;
    };
    /** The canvas is read when the change has come to rest, since a drag or a stroke changes it at each move. */
    const hold = () => {
      if (get().replaying || editor.getState().draftQuestion) return;
      dropHeld();
      heldAt = timers.now();
      dropHeldChange = timers.after(STEP_PAUSE_MS, keepHeld);
    };
    const keepHeld = () => {
      if (dropHeldChange) keepStep();
    };
    /** The browser hears a press before a timer, so on a busy computer the next edit can come before the wait ends. */
    const keepRested = (canvas: HeldCanvas) => {
      if (dropHeldChange && timers.now() - heldAt >= STEP_PAUSE_MS) keepStep(canvas);
    };
    const keepStep = (canvas = canvasOf(editor.getState())) => {
      dropHeld();
      shown = canvas;
      const { steps } = get();
      const next = withStep(get(), snapshotOf(canvas));
      const hasLostFirst = steps.length > 0 && next.steps[0] !== steps[0];
      set({ ...next, ...(hasLostFirst && { baseIsFirstStep: false }) });
    };

    const putOn = (at: number) => {
      const { toolMode, selectedLayerId, loadSnapshot } = editor.getState();
      set({ at });
      loadSnapshot(get().steps[at]!);
      // Whoever takes a stroke back draws on in the same drawing: a new one could not rub out what is left of it.
      const isDrawnIn = editor.getState().layers.some(({ id }) => id === selectedLayerId);
      if (toolMode === 'DRAWING' && isDrawnIn) editor.setState({ toolMode, selectedLayerId });
      shown = canvasOf(editor.getState());
    };
    const goTo = async ({ id }: EditFileVersion) => {
      const data = seenVersions.get(id);
      const putSeen = () => {
        editor.getState().loadSaved(data!);
        versions.setCurrent(id);
        get().initialize(data!);
      };
      isSwitching = true;
      const going = data ? replaceCanvas(async () => putSeen) : switchToVersion(id);
      await going.finally(() => (isSwitching = false));
    };

    /** Keeps the recording and the save away from what a step puts on the editor. */
    const holding = async (step: () => void | Promise<void>) => {
      dropSettleWait();
      shown = canvasOf(editor.getState());
      set({ replaying: true });
      pauseAutoSave(true);
      try {
        await step();
      } finally {
        dropSettleWait();
        dropSettleWait = timers.after(SETTLE_MS, () => {
          set({ replaying: false });
          pauseAutoSave(false);
          // An edit that followed at once is one all the same.
          if (!holdsCanvas(editor.getState(), shown)) hold();
        });
      }
    };
    /** Nothing is stepped over while the person is asked about a draft, or while a version is on its way. */
    const mayStep = () => {
      if (editor.getState().draftQuestion || isSwitching) return false;
      // An edit that followed the last step at once has not been held yet.
      if (get().replaying && !holdsCanvas(editor.getState(), shown)) keepStep();
      keepHeld();
      return true;
    };

    return {
      steps: [],
      at: -1,
      baseVersionId: null,
      baseIsFirstStep: true,
      replaying: false,

      initialize(data, editOver) {
        dropHeld();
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
        const under = versionUnderTheSteps(base());
        if (at > 0) await holding(() => putOn(at - 1));
        else if (under) await holding(() => goTo(under));
      },
      async redo() {
        if (!mayStep()) return;
        const { at, steps } = get();
        const ahead = versionAheadOfTheSteps(steps.length, base());
        if (at < steps.length - 1) await holding(() => putOn(at + 1));
        else if (ahead) await holding(() => goTo(ahead));
      },

      start() {
        const stop = editor.subscribe((state, before) => {
          if (holdsCanvas(state, canvasOf(before))) return;
          keepRested(canvasOf(before));
          hold();
        });
        return () => {
          stop();
          dropHeld();
        };
      },
    };
  });
}
