import type { CustomDataRow, FieldValues } from '../../custom-data/row/custom-data-row';
import { editsCard } from '../../custom-data/row/reader-row';
import type { DraftOverride } from '../../custom-data/draft/draft-seeds';
import type { CustomTableField } from '../../custom-table/field/custom-table-field';
import { valueInShapeOf } from '../../custom-table/field-editor/field-type-changes';
import { cardSettingsOf } from '../../custom-table/field-layout/card-settings';
import { fittingDefault } from '../../custom-table/field-layout/fitting-default';
import { fieldTokenOf, type FieldLayoutEntry } from '../../custom-table/field-layout/field-layout';
import { groupKeyOf, TICKED_KEY } from '../../custom-table/row-grouping/group-token';
import { groupKindOf } from '../../custom-table/row-grouping/row-grouping';
import { editsEntry, type OptionAccess } from '../../custom-table/table/field-access';
import type { BoardView } from '../../table-view/table-view';

export const GROUP_MOVE_WORDS = {
  failed: '沒有移動這張卡片，請再試一次。',
  /** Shown when the response was lost, so that the site may have moved the card. */
  unsure: '連線中斷，不確定卡片有沒有移動。',
  notHere: '不能放在這一欄',
};

export const GROUP_NEW_CARD_WORDS = { add: '新增' };

type Person = { id: string; name: string | null; avatarUrl: string | null };
/** The person whose cards the group holds. */
export type GroupOfPerson = { person?: Person | undefined } | null;

type View = Pick<BoardView, 'field_layout'> | null;

/** The field values that put a row into a group, by field id. */
export const groupMoveValues = (
  field: CustomTableField,
  token: string,
  group: GroupOfPerson = null,
): FieldValues => ({ [field.id]: groupValueOf(field, groupKeyOf(token), group) });

function groupValueOf(field: CustomTableField, key: string | null, group: GroupOfPerson): unknown {
  const kind = groupKindOf(field);
  if (kind === 'tick') return key === TICKED_KEY;
  if (kind !== 'person' || key === null) return key;
  const person: Person = group?.person ?? { id: key, name: null, avatarUrl: null };
  return field.is_multiple ? [person] : person;
}

/**
 * Whether the person may move the card out of its group. Never for a field with several values, because the move would
 * replace all of them.
 */
export function mayMoveCard(
  row: Pick<CustomDataRow, 'field_access' | 'option_access' | 'read_only'>,
  field: CustomTableField,
  key: string | null,
): boolean {
  if (field.is_multiple || !editsCard(row, fieldTokenOf(field.id))) return false;
  return key === null || groupKindOf(field) !== 'option' || mayPick(row.option_access, field, key);
}

/** Whether a card may be dropped into a group. */
export function acceptsDrop(
  row: Pick<CustomDataRow, 'option_access'>,
  field: CustomTableField,
  fromKey: string | null,
  toKey: string | null,
  view: View,
): boolean {
  if (fromKey === toKey) return false;
  const kind = groupKindOf(field);
  if (kind === 'tick') return true;
  if (toKey === null) return !requiresField(view, field);
  return kind !== 'option' || mayPick(row.option_access, field, toKey);
}

/** Whether the column of a group shows the button 新增. */
export function mayStartInGroup(
  view: BoardView,
  viewsForNewRows: readonly { id: string }[],
  field: CustomTableField,
  token: string,
): boolean {
  const key = groupKeyOf(token);
  if (!viewsForNewRows.some(({ id }) => id === view.id)) return false;
  if (!editsEntry(view.field_words, fieldTokenOf(field.id))) return false;
  if (key === null && requiresField(view, field)) return false;
  if (groupKindOf(field) !== 'option') return true;

  const mayPickIt = (option: string) => mayPick(view.option_words, field, option);
  if (key !== null && !mayPickIt(key)) return false;
  // The site gives a new row its default value. A person who may not choose that option may not replace it either, so
  // the row would land in another group.
  const entry = layoutEntryOf(view, field);
  const preset = entry && valueInShapeOf(field, fittingDefault(field, cardSettingsOf(entry).default_value));
  return typeof preset !== 'string' || preset === key || mayPickIt(preset);
}

/** The value of the grouping field for a new card in this column. It replaces the field's default value. */
export const groupNewCardOverride = (
  field: CustomTableField,
  token: string,
  group: GroupOfPerson = null,
): DraftOverride => ({ fieldId: field.id, value: groupMoveValues(field, token, group)[field.id] ?? null });

const layoutEntryOf = (view: View, field: Pick<CustomTableField, 'id'>): FieldLayoutEntry | null =>
  view?.field_layout?.find(({ entry }) => entry === fieldTokenOf(field.id)) ?? null;

function requiresField(view: View, field: CustomTableField): boolean {
  const entry = layoutEntryOf(view, field);
  return entry !== null && cardSettingsOf(entry).required === true;
}

/** Every option of a field may be chosen if `access` has no list for the field. */
const mayPick = (access: OptionAccess | undefined, { id }: CustomTableField, option: string): boolean =>
  access?.[id]?.includes(option) ?? true;
