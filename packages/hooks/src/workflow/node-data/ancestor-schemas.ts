import { useQueries } from '@tanstack/react-query';
import { VARIABLES_GROUP_ID, type OutputRead } from '@velmora/core/workflow/node-data/ancestor-groups';
import type { InputChoice } from '@velmora/core/workflow/node-data/input-choices';
import { headerId } from '@velmora/core/workflow/node-data/schema-rows';
import { itemsByOutput } from '@velmora/core/workflow/run/run-files';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { useHttpClient } from '../../http/http-client-context';
import { useSameWhileEqual } from '../../shared/use-same-while-equal';
import { earlierOutputQuery, nodeOutputQuery } from './node-output-query';

/** What is expanded and selected in the view 結構 of 「輸入資料」 for one open node. */
export interface AncestorSchemas {
  /** The nodes and fields that are collapsed. */
  collapsed: ReadonlySet<string>;
  /** The nodes that were expanded at least once. Only their items are read. */
  asked: ReadonlySet<string>;
  /** The index of the shown item, by the name of its node. */
  picked: ReadonlyMap<string, number>;
  /** Expands or collapses a node or a field. */
  toggle(id: string): void;
  pick(header: string, at: number): void;
}

export type AncestorSchemasStore = StoreApi<AncestorSchemas>;

/** At first, only the nearest node is expanded. */
export function createAncestorSchemas(choices: readonly InputChoice[]): AncestorSchemasStore {
  const [nearest, ...others] = choices.map(({ value }) => value);
  const names = new Map(choices.map(({ value }) => [headerId(value), value]));
  return createStore((set, get) => ({
    collapsed: new Set([...others, VARIABLES_GROUP_ID].map(headerId)),
    asked: new Set(nearest === undefined ? [] : [nearest]),
    picked: new Map(),
    toggle(id) {
      const collapsed = new Set(get().collapsed);
      const wasCollapsed = collapsed.delete(id);
      if (!wasCollapsed) collapsed.add(id);
      const name = names.get(id);
      set({
        collapsed,
        ...(wasCollapsed && name !== undefined && { asked: new Set([...get().asked, name]) }),
      });
    },
    pick(header, at) {
      const name = names.get(header);
      if (name !== undefined) set({ picked: new Map(get().picked).set(name, at) });
    },
  }));
}

export interface AncestorReadsOptions {
  workflowId: string;
  choices: readonly InputChoice[];
  /** Whether 結構 is visible. Otherwise nothing is read. */
  showing: boolean;
  /** Whether the node has pinned data. Its items are not read then. */
  isPinned(nodeName: string): boolean;
  nameOnSite(nodeName: string): string;
}

/** Reads the items of the nodes that were expanded. The result is by node name. */
export function useAncestorReads(
  store: AncestorSchemasStore,
  { workflowId, choices, showing, isPinned, nameOnSite }: AncestorReadsOptions,
): ReadonlyMap<string, OutputRead> {
  const http = useHttpClient();
  const asked = useStore(store, (state) => state.asked);
  const names = useSameWhileEqual(showing ? [...asked].filter((name) => !isPinned(name)) : []);
  const reads = useQueries({
    queries: names.map((name) => ({
      ...nodeOutputQuery(http, workflowId, nameOnSite(name)),
      refetchOnMount: false,
    })),
  });
  const earlierReads = useQueries({
    queries: names.map((name, at) =>
      earlierOutputQuery(http, reads[at]?.data, choices.find(({ value }) => value === name)?.outputs ?? []),
    ),
  });
  const outputs = useSameWhileEqual(
    reads.map(({ data }, at) =>
      earlierReads[at]?.isLoading || earlierReads[at]?.isError ? undefined : data,
    ),
  );
  const earlier = useSameWhileEqual(earlierReads.map(({ data }) => data));
  const failed = useSameWhileEqual(
    reads.map(({ isError }, at) => isError || earlierReads[at]?.isError === true),
  );
  return useMemo(() => {
    const readOf = (at: number): OutputRead => {
      const [output, turn] = [outputs[at], earlier[at]];
      const lines = turn && itemsByOutput(turn.output_items).itemLists.map((items) => [...items]);
      return { output: output && lines ? { ...output, lines } : output, failed: failed[at] ?? false };
    };
    return new Map(names.map((name, at) => [name, readOf(at)]));
  }, [names, outputs, earlier, failed]);
}
