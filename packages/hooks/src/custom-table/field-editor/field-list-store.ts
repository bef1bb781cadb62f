import { movedCard, withNewField, withoutField } from '@velmora/core/custom-table/field-editor/card-order';
import {
  blankFieldDraft,
  restoredSettings,
  type FieldDraft,
  type FieldPatch,
} from '@velmora/core/custom-table/field-editor/field-draft';
import {
  cardsWithTypedOption,
  fieldListPiece,
  newTableInput,
  NOTHING_OPENED,
  fieldListFrom,
  savedFieldOf,
  savedTableInput,
  type FieldList,
  type FieldListInput,
} from '@velmora/core/custom-table/field-editor/field-list';
import { retypedDraft } from '@velmora/core/custom-table/field-editor/field-type-changes';
import {
  withOptionAdded,
  type OptionList,
  type OptionListEdit,
} from '@velmora/core/custom-table/field-editor/option-list';
import {
  rollupAsStillReadable,
  rollupPickAfterListChange,
  rollupPickAfterTargetChange,
} from '@velmora/core/custom-table/field-editor/rollup-settings';
import type { CustomTableFieldType } from '@velmora/core/custom-table/field/field-type';
import type { BuiltinField } from '@velmora/core/custom-table/table/builtin-names';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { TablePart } from '@velmora/core/custom-table/table/table-endpoints';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface FieldListState extends FieldList {
  /**
   * Only the first call of `load` or `start` has an effect, so that reading the table again resets nothing that was
   * typed.
   */
  load(table: CustomTable): void;
  /** Used for a new table. */
  start(seed: FieldDraft | null): void;

  /** Returns the client key of the new card. */
  add(): string;
  rename(key: string, name: string): void;
  retype(key: string, type: CustomTableFieldType): void;
  toggleEnabled(key: string): void;
  patch(key: string, patch: FieldPatch): void;
  /** Returns false if the edit is not allowed. */
  editOptions(key: string, edit: (list: OptionList) => OptionListEdit): boolean;
  setOptionDraft(key: string, text: string): void;
  addOption(key: string): void;
  /** Restores the saved settings of a field. */
  restore(key: string): void;
  remove(key: string): void;
  /** `from` is the index of a card, and `to` the index of a gap between two cards. 標題 and 內容 are included. */
  move(from: number | null, to: number | null): void;

  toggleBuiltin(builtin: BuiltinField): void;
  renameBuiltin(builtin: BuiltinField, name: string): void;
  restoreBuiltin(builtin: BuiltinField): void;

  /** `key` is a client key, or the card key of 標題 or 內容. */
  setOpen(key: string, isOpen: boolean): void;
  /** Prevents the list from being saved until the formula of the card is valid. */
  holdForFormula(key: string): void;
  releaseFormula(key: string): void;
}

export type FieldListStore = StoreApi<FieldListState>;

/**
 * The fields of one table while they are edited in a dialog. The store sends nothing: the dialog's save calls
 * `addTypedChoicesAndCollect`.
 */
