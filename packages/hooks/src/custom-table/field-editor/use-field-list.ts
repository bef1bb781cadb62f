import {
  cardDragMarks,
  BUILTIN_CARD_KEYS,
  type CardDragMarks,
} from '@velmora/core/custom-table/field-editor/card-order';
import {
  fieldChangeWarning,
  type FieldChangeWarning,
} from '@velmora/core/custom-table/field-editor/field-change-warning';
import { isDraftChanged, type FieldDraft } from '@velmora/core/custom-table/field-editor/field-draft';
import { canRestoreBuiltin, savedFieldOf } from '@velmora/core/custom-table/field-editor/field-list';
import type { FieldCards } from '@velmora/core/custom-table/field-editor/rollup-settings';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { BuiltinField } from '@velmora/core/custom-table/table/builtin-names';
import type { DragListStore } from '@velmora/core/drag/drag-list';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { useSameParts } from '../../shared/use-same-parts';
import type { FieldListStore } from './field-list-store';

// Each of these hooks selects a small part, so that typing in one card draws only that card again.

export function useFieldListOrder(store: FieldListStore) {
  const order = useStore(store, (list) => list.order);
  const fieldsAboveContent = useStore(store, (list) => list.fieldsAboveContent);
  return { order, fieldsAboveContent };
}

export const useFieldDraft = (store: FieldListStore, key: string): FieldDraft | null =>
  useStore(store, ({ drafts }) => drafts[key] ?? null);

/** Null for a card that is not saved yet. */
export const useSavedField = (store: FieldListStore, key: string): CustomTableField | null =>
  useStore(store, (list) => savedFieldOf(list, key));

/** Used by the panel of 公式, which needs all other cards. */
export function useFieldListCards(store: FieldListStore): FieldCards {
  const order = useStore(store, (list) => list.order);
  const drafts = useStore(store, (list) => list.drafts);
  return { order, drafts };
}

/** The 關聯 cards, for the panel of 彙總. It is not drawn again when other cards change. */
export function useRelationCards(
  store: FieldListStore,
): FieldCards & { savedFields: ReadonlyMap<number, CustomTableField> } {
  const order = useStore(
    store,
    useShallow((list) => list.order.filter((key) => list.drafts[key]?.type === 'relation')),
  );
  const drafts = useStore(
    store,
    useShallow((list) =>
      Object.fromEntries(Object.entries(list.drafts).filter(([, { type }]) => type === 'relation')),
    ),
  );
  const savedFields = useStore(store, ({ original }) => original.savedFields);
  return { order, drafts, savedFields };
}

export const useOptionDraft = (store: FieldListStore, key: string): string =>
  useStore(store, ({ optionDrafts }) => optionDrafts[key] ?? '');

const canRestore = (draft: FieldDraft, saved: CustomTableField | null) =>
  !!saved && isDraftChanged(draft, saved);
const warningOf = (draft: FieldDraft, saved: CustomTableField | null) => fieldChangeWarning(saved, draft);

// These hooks get the draft of the card as an argument. If they subscribed to the store, every card would be checked at
// each keystroke in any of them. The saved fields only change when the list is loaded.

/** Whether the field differs from its saved settings, so that 還原設定 can be used. */
export const useCanRestoreField = (store: FieldListStore, key: string, draft: FieldDraft | null): boolean =>
  useFieldChange(store, key, draft, canRestore) ?? false;

/** Returns the same object as long as its content is the same. */
export const useFieldWarning = (
  store: FieldListStore,
  key: string,
  draft: FieldDraft | null,
): FieldChangeWarning | null => useSameParts(useFieldChange(store, key, draft, warningOf));

function useFieldChange<Result>(
  store: FieldListStore,
  key: string,
  draft: FieldDraft | null,
  read: (draft: FieldDraft, saved: CustomTableField | null) => Result,
): Result | null {
  return useMemo(() => draft && read(draft, savedFieldOf(store.getState(), key)), [store, key, draft, read]);
}

/** `key` is a client key, or the card key of 標題 or 內容. */
export const useCardOpen = (store: FieldListStore, key: string): boolean =>
  useStore(store, ({ open }) => open[key] ?? false);

export function useBuiltinSwitch(store: FieldListStore, builtin: BuiltinField) {
  const hidden = useStore(store, ({ builtinHidden }) => builtinHidden[builtin]);
  const label = useStore(store, ({ builtinLabels }) => builtinLabels[builtin]);
  const canRestore = useStore(store, (list) => canRestoreBuiltin(list, builtin));
  const open = useCardOpen(store, BUILTIN_CARD_KEYS[builtin]);
  return { hidden, label, canRestore, open };
}

/** `position` and `length` include 標題 and 內容. */
export function useCardDragMarks(store: DragListStore, position: number, length: number): CardDragMarks {
  const dragging = useStore(store, (state) => cardDragMarks(state, position, length).dragging);
  const markedAbove = useStore(store, (state) => cardDragMarks(state, position, length).markedAbove);
  const markedAfter = useStore(store, (state) => cardDragMarks(state, position, length).markedAfter);
  return { dragging, markedAbove, markedAfter };
}
