import { useQuery } from '@tanstack/react-query';
import {
  followedTurn,
  isOlderTurn,
  shownTurns,
  type PaneTurns,
} from '@velmora/core/workflow/node-data/pane-turns';
import { shownTurnAt } from '@velmora/core/workflow/run/run-rows';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { useHttpClient } from '../../http/http-client-context';
import { earlierOutputQuery, nodeOutputQuery, nodeTurnQuery } from './node-output-query';
import { createNodePick, pickFor, type NodePickStore } from './node-pick';

/**
 * Which pass of its node each data pane shows, and whether changing it in one pane also changes the other. A pass is
 * one execution of a node in a run.
 */
export interface LinkedTurns {
  link: StoreApi<{ on: boolean; set(on: boolean): void }>;
  input: NodePickStore;
  output: NodePickStore;
}

/** Create new ones when another workflow is opened. `linkOn` keeps the person's choice. */
export const createLinkedTurns = (linkOn = true): LinkedTurns => ({
  link: createStore((set) => ({ on: linkOn, set: (on) => set({ on }) })),
  input: createNodePick(),
  output: createNodePick(),
});

export interface LinkedTurnsView {
  input: PaneTurns;
  output: PaneTurns;
  linked: boolean;
  pickInput(turn: string): void;
  pickOutput(turn: string): void;
  setLinked(on: boolean): void;
}

/**
 * `inputNode` is the node whose output 「輸入資料」 shows. It is empty if its items are pinned, or if the open node has no
 * input. `inputNodeOutputs` are the outputs of `inputNode` that lead to the open node.
 */
export function useLinkedTurns(
  { link, input: inputPicks, output: outputPicks }: LinkedTurns,
  workflowId: string,
  outputNode: string,
  inputNode: string,
  inputNodeOutputs: readonly number[],
): LinkedTurnsView {
  const input = useNodeTurns(inputPicks, workflowId, inputNode, inputNodeOutputs);
  const output = useNodeTurns(outputPicks, workflowId, outputNode);
  const linked = useStore(link, ({ on }) => on);

  const pickInput = (turn: string) => inputPicks.getState().pick(inputNode, turn);
  const pickOutput = (turn: string) => outputPicks.getState().pick(outputNode, turn);
  return {
    input,
    output,
    linked,
    pickInput(turn) {
      pickInput(turn);
      if (linked) pickOutput(followedTurn(turn, output));
    },
    pickOutput(turn) {
      pickOutput(turn);
      if (linked) pickInput(followedTurn(turn, input));
    },
    setLinked: link.getState().set,
  };
}

const NO_OUTPUTS: readonly number[] = [];

/**
 * Reads the output of a node, one pass at a time. With an empty name, reads nothing. Until the person chooses a pass,
 * this is the newest one with output. If `outputs` are given, only their output counts.
 */
function useNodeTurns(
  picks: NodePickStore,
  workflowId: string,
  nodeName: string,
  outputs = NO_OUTPUTS,
): PaneTurns {
  const http = useHttpClient();
  const newest = useQuery(nodeOutputQuery(http, workflowId, nodeName));
  const output = newest.isError ? undefined : newest.data;

  const earlierTurn = useQuery(earlierOutputQuery(http, output, outputs));
  const earlierTurnAt = output?.turns.findIndex(({ id }) => id === earlierTurn.data?.id) ?? -1;
  const pickedByHand = useStore(picks, (state) => pickFor(state, nodeName));
  const picked = pickedByHand || (earlierTurnAt < 0 ? '' : String(earlierTurnAt + 1));

  const turnId = (!earlierTurn.isLoading && shownTurnAt(output?.turns ?? [], picked)?.id) || null;
  const readBefore = turnId !== null && turnId === earlierTurn.data?.id ? earlierTurn.data : undefined;
  const turn = useQuery(nodeTurnQuery(http, output?.run_id ?? null, readBefore ? null : turnId));
  const { isError: newestFailed } = newest;
  const { data: row = readBefore, isLoading: turnLoading, isError: turnFailed } = turn;
  const loading = newest.isLoading || earlierTurn.isLoading || (isOlderTurn(output, picked) && turnLoading);
  return useMemo(
    () =>
      shownTurns({
        newest: { output, failed: newestFailed },
        turn: { row, loading: turnLoading, failed: turnFailed },
        picked,
        loading,
      }),
    [output, newestFailed, row, turnLoading, turnFailed, picked, loading],
  );
}
