import { hasSameJson } from '@velmora/core/json/has-same-json';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { useEffect, useState } from 'react';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { GraphStore } from './graph-store';

export interface CanvasHistoryState {
  /** The graphs for `undo`, from old to new. */
  past: readonly WorkflowGraph[];
  /** The graphs for `redo`. The next one is the last. */
  future: readonly WorkflowGraph[];
  /** Records every change of the graph. Returns the function that stops it. */
  start(): () => void;
  undo(): void;
  redo(): void;
}

export type CanvasHistoryStore = StoreApi<CanvasHistoryState>;

type Steps = Pick<CanvasHistoryState, 'past' | 'future'>;

const MOST_STEPS = 50;
const NO_STEPS: Steps = { past: [], future: [] };

/** The undo history of a canvas. It can keep whole graphs, because they share their nodes. */
export function createCanvasHistory(graphStore: GraphStore): CanvasHistoryStore {
  let lastGraph = graphStore.getState().graph;
  let isOwnEdit = false;

  return createStore<CanvasHistoryState>((set, get) => {
    const clear = () => {
      lastGraph = graphStore.getState().graph;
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
        // If the graph has changed while the history was stopped, its steps no longer fit.
        if (graphStore.getState().graph !== lastGraph) clear();
        return graphStore.subscribe((now, before) => {
          // The steps of another workflow must not be applied to this one.
          if (now.loadCount !== before.loadCount) return clear();
          if (now.graph === lastGraph) return;
          const last = lastGraph;
          lastGraph = now.graph;
          if (isOwnEdit || hasSameJson(last, lastGraph)) return;
          set({ past: [...get().past, last].slice(-MOST_STEPS), future: [] });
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
    };
  });
}

/** The undo history of a canvas. It records while the caller is mounted. */
export function useCanvasHistory(graphStore: GraphStore): CanvasHistoryStore {
  const [history] = useState(() => createCanvasHistory(graphStore));
  useEffect(() => history.getState().start(), [history]);
  return history;
}
