import type { WholeHistoryRecord } from '@velmora/core/history/history-record';
import { isWorkflowGraph } from '@velmora/core/workflow/graph/read-graph';
import { EMPTY_GRAPH, type WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { NodeTypeLookup } from '@velmora/core/workflow/node-form/node-type';
import { OLD_RUN_SAYING, OLD_VERSION_SAYING } from '@velmora/core/workflow/run/run-words';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createGraphStore, type GraphStore } from '../graph/graph-store';

/** A graph that the canvas shows in place of the workflow's own. Nobody can edit it. */
export interface OldGraph {
  kind: 'run' | 'version';
  /** Key the canvas by it. */
  id: string;
  /** The words of the banner over the canvas. */
  saying: string;
  graph: GraphStore;
}

export interface OldGraphView {
  /** Null while the canvas shows the workflow itself. */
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
      set({ viewing: { kind: 'run', id, saying: OLD_RUN_SAYING, graph: storeOf(graph) } }),
    showVersion({ id, content: { graph } }) {
      // A workflow has no graph until it is first saved.
      const held = isWorkflowGraph(graph) ? graph : EMPTY_GRAPH;
      set({
        viewing: { kind: 'version', id: `v${id}`, saying: OLD_VERSION_SAYING, graph: storeOf(held) },
      });
    },
    leave: () => set({ viewing: null }),
  }));
}
