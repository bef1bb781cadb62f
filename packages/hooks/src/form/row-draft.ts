import { changedFields } from '@velmora/core/form/changed-fields';
import { isUnsaved, shapeOf } from '@velmora/core/form/draft-shape';
import type { StoreApi } from 'zustand/vanilla';

export interface RowDraftRules<Row, Boxes> {
  /** The boxes of a saved row, or of a new one. */
  boxesOf(row: Row | null): Boxes;
  /** What counts as a change. Without it, every box counts as it is typed. */
  shapeOf?(boxes: Boxes): string;
  /**
   * Joins the `changed` lists with what others did to them between `before` and `newest`. Without it, a changed box stays
   * as it is here.
   */
  mergeLists?(changed: Partial<Boxes>, before: Boxes, newest: Boxes): Partial<Boxes>;
}

export interface WriteFailure {
  line: string;
  /** What a save threw, for a form that shows messages under its fields. Null for any other write. */
  error: unknown;
}

/**
 * The boxes of one drawn form. Opening the same row again makes a new draft. The form of a new row goes on as the
 * form of the saved row, so its draft does too.
 */
export interface RowDraft<Row, Boxes> {
  /** Null for a row that nobody has saved yet. */
  rowId: string | null;
  boxes: Boxes;
  /** The boxes as the site holds them. */
  saved: Boxes;
  /** The last write that this form sent, if it failed. */
  failure: WriteFailure | null;
  edit(patch: Partial<Boxes>): void;
  /** Takes a newer row of the list. A box that holds a change stays as typed. */
  follow(row: Row): void;
  /** Takes the response to a save. A box changed since `sent` stays as typed. */
  landed(row: Row, sent: Boxes): void;
  /** Replaces every box, as after a restore. A box changed since `since` stays as typed. */
  fill(row: Row, since?: Boxes): void;
  fail(failure: WriteFailure | null): void;
  isUnsaved(readonly: boolean): boolean;
}

/** A kind's own store, which may hold more than the draft. */
export type RowDraftStore<Row, Boxes> = Pick<
  StoreApi<RowDraft<Row, Boxes>>,
  'getState' | 'getInitialState' | 'subscribe'
>;

/** The state and commands that each kind spreads into its draft store. */
export function rowDraftOf<Row extends { id: string }, Boxes extends object>(
  rules: RowDraftRules<Row, Boxes>,
  firstRow: Row | null,
  set: (change: Partial<RowDraft<Row, Boxes>>) => void,
  get: () => RowDraft<Row, Boxes>,
): RowDraft<Row, Boxes> {
  const shape = rules.shapeOf ?? shapeOf;
  const first = rules.boxesOf(firstRow);
  let followed = firstRow;

  const holdsChanges = (readonly = false) =>
    isUnsaved({ readonly, savedShape: shape(get().saved), shape: shape(get().boxes) });

  function take(row: Row, since: Boxes): void {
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
      if (row === followed) return;
      followed = row;
      const heldChanges = holdsChanges();
      take(row, get().saved);
      // A save whose response was lost has landed after all.
      if (heldChanges && !holdsChanges()) get().fail(null);
    },
    landed: take,
    fill(row, since = get().boxes) {
      take(row, since);
      set({ failure: null });
    },
    fail: (failure) => set({ failure }),
    isUnsaved: holdsChanges,
  };
}
