import type { PickerOption } from '../../form/picker-option';
import type { NodeOutput } from '../run/run-endpoints';
import { itemsByLine, NO_ITEMS, runFilesIn, type OpenedItems } from '../run/run-files';
import type { WholeRunNodeRow } from '../run/run-record';
import { shownTurnAt, turnLabel } from '../run/run-rows';
import { RUN_NODE_UNREAD } from '../run/run-words';
import type { OutputRead } from './ancestor-groups';

/** What a data pane shows of one node: the items of one pass, and a picker of the others. */
export interface PaneTurns extends OpenedItems {
  /** Stands in place of items, or beside them. */
  note: string;
  loading: boolean;
  /** Whether the site kept only the first of the items. */
  truncated: boolean;
  /** Empty unless the node ran more than once. */
  choices: readonly PickerOption[];
  /** The number of the pass on the screen, counted from 1. Empty without any. */
  picked: string;
}

export const NEVER_RAN_NOTE = '這個節點還沒有執行過。';

type Turn = NodeOutput['turns'][number];

/** The pass that has to be read by itself. The newest came with the output. */
export function olderTurnPicked(output: NodeOutput | undefined, picked: string): Turn | undefined {
  const turn = output && shownTurnAt(output.turns, picked);
  return turn === output?.turns.at(-1) ? undefined : turn;
}

export interface TurnsOnScreen {
  newest: OutputRead;
  /** The read of the older pass that was picked. */
  older: { row?: WholeRunNodeRow | undefined; failed: boolean } | null;
  picked: string;
  loading: boolean;
}

export function shownTurns({ newest, older, picked, loading }: TurnsOnScreen): PaneTurns {
  const output = newest.failed ? undefined : newest.output;
  const turns = output?.turns ?? [];
  const items = older ? older.row && itemsByLine(older.row.output_items) : output && itemsIn(output);
  const isUnread = newest.failed || Boolean(older?.failed);
  const ownNote = output?.note || (output?.run_id === null ? NEVER_RAN_NOTE : '');
  const shown = shownTurnAt(turns, picked);
  return {
    ...(items ?? NO_ITEMS),
    note: isUnread ? RUN_NODE_UNREAD : ownNote,
    loading,
    truncated: (older ? older.row : output)?.is_truncated ?? false,
    choices: turnChoices(turns),
    picked: shown ? String(turns.indexOf(shown) + 1) : '',
  };
}

export const turnChoices = (turns: readonly unknown[]): PickerOption[] =>
  turns.length > 1 ? turns.map((_, at) => ({ value: String(at + 1), label: turnLabel(at + 1) })) : [];

/** Where the other pane goes when both follow each other: to the pass of the same number, if its node has one. */
export const followedTurn = (picked: string, other: Pick<PaneTurns, 'choices' | 'picked'>): string =>
  other.choices.some(({ value }) => value === picked) ? picked : other.picked;

const itemsIn = ({ lines, files = [] }: NodeOutput): OpenedItems =>
  lines.length === 0 ? NO_ITEMS : { lines, files: lines.map((_, at) => (files[at] ?? []).map(runFilesIn)) };
