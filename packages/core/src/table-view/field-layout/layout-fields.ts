import type { FieldDraft } from '../../custom-table/field-editor/field-draft';
import { fieldDrafts, type FieldList } from '../../custom-table/field-editor/field-list';
import { fieldTokenOf } from '../../custom-table/field-layout/field-layout';
import { newFieldTokenOf } from '../../custom-table/field-layout/sent-field-token';
import { builtinNamesOf, type BuiltinField } from '../../custom-table/table/builtin-names';

/** What the tabs of a view's settings read of the fields that the same box edits. */
export interface LayoutFields {
  titleHidden: boolean;
  contentHidden: boolean;
  builtinNames: Readonly<Record<BuiltinField, string>>;
  /** In the list's order, disabled ones included. */
  drafts: readonly FieldDraft[];
  /** `field:{id}`, or the field's client key while it is not saved. */
  keyOf(draft: FieldDraft): string;
  byKey: ReadonlyMap<string, FieldDraft>;
}

export type LayoutFieldList = Pick<FieldList, 'order' | 'drafts' | 'builtinHidden' | 'builtinLabels'>;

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
  };
}

/** The token under which the save that also carries the field list sends a field. */
export function sentTokenOf(list: Pick<LayoutFieldList, 'order' | 'drafts'>): (draft: FieldDraft) => string {
  const clientKeys = clientKeysOf(list);
  return (draft) =>
    draft.id === undefined
      ? newFieldTokenOf(list.order.indexOf(clientKeys.get(draft) ?? ''))
      : fieldTokenOf(draft.id);
}

const clientKeysOf = ({ order, drafts }: Pick<LayoutFieldList, 'order' | 'drafts'>) =>
  new Map(order.map((key) => [drafts[key], key]));
