import { outputLabel } from '../canvas/inputs-and-outputs';
import type { PinnedOutputs } from '../pinned-data/pinned-data';
import { NO_ITEMS, type OpenedItems } from '../run/run-files';
import { RUN_NODE_UNREAD } from '../run/run-words';
import type { InputChoice } from './input-choices';
import { turnChoices, type PaneTurns } from './pane-turns';

export const WORKING_IN_THE_BACKGROUND = '進行中，AI 委託完成後會顯示輸出。';

export interface InputPaneView extends OpenedItems {
  outputNames: readonly string[];
  note: string;
  loading: boolean;
  pinned: boolean;
  truncated: boolean;
}

/**
 * The content of 「輸入資料」 for the picked node. Only the outputs that lead to the open node are shown. `outputNames` are
 * the names of the picked node's outputs.
 */
export function shownInputPane({
  choice,
  pinned,
  pinIsCut,
  turns,
  outputNames,
}: {
  choice: InputChoice | undefined;
  pinned: PinnedOutputs | null;
  pinIsCut: boolean;
  turns: PaneTurns;
  outputNames: readonly string[];
}): InputPaneView {
  const { itemLists, files } = pinned ? withoutFiles(pinned) : turns;
  const shown = choice?.outputs ?? [0];
  return {
    itemLists: shown.map((output) => itemLists[output] ?? []),
    files: shown.map((output) => files[output] ?? []),
    outputNames: shown.map((output) => outputLabel(outputNames, output)),
    note: pinned ? '' : turns.note,
    loading: pinned === null && turns.loading,
    pinned: pinned !== null,
    truncated: pinned ? pinIsCut : turns.truncated,
  };
}

/** The result of running only this node from its dialog. */
export interface WindowRun {
  hasRun: boolean;
  waiting: boolean;
  outputItemLists: OpenedItems['itemLists'];
  outputFiles: OpenedItems['files'];
  truncated: boolean;
  itemsRead: 'reading' | 'read' | 'failed';
  turns: readonly unknown[];
  picked: string;
}

export interface OutputPaneView extends PaneTurns {
  /**
   * Whether the shown items can be pinned. They must be loaded first, because empty data would be pinned otherwise, and
   * the first items of more must not be taken for all.
   */
  canPin: boolean;
  /**
   * Whether the person can type data to pin. This is possible even while the node is still working in the background.
   */
  canType: boolean;
  /**
   * Whether the shown passes are from a run of the whole workflow, and not of this node alone. A pass is one execution
   * of a node in a run. The input pane can then show the pass with the same number.
   */
  canLinkTurns: boolean;
}

/** The content of 「輸出資料」. Pinned data has priority, because the next nodes receive it. */
export function shownOutputPane({
  pinned,
  pinIsCut,
  ran,
  run,
  outputCount,
}: {
  pinned: PinnedOutputs | null;
  pinIsCut: boolean;
  ran: PaneTurns;
  run: WindowRun;
  /** The number of outputs of the node. */
  outputCount: number;
}): OutputPaneView {
  const { waiting, hasRun } = run;
  const itemsOnly = {
    choices: [],
    picked: '',
    loading: false,
    truncated: false,
    note: waiting ? WORKING_IN_THE_BACKGROUND : '',
  };
  const source = (): PaneTurns => {
    if (pinned) return { ...itemsOnly, ...withoutFiles(pinned), truncated: pinIsCut };
    if (waiting) return { ...itemsOnly, ...NO_ITEMS };
    if (!hasRun) return ran;
    const { itemsRead, outputItemLists: itemLists, outputFiles: files, turns, picked } = run;
    const withTurns = { ...itemsOnly, choices: turnChoices(turns), picked };
    if (itemsRead === 'failed') return { ...withTurns, ...NO_ITEMS, note: RUN_NODE_UNREAD };
    return { ...withTurns, itemLists, files, loading: itemsRead === 'reading', truncated: run.truncated };
  };

  const shown = source();
  const { itemLists, files } = shown;
  const canType = !shown.loading && shown.note !== RUN_NODE_UNREAD;
  const places = Array.from({ length: Math.max(outputCount, itemLists.length) }, (_, output) => output);
  return {
    ...shown,
    itemLists: places.map((output) => itemLists[output] ?? []),
    files: places.map((output) => files[output] ?? []),
    canPin: canType && !shown.mayBeTruncated && (pinned !== null || !waiting),
    canType,
    canLinkTurns: !waiting && !hasRun,
  };
}

/** Pinned data contains no files. */
const withoutFiles = (itemLists: PinnedOutputs): OpenedItems => ({ itemLists, files: [] });
