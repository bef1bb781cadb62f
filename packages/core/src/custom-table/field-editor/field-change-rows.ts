import type { CustomTableField } from '../field/custom-table-field';
import { fieldTypeName } from '../field/field-type-names';
import type { CustomTable, UnseenViewPicks, ViewPick } from '../table/custom-table';
import { fieldChangeWarning } from './field-change-warning';
import type { FieldDraft } from './field-draft';
import { fieldDrafts, type FieldList } from './field-list';
import type { WarningLevel } from './type-change-cost';

/** One line of the question before a save that would delete data or settings. */
export interface FieldChangeRow {
  key: string;
  /** The name of the field. Empty for a line about a view. */
  name: string;
  /** The names of the old and the new type, if the type was changed. */
  fromLabel: string | null;
  toLabel: string | null;
  level: WarningLevel;
  message: string;
}

/** Whether a view keeps a setting because the same save sends a new value for it. */
export type KeepsPick = (pick: ViewPick) => boolean;

/** The data and settings that saving the list now would delete, apart from removed fields. */
export function fieldListChangeRows(list: FieldList, keeps: KeepsPick = () => false): FieldChangeRow[] {
  const drafts = fieldDrafts(list);
  const { savedFields, picks, unseenPicks } = list.original;
  const unseen = unseenClearedLine(unseenPicks, drafts);
  return fieldChangeRows(drafts, savedFields, [
    ...clearedPickLines(picks, drafts, keeps),
    ...(unseen ? [unseen] : []),
  ]);
}

/** Removed fields are left out, because the person removed them on purpose. */
const fieldChangeRows = (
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

/** The texts for view settings that a save can clear, by the kind of view and the name of the setting. */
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

/** The text for a view setting if the save clears it. */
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

const clearedPickLines = (
  picks: readonly ViewPick[],
  drafts: readonly FieldDraft[],
  keeps: KeepsPick,
): FieldChangeRow[] =>
  picks.flatMap((each) => {
    const words = clearedPickWords(each.kind, each.pick, each.field_id, drafts);
    if (!words || keeps(each)) return [];
    return [pickRow(`view-${each.view_id}-${each.pick}`, words.line(each.view_name))];
  });

/** For views that the person may not see, only their number is given. */
function unseenClearedLine(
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

/**
 * The line that says that a view will lose its saved setting for a field, because the field was changed to a type that
 * the setting does not support. Null if the view keeps the setting. `types` are the supported types.
 */
export function clearedPickLine(
  fields: readonly Pick<FieldDraft, 'id' | 'type'>[],
  saved: { fieldId: number | null; types: readonly string[] },
  line: { key: string; message: string },
): FieldChangeRow | null {
  const field = saved.fieldId === null ? undefined : fields.find(({ id }) => id === saved.fieldId);
  return !field || saved.types.includes(field.type) ? null : pickRow(line.key, line.message);
}

/** The table without the settings of a deleted view. Used until the table is read again. */
export const tableWithoutPicksOf = (table: CustomTable, viewId: string): CustomTable => ({
  ...table,
  view_picks: table.view_picks.filter((pick) => pick.view_id !== viewId),
});
