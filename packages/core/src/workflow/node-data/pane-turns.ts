import type { PickerOption } from '../../form/picker-option';
import type { NodeOutput } from '../run/run-endpoints';
import { itemsByOutput, NO_ITEMS, runFilesIn, type OpenedItems } from '../run/run-files';
import type { WholeRunNodeRow } from '../run/run-record';
import { shownTurnAt, turnLabel } from '../run/run-rows';
import { RUN_NODE_UNREAD } from '../run/run-words';
import type { OutputRead } from './ancestor-groups';

/** The items of one pass of a node, and the options for choosing another pass. */
export interface PaneTurns extends OpenedItems {
  /** A message that is shown with the items or instead of them. */
  note: string;
  loading: boolean;
  /** Whether the site has stored only the first items. */
  truncated: boolean;
  /** True until it is known whether the site has stored only the first items. */
  mayBeTruncated?: boolean;
  /** Empty unless the node ran more than once. */
  choices: readonly PickerOption[];
  /** The number of the shown pass, counted from 1. Empty if there is none. */
  picked: string;
}

const NEVER_RAN_NOTE = '這個節點還沒有執行過。';

/** Whether the picked pass is an older one. The items of the last pass are already part of the output. */
export const isOlderTurn = (output: NodeOutput | undefined, picked: string): boolean =>
  output !== undefined && shownTurnAt(output.turns, picked) !== output.turns.at(-1);

export interface TurnsOnScreen {
  newest: OutputRead;
  /** The result of reading the picked pass by itself. Only this tells whether all of its items were stored. */
  turn: { row?: WholeRunNodeRow | undefined; loading: boolean; failed: boolean };
  picked: string;
  loading: boolean;
}

export function shownTurns({ newest, turn, picked, loading }: TurnsOnScreen): PaneTurns {
  const output = newest.failed ? undefined : newest.output;
  const turns = output?.turns ?? [];
  const isOlder = isOlderTurn(output, picked);
  const items = isOlder ? turn.row && itemsByOutput(turn.row.output_items) : output && itemsIn(output);
  const isUnread = newest.failed || (isOlder && turn.failed);
  const ownNote = output?.note || (output?.run_id === null ? NEVER_RAN_NOTE : '');
  const shown = shownTurnAt(turns, picked);
  return {
    ...(items ?? NO_ITEMS),
    note: isUnread ? RUN_NODE_UNREAD : ownNote,
    loading,
    truncated: turn.row?.is_truncated ?? false,
    mayBeTruncated: turn.loading,
    choices: turnChoices(turns),
    picked: shown ? String(turns.indexOf(shown) + 1) : '',
  };
}

export const turnChoices = (turns: readonly unknown[]): PickerOption[] =>
  turns.length > 1 ? turns.map((_, at) => ({ value: String(at + 1), label: turnLabel(at + 1) })) : [];

/** The pass that the other pane shows if both are linked: the one with the same number, if its node has it. */
export const followedTurn = (picked: string, other: Pick<PaneTurns, 'choices' | 'picked'>): string =>
  other.choices.some(({ value }) => value === picked) ? picked : other.picked;

const itemsIn = ({ lines, files = [] }: NodeOutput): OpenedItems =>
  lines.length === 0
    ? NO_ITEMS
    : { itemLists: lines, files: lines.map((_, at) => (files[at] ?? []).map(runFilesIn)) };
