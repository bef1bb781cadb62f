import { outputLineLabel } from '../canvas/node-lines';
import type { PinnedLines } from '../pinned-data/pinned-data';
import { NO_ITEMS, type OpenedItems } from '../run/run-files';
import { RUN_NODE_UNREAD } from '../run/run-words';
import type { InputChoice } from './input-choices';
import { turnChoices, type PaneTurns } from './pane-turns';

export const WORKING_IN_THE_BACKGROUND = '進行中，AI 委託完成後會顯示輸出。';

export interface InputPaneView extends OpenedItems {
  lineNames: readonly string[];
  note: string;
  loading: boolean;
  pinned: boolean;
  truncated: boolean;
}

/**
 * The content of 「輸入資料」 for the picked node. Only the output lines that lead to the open node are shown. `outputNames`
 * are the names of the picked node's lines.
 */
export function shownInputPane({
  choice,
  pinned,
  pinIsCut,
  turns,
  outputNames,
}: {
  choice: InputChoice | undefined;
  pinned: PinnedLines | null;
  pinIsCut: boolean;
  turns: PaneTurns;
  outputNames: readonly string[];
}): InputPaneView {
  const { lines, files } = pinned ? withoutFiles(pinned) : turns;
  const shown = choice?.lines ?? [0];
  return {
    lines: shown.map((line) => lines[line] ?? []),
    files: shown.map((line) => files[line] ?? []),
    lineNames: shown.map((line) => outputLineLabel(outputNames, line)),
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
  outputLines: OpenedItems['lines'];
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
  lineCount,
}: {
  pinned: PinnedLines | null;
  pinIsCut: boolean;
  ran: PaneTurns;
  run: WindowRun;
  /** The number of output lines of the node. */
  lineCount: number;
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
    const { itemsRead, outputLines: lines, outputFiles: files, turns, picked } = run;
    const withTurns = { ...itemsOnly, choices: turnChoices(turns), picked };
    if (itemsRead === 'failed') return { ...withTurns, ...NO_ITEMS, note: RUN_NODE_UNREAD };
    return { ...withTurns, lines, files, loading: itemsRead === 'reading', truncated: run.truncated };
  };

  const shown = source();
  const { lines, files } = shown;
  const canType = !shown.loading && shown.note !== RUN_NODE_UNREAD;
  const places = Array.from({ length: Math.max(lineCount, lines.length) }, (_, line) => line);
  return {
    ...shown,
    lines: places.map((line) => lines[line] ?? []),
    files: places.map((line) => files[line] ?? []),
    canPin: canType && !shown.mayBeTruncated && (pinned !== null || !waiting),
    canType,
    canLinkTurns: !waiting && !hasRun,
  };
}

/** Pinned data contains no files. */
const withoutFiles = (lines: PinnedLines): OpenedItems => ({ lines, files: [] });
