import type { CustomTableField } from '../field/custom-table-field';
import { fieldTypeName } from '../field/field-type-names';
import type { CustomTable, UnseenViewPicks, ViewPick } from '../table/custom-table';
import { fieldChangeWarning } from './field-change-warning';
import type { FieldDraft } from './field-draft';
import { fieldDrafts, type FieldList } from './field-list';
import type { WarningLevel } from './type-change-cost';

/** One line of the question that is asked before a save which costs something. */
export interface FieldChangeRow {
  key: string;
  /** Empty for a line about a view. */
  name: string;
  /** The names of both types, where the type changed. */
  fromLabel: string | null;
  toLabel: string | null;
  level: WarningLevel;
  message: string;
}

/** A view whose settings the same save changes says which of its picks it keeps. */
export type KeepsPick = (pick: ViewPick) => boolean;

/** Everything that saving the list as it stands would cost. */
export function fieldListChangeRows(list: FieldList, keeps: KeepsPick = () => false): FieldChangeRow[] {
  const drafts = fieldDrafts(list);
  const { savedFields, picks, unseenPicks } = list.opened;
  const unseen = unseenClearedLine(unseenPicks, drafts);
  return fieldChangeRows(drafts, savedFields, [
    ...clearedPickLines(picks, drafts, keeps),
    ...(unseen ? [unseen] : []),
  ]);
}

/** A removed field has no line, because the person removed it on purpose. */
export const fieldChangeRows = (
  drafts: readonly FieldDraft[],
  savedFields: ReadonlyMap<number, CustomTableField>,
  clearedLines: readonly FieldChangeRow[],
): FieldChangeRow[] => [
  ...drafts.flatMap((draft): FieldChangeRow[] => {
    const saved = savedFields.get(draft.id ?? -1);
    const warning = saved && fieldChangeWarning(saved, draft);
    if (!warning) return [];
    const isRetyped = saved.type !== draft.type;
    return [
      {
        key: `field-${saved.id}`,
        name: draft.name,
        fromLabel: isRetyped ? fieldTypeName(saved.type) : null,
        toLabel: isRetyped ? fieldTypeName(draft.type) : null,
        ...warning,
      },
    ];
  }),
  ...clearedLines,
];

/** The picks that a save can clear, by the view's kind and the name of the pick. */
const CLEARED_PICK_WORDS = new Map([
  [
    'board:board_color_field_id',
    { types: ['select'], line: (view: string) => `看板「${view}」的卡片顏色會被取消。` },
  ],
  [
    'calendar:calendar_field_id',
    { types: ['datetime'], line: (view: string) => `行事曆「${view}」的行事曆欄位會被取消。` },
  ],
  [
    'calendar:calendar_color_field_id',
    { types: ['select'], line: (view: string) => `行事曆「${view}」的顏色會被取消。` },
  ],
]);

/** The words of a pick, if the save clears it. */
function clearedPickWords(kind: string, pick: string, fieldId: number, drafts: readonly FieldDraft[]) {
  const words = CLEARED_PICK_WORDS.get(`${kind}:${pick}`);
  const field = drafts.find(({ id }) => id === fieldId);
  const isKept = field && !field.is_hidden && words?.types.includes(field.type);
  return isKept ? undefined : words;
}

const pickRow = (key: string, message: string): FieldChangeRow => ({
  key,
  name: '',
  fromLabel: null,
  toLabel: null,
  level: 'risky',
  message,
});

export const clearedPickLines = (
  picks: readonly ViewPick[],
  drafts: readonly FieldDraft[],
  keeps: KeepsPick,
): FieldChangeRow[] =>
  picks.flatMap((each) => {
    const words = clearedPickWords(each.kind, each.pick, each.field_id, drafts);
    if (!words || keeps(each)) return [];
    return [pickRow(`view-${each.view_id}-${each.pick}`, words.line(each.view_name))];
  });

/** Views that the reader does not see are only counted. */
export function unseenClearedLine(
  unseen: readonly UnseenViewPicks[],
  drafts: readonly FieldDraft[],
): FieldChangeRow | null {
  const count = unseen.filter(({ kind, picks }) =>
    picks.some(({ pick, field_id: fieldId }) => clearedPickWords(kind, pick, fieldId, drafts)),
  ).length;
  return count === 0
    ? null
    : pickRow('unseen-views', `另外還有 ${count} 個你看不到的看板、行事曆或資料集會清掉這個設定。`);
}

/** The line of one pick that a view holds. Only a type that it does not take clears it here. */
export function clearedPickLine(
  fields: readonly Pick<FieldDraft, 'id' | 'type'>[],
  saved: { fieldId: number | null; types: readonly string[] },
  line: { key: string; message: string },
): FieldChangeRow | null {
  const field = saved.fieldId === null ? undefined : fields.find(({ id }) => id === saved.fieldId);
  return !field || saved.types.includes(field.type) ? null : pickRow(line.key, line.message);
}

/** For the listed table after a view was deleted, until the table is read again. */
export const tableWithoutPicksOf = (table: CustomTable, viewId: string): CustomTable => ({
  ...table,
  view_picks: table.view_picks.filter((pick) => pick.view_id !== viewId),
});
