/*
 * Puts up to two questions before the run of the open node. `press` asks about half-typed fields,
 * then starts the run, or opens the pin question if the node is pinned; in that case `confirm`
 * starts it. `forget` closes the pin question and clears the run store.
 */
import { useQueryClient } from '@tanstack/react-query';
import { rereadAfter } from '@velmora/hooks/http/reread-if-unsure';
import { useAskToConfirm } from '@velmora/hooks/platform/platform-context';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import type { PinnedData } from '@velmora/hooks/workflow/graph/pinned-data';
import type { NodeSettingsStore } from '@velmora/hooks/workflow/node-form/node-settings-store';
import { createNodeRun, type NodeRunStore } from '@velmora/hooks/workflow/run/node-run';
import { runPinnedNode } from '@velmora/hooks/workflow/run/run-pinned-node';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useCallback, useState } from 'react';
import { useEditorStore } from '../../contexts/editor-context';
import { useWorkflowRun } from '../../contexts/run-context';

export interface SaveAndRun {
  nodeRun: NodeRunStore;
  /** Handles 「儲存並執行」. It asks first if typed text would be ignored, or if the node has pinned data. */
  press(): Promise<void>;
  /** Removes the results, and stops waiting for a run in the background. */
  forget(): void;
  question: PinQuestion;
}

/** The question 「更新釘選資料」. */
export interface PinQuestion {
  isOpen: boolean;
  /** Whether the items of the run replace the pinned ones. */
  cover: boolean;
  setCover(cover: boolean): void;
  confirm(): void;
  cancel(): void;
}

const HALF_TYPED_QUESTION = '有些欄位的內容還沒填完，存不下來。要不要照那些欄位原本的內容儲存並執行？';

export function useSaveAndRun(settings: NodeSettingsStore, pins: PinnedData): SaveAndRun {
  const http = useHttpClient();
  const editor = useEditorStore();
  const socket = useWorkspaceServices()?.socket ?? null;
  const { remember } = useWorkflowRun();
  const queryClient = useQueryClient();
  // Kept in state so that one store lasts over all renders.
  const [nodeRun] = useState(() =>
    createNodeRun({
      ...{ http, editor, settings, remember },
      socketOf: () => socket?.get() ?? null,
      rereadAfter: (error) => rereadAfter(queryClient, error),
    }),
  );
  const askToConfirm = useAskToConfirm();
  const [isOpen, setIsOpen] = useState(false);
  const [cover, setCover] = useState(true);

  // The identity must stay the same between renders: the effect in `useNodeWindow` depends on it,
  // and its cleanup resets the window's state.
  const forget = useCallback(() => {
    setIsOpen(false);
    nodeRun.getState().forget();
  }, [nodeRun]);

  return {
    nodeRun,
    async press() {
      const { openName, halfTyped } = settings.getState();
      if (openName === null || nodeRun.getState().running) return;
      // Only entries marked 'form' raise this question, whereas closing the window asks about any
      // entry.
      const leavesOut = [...halfTyped.values()].includes('form');
      if (leavesOut && !(await askToConfirm.ask(HALF_TYPED_QUESTION))) return;
      // The window may have closed or moved to another node before the answer came. `run` takes no
      // name, so the press must end here.
      if (settings.getState().openName !== openName) return;
      if (!pins.isPinned(openName)) return void nodeRun.getState().run();
      // `cover` outlives the question, so a choice made for an earlier run is set back each time.
      setCover(true);
      setIsOpen(true);
    },
    forget,
    question: {
      isOpen,
      cover,
      setCover,
      confirm() {
        setIsOpen(false);
        void runPinnedNode(nodeRun, pins, cover);
      },
      cancel: () => setIsOpen(false),
    },
  };
}
