import type { CustomTableField } from '../../custom-table/field/custom-table-field';
import type { FieldDraft } from '../../custom-table/field-editor/field-draft';
import { fieldDrafts, type FieldList } from '../../custom-table/field-editor/field-list';
import { fieldTokenOf } from '../../custom-table/field-layout/field-layout';
import { newFieldTokenOf } from '../../custom-table/field-layout/sent-field-token';
import { builtinNamesOf, type BuiltinField } from '../../custom-table/table/builtin-names';

/** The fields that are being edited in the same dialog, for the other tabs of a view's settings. */
export interface LayoutFields {
  titleHidden: boolean;
  contentHidden: boolean;
  builtinNames: Readonly<Record<BuiltinField, string>>;
  /** In the order of the list, including disabled ones. */
  drafts: readonly FieldDraft[];
  /** `field:{id}`, or the client key of a field that is not saved yet. */
  keyOf(draft: FieldDraft): string;
  byKey: ReadonlyMap<string, FieldDraft>;
  /** The fields as they were when the dialog was opened. */
  saved: ReadonlyMap<number, CustomTableField>;
}

export type LayoutFieldList = Pick<
  FieldList,
  'order' | 'drafts' | 'builtinHidden' | 'builtinLabels' | 'original'
>;

export function layoutFieldsOf(list: LayoutFieldList): LayoutFields {
  const clientKeys = clientKeysOf(list);
  const keyOf = (draft: FieldDraft) =>
    draft.id === undefined ? (clientKeys.get(draft) ?? '') : fieldTokenOf(draft.id);
  const drafts = fieldDrafts(list);
  return {
    titleHidden: list.builtinHidden.title,
    contentHidden: list.builtinHidden.content,
    builtinNames: builtinNamesOf(list.builtinLabels),
    drafts,
    keyOf,
    byKey: new Map(drafts.map((draft) => [keyOf(draft), draft])),
    saved: list.original.savedFields,
  };
}

/** Returns the token of a field in a save request that also contains the list of fields. */
export function sentTokenOf(list: Pick<LayoutFieldList, 'order' | 'drafts'>): (draft: FieldDraft) => string {
  const clientKeys = clientKeysOf(list);
  return (draft) =>
    draft.id === undefined
      ? newFieldTokenOf(list.order.indexOf(clientKeys.get(draft) ?? ''))
      : fieldTokenOf(draft.id);
}

const clientKeysOf = ({ order, drafts }: Pick<LayoutFieldList, 'order' | 'drafts'>) =>
  new Map(order.map((key) => [drafts[key], key]));