export function createFieldListStore(): FieldListStore {
  let keys = 0;
  const mint = () => `field-${++keys}`;

  return createStore<FieldListState>((set, get) => {
    const open = (input: () => FieldListInput) => {
      if (!get().loaded) set(fieldListFrom(input(), mint));
    };

    /** Changes one field, and all 彙總 fields that use it. */
    function change(key: string, changed: (draft: FieldDraft) => FieldDraft): void {
      const before = get().drafts[key];
      if (before)
        set((list) =>
          withDependents(list, { drafts: { ...list.drafts, [key]: changed(before) } }, key, before),
        );
    }
    /** Like `change`, for a change that may restore saved settings. Those of a 彙總 are left out if its 關聯欄位 is gone. */
    const changeAndRestore = (key: string, changed: (draft: FieldDraft) => FieldDraft) =>
      change(key, (draft) => {
        const { drafts, original } = get();
        return rollupAsStillReadable(changed(draft), Object.values(drafts), original.drafts.values());
      });
    const merge = (key: string, patch: FieldPatch) => change(key, (draft) => ({ ...draft, ...patch }));

    return {
      ...NOTHING_OPENED,
      load: (table) => open(() => savedTableInput(table)),
      start: (seed) => open(() => newTableInput(seed)),

      add() {
        const key = mint();
        set((list) => ({
          ...withNewField(list.order, list.fieldsAboveContent, key),
          drafts: { ...list.drafts, [key]: blankFieldDraft(0) },
          open: { ...list.open, [key]: true },
        }));
        return key;
      },
      rename: (key, name) => merge(key, { name }),
      retype: (key, type) =>
        changeAndRestore(key, (draft) => retypedDraft(draft, type, savedFieldOf(get(), key))),
      toggleEnabled: (key) => change(key, (draft) => ({ ...draft, is_hidden: !draft.is_hidden })),
      patch: merge,

      editOptions(key, edit) {
        const draft = get().drafts[key];
        const patch = draft ? edit(draft) : null;
        if (patch) merge(key, patch);
        return patch !== null;
      },
      setOptionDraft: (key, text) =>
        set(({ optionDrafts }) => ({ optionDrafts: { ...optionDrafts, [key]: text } })),
      addOption(key) {
        const { editOptions, setOptionDraft, optionDrafts } = get();
        if (editOptions(key, (list) => withOptionAdded(list, optionDrafts[key] ?? '')))
          setOptionDraft(key, '');
      },

      restore(key) {
        const saved = savedFieldOf(get(), key);
        if (saved) changeAndRestore(key, (draft) => ({ ...draft, ...restoredSettings(saved) }));
      },
      remove(key) {
        const { order, fieldsAboveContent, drafts } = get();
        const left = withoutField(order, fieldsAboveContent, order.indexOf(key));
        const { [key]: removed, ...others } = drafts;
        if (left && removed) set((list) => withDependents(list, { ...left, drafts: others }, key, removed));
      },
      move(from, to) {
        const { order, fieldsAboveContent } = get();
        const moved = movedCard(order, fieldsAboveContent, from, to);
        if (moved) set(moved);
      },

      toggleBuiltin: (builtin) =>
        set(({ builtinHidden }) => ({
          builtinHidden: { ...builtinHidden, [builtin]: !builtinHidden[builtin] },
        })),
      renameBuiltin: (builtin, name) =>
        set(({ builtinLabels }) => ({ builtinLabels: { ...builtinLabels, [builtin]: name } })),
      restoreBuiltin: (builtin) =>
        set(({ builtinHidden, builtinLabels, original }) => ({
          builtinHidden: { ...builtinHidden, [builtin]: original.builtinHidden[builtin] },
          builtinLabels: { ...builtinLabels, [builtin]: original.builtinLabels[builtin] },
        })),

      setOpen: (key, isOpen) => set((list) => ({ open: { ...list.open, [key]: isOpen } })),
      holdForFormula(key) {
        const { drafts, heldForFormula } = get();
        if (drafts[key]?.type === 'formula' && !heldForFormula.includes(key))
          set({ heldForFormula: [...heldForFormula, key] });
      },
      releaseFormula(key) {
        const { heldForFormula } = get();
        if (heldForFormula.includes(key))
          set({ heldForFormula: heldForFormula.filter((held) => held !== key) });
      },
    };
  });
}

/** The fields as the save sends them. Choices that were typed but not yet added are first added to the store. */
export function addTypedChoicesAndCollect(fields: FieldListStore): TablePart {
  for (const key of cardsWithTypedOption(fields.getState())) fields.getState().addOption(key);
  return fieldListPiece(fields.getState());
}

/**
 * Applies a change to one field, and updates the 彙總 fields that depend on it. Unchanged drafts stay the same objects.
 */
function withDependents(
  list: FieldList,
  change: Pick<FieldList, 'drafts'> & Partial<FieldList>,
  key: string,
  before: FieldDraft,
): Partial<FieldList> {
  const next = { ...list, ...change };
  const card = { key, before };
  const now = next.drafts[key];
  const relationTargetChanged =
    before.type === 'relation' &&
    (now?.type !== 'relation' || now.relation_table_id !== before.relation_table_id);
  const withValidRollup = (draft: FieldDraft) =>
    rollupPickAfterTargetChange(rollupPickAfterListChange(draft, next, card), next, card);
  const held = list.heldForFormula.filter((each) => next.drafts[each]?.type === 'formula');
  return {
    ...change,
    ...(relationTargetChanged && {
      drafts: Object.fromEntries(
        Object.entries(next.drafts).map(([each, draft]) => [each, withValidRollup(draft)]),
      ),
    }),
    ...(held.length < list.heldForFormula.length && { heldForFormula: held }),
  };
}
