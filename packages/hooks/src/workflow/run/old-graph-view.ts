import type { WholeHistoryRecord } from '@velmora/core/history/history-record';
import { isWorkflowGraph } from '@velmora/core/workflow/graph/read-graph';
import { EMPTY_GRAPH, type WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { NodeTypeLookup } from '@velmora/core/workflow/node-form/node-type';
import { OLD_RUN_TEXT, OLD_VERSION_TEXT } from '@velmora/core/workflow/run/run-words';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createGraphStore, type GraphStore } from '../graph/graph-store';

/** A graph that the canvas shows instead of that of the workflow. It cannot be edited. */
export interface OldGraph {
  kind: 'run' | 'version';
  /** Use it as the React key of the canvas. */
  id: string;
  /** The text of the banner above the canvas. */
  bannerText: string;
  graph: GraphStore;
}

export interface OldGraphView {
  /** Null while the canvas shows the graph of the workflow. */
  viewing: OldGraph | null;
  showRun(run: { id: string; graph: WorkflowGraph }): void;
  showVersion(record: Pick<WholeHistoryRecord, 'id' | 'content'>): void;
  leave(): void;
}

export type OldGraphViewStore = StoreApi<OldGraphView>;

export function createOldGraphViewStore({ typeOf }: { typeOf: NodeTypeLookup }): OldGraphViewStore {
  const storeOf = (graph: WorkflowGraph) => createGraphStore({ initial: graph, typeOf });
  return createStore<OldGraphView>((set) => ({
    viewing: null,
    showRun: ({ id, graph }) =>
      set({ viewing: { kind: 'run', id, bannerText: OLD_RUN_TEXT, graph: storeOf(graph) } }),
    showVersion({ id, content: { graph } }) {
      // A new workflow has no graph before the first save.
      const held = isWorkflowGraph(graph) ? graph : EMPTY_GRAPH;
      set({
        viewing: { kind: 'version', id: `v${id}`, bannerText: OLD_VERSION_TEXT, graph: storeOf(held) },
      });
    },
    leave: () => set({ viewing: null }),
  }));
}
