import { hasSameJson } from '@velmora/core/json/has-same-json';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { useEffect, useState } from 'react';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { GraphStore } from './graph-store';

export interface CanvasHistoryState {
  /** The graphs to which `undo` leads, newest last. */
  past: readonly WorkflowGraph[];
  /** The graphs to which `redo` leads, newest last. */
  future: readonly WorkflowGraph[];
  /** Records every change of the graph until the returned function is called. */
  start(): () => void;
  undo(): void;
  redo(): void;
  /** Forgets every step. */
  clear(): void;
}

export type CanvasHistoryStore = StoreApi<CanvasHistoryState>;

type Steps = Pick<CanvasHistoryState, 'past' | 'future'>;

const NO_STEPS: Steps = { past: [], future: [] };

/** The steps that a person can take back on a canvas. Whole graphs are cheap to keep, since they share their nodes. */
export function createCanvasHistory(graphStore: GraphStore, mostSteps = 50): CanvasHistoryStore {
  let heard = graphStore.getState().graph;
  let isOwnEdit = false;

  return createStore<CanvasHistoryState>((set, get) => {
    const clear = () => {
      heard = graphStore.getState().graph;
      set(NO_STEPS);
    };
    const stepTo = (graph: WorkflowGraph | undefined, steps: (current: WorkflowGraph) => Steps) => {
      if (!graph) return;
      set(steps(graphStore.getState().graph));
      isOwnEdit = true;
      try {
        graphStore.getState().edit(graph);
      } finally {
        isOwnEdit = false;
      }
    };

    return {
      ...NO_STEPS,

      start() {
        // What changed while nobody listened cannot be taken back step by step.
        if (graphStore.getState().graph !== heard) clear();
        return graphStore.subscribe((now, before) => {
          // The steps of another workflow would lead this one to somebody else's graph.
          if (now.loadCount !== before.loadCount) return clear();
          if (now.graph === heard) return;
          const last = heard;
          heard = now.graph;
          if (isOwnEdit || hasSameJson(last, heard)) return;
          set({ past: [...get().past, last].slice(-mostSteps), future: [] });
        });
      },

      undo() {
        const { past, future } = get();
        stepTo(past.at(-1), (current) => ({ past: past.slice(0, -1), future: [...future, current] }));
      },
      redo() {
        const { past, future } = get();
        stepTo(future.at(-1), (current) => ({ past: [...past, current], future: future.slice(0, -1) }));
      },
      clear,
    };
  });
}

/** The steps of a canvas, recorded while it is on screen. */
export function useCanvasHistory(graphStore: GraphStore): CanvasHistoryStore {
  const [history] = useState(() => createCanvasHistory(graphStore));
  useEffect(() => history.getState().start(), [history]);
  return history;
}
