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
 * 「輸入資料」 of the open node, for the node that was picked in it. Only the output lines that lead here are shown: a
 * column of another one would never hold a value. `outputNames` are the names of that node's lines.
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

/** What the window's own run of the node gave out. */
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
  /** Whether these are the node's items. Pinned before they were read, the pin would be empty. */
  canPin: boolean;
  /** The same for items that a person types. They need not wait for a node that works in the background for hours. */
  canType: boolean;
  /** Whether the passes on the screen are those of a whole run, which the input pane can follow. */
  canLinkTurns: boolean;
}

/** 「輸出資料」 of the open node. A pin comes first, since the next nodes get its items. */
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
  /** How many output lines the node has. */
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
    const passes = { ...itemsOnly, choices: turnChoices(turns), picked };
    if (itemsRead === 'failed') return { ...passes, ...NO_ITEMS, note: RUN_NODE_UNREAD };
    return { ...passes, lines, files, loading: itemsRead === 'reading', truncated: run.truncated };
  };

  const shown = source();
  const { lines, files } = shown;
  const canType = !shown.loading && shown.note !== RUN_NODE_UNREAD;
  const places = Array.from({ length: Math.max(lineCount, lines.length) }, (_, line) => line);
  return {
    ...shown,
    lines: places.map((line) => lines[line] ?? []),
    files: places.map((line) => files[line] ?? []),
    canPin: canType && (pinned !== null || !waiting),
    canType,
    canLinkTurns: !waiting && !hasRun,
  };
}

/** A pin keeps the `json` of its items alone. */
const withoutFiles = (lines: PinnedLines): OpenedItems => ({ lines, files: [] });
