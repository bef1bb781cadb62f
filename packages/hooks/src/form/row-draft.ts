import { changedFields } from '@velmora/core/form/changed-fields';
import { changedTexts } from '@velmora/core/form/changed-texts';
import { isUnsaved, shapeOf } from '@velmora/core/form/draft-shape';
import type { StoreApi } from 'zustand/vanilla';

export interface RowDraftRules<Row, Boxes> {
  /** Returns the values of the inputs for a saved or a new row. */
  boxesOf(row: Row | null): Boxes;
  /**
   * Returns a text for comparing two drafts, so that a form can ignore differences that do not matter. Without this,
   * the values are compared as they were typed.
   */
  shapeOf?(boxes: Boxes): string;
  /**
   * Combines the `changed` lists with the changes of others between `before` and `newest`. Without this, a changed list
   * is saved as it is here.
   */
  mergeLists?(changed: Partial<Boxes>, before: Boxes, newest: Boxes): Partial<Boxes>;
  /** Returns the values that a person may copy: neither secrets nor the ids of what is picked. Without this, all of them. */
  copiedFrom?(boxes: Boxes): Partial<Boxes>;
}

export interface WriteFailure {
  line: string;
  /** The error of a failed save, for forms that show messages under their inputs. Null for other requests. */
  error: unknown;
}

/**
 * The inputs of one mounted form. When the same row is opened again, there is a new draft. When a new row was created,
 * its form and draft are kept.
 */
export interface RowDraft<Row, Boxes> {
  /** Null for a new row. */
  rowId: string | null;
  boxes: Boxes;
  /** The last known values of the site. */
  saved: Boxes;
  /** The error of the last request from this form. */
  failure: WriteFailure | null;
  edit(patch: Partial<Boxes>): void;
  /** Applies a newer version of the row. Inputs with changes stay as they are. */
  follow(row: Row): void;
  /** Applies the response to a save. Inputs that were changed after `sent` stay as they are. */
  applySaved(row: Row, sent: Boxes): void;
  /** Replaces all inputs, for example after a restore. Inputs that were changed after `since` stay as they are. */
  fill(row: Row, since?: Boxes): void;
  fail(failure: WriteFailure | null): void;
  isUnsaved(readonly: boolean): boolean;
  /** The unsaved text, for copying it elsewhere. */
  typedText(): string;
}

/** The store of one kind of form. It may contain more than the draft. */
export type RowDraftStore<Row, Boxes> = Pick<
  StoreApi<RowDraft<Row, Boxes>>,
  'getState' | 'getInitialState' | 'subscribe'
>;

/** The state and functions that each kind adds to its own store. */
export function rowDraftOf<Row extends { id: string }, Boxes extends object>(
  rules: RowDraftRules<Row, Boxes>,
  firstRow: Row | null,
  set: (change: Partial<RowDraft<Row, Boxes>>) => void,
  get: () => RowDraft<Row, Boxes>,
): RowDraft<Row, Boxes> {
  const shape = rules.shapeOf ?? shapeOf;
  const first = rules.boxesOf(firstRow);
  let lastFollowed = firstRow;

  const hasChanges = (readonly = false) =>
    isUnsaved({ readonly, savedShape: shape(get().saved), shape: shape(get().boxes) });

  function applyRow(row: Row, since: Boxes): void {
    const saved = rules.boxesOf(row);
    const changed = changedFields(get().boxes, since);
    const kept = rules.mergeLists?.(changed, since, saved) ?? changed;
    set({ rowId: row.id, saved, boxes: { ...saved, ...kept } });
  }

  return {
    rowId: firstRow?.id ?? null,
    boxes: first,
    saved: first,
    failure: null,
    edit: (patch) => set({ boxes: { ...get().boxes, ...patch } }),
    follow(row) {
      if (row === lastFollowed) return;
      lastFollowed = row;
      const hadChanges = hasChanges();
      applyRow(row, get().saved);
      // The response of a save was lost, but the row shows that it has succeeded.
      if (hadChanges && !hasChanges()) get().fail(null);
    },
    applySaved: applyRow,
    fill(row, since = get().boxes) {
      applyRow(row, since);
      set({ failure: null });
    },
    fail: (failure) => set({ failure }),
    isUnsaved: hasChanges,
    typedText: () => changedTexts(rules.copiedFrom?.(get().boxes) ?? get().boxes, get().saved),
  };
}
