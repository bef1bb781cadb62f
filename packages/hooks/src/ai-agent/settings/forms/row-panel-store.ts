import { changesAccess } from '@velmora/core/ai-agent/settings/lists/list-rows';
import { lateFailureLine, ROW_DELETE_FAILED } from '@velmora/core/ai-agent/settings/lists/list-words';
import { errorMessage } from '@velmora/core/http/failure-lines';
import { failureOf, mayHaveBeenDone } from '@velmora/core/http/request-failures';
import type { PermissionFields } from '@velmora/core/permission/permission-answer';
import { SAVE_FAILED } from '@velmora/core/settings/settings-words';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { atPress, type Press } from '@velmora/core/web/press/at-press';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { RowDraftStore } from '../../../form/row-draft';

/** The types of one list of the settings: agents, skills or MCP servers. */
export interface RowTypes {
  row: { id: string; can_edit: boolean; can_delete: boolean; permissions: string | null };
  boxes: object;
  payload: PermissionFields;
  newPayload: object;
  /** The response to a delete. */
  deleted: unknown;
}

export interface RowRequests<T extends RowTypes> {
  create?(payload: T['newPayload']): Promise<T['row']>;
  /** `saved` has the values of the site with which the form was last filled. */
  update(id: string, payload: T['payload'], saved: T['boxes']): Promise<T['row']>;
  remove(id: string): Promise<T['deleted']>;
  /** The name of the row in a toast. */
  nameOf(boxes: T['boxes']): string;
}

export interface PanelReports<Row> {
  /** Opens the row if the person has waited since `press`. If that is null, the row is only added to the list. */
  saved(row: Row, press: Press | null): void;
  deleted(id: string): void;
  permissionsChanged(): void;
  /**
   * Called if the list may be outdated: the response to a write was lost, so the site may have done it all the same, or
   * the site no longer has the row.
   */
  mayDiffer(): void;
}

/**
 * What became of a write. "done" means that it succeeded, and "refused" that its form is still open and shows the
 * failure. Otherwise the failure was "told" in a toast, or "dropped" because the row has been deleted meanwhile.
 */
export type WriteOutcome = 'not-sent' | 'done' | 'refused' | 'told' | 'dropped';

type Form<T extends RowTypes> = RowDraftStore<T['row'], T['boxes']>;
type Reports<T extends RowTypes> = PanelReports<T['row']>;

export interface RowPanelState<T extends RowTypes> {
  /** The rows that are being saved. New rows are identified by their form. */
  savesInFlight: readonly (string | Form<T>)[];
  savedCounts: Readonly<Record<string, number>>;
  /** Whether a row is being copied. One copy is made at a time, also if another row is opened meanwhile. */
  copying: boolean;
  dirty: boolean;
  deleteAsked: boolean;
  /** The id of the row that was created by the open form. The form then becomes that of the row. */
  madeId: string | null;
  /** Set after a delete, for lists that show a note about it. */
  deletedNote: { answer: T['deleted'] } | null;
  /** Makes `form` the form to which the functions below apply. The returned function ends that. */
  show(form: Form<T>): () => void;
  submitCreate(payload: T['newPayload'], reports: Reports<T>): Promise<WriteOutcome>;
  submitUpdate(payload: T['payload'], reports: Reports<T>): Promise<WriteOutcome>;
  /** Runs another write of the open row, such as a copy. `failed` is shown if the site gives no reason. */
  attempt(failed: string, reports: Reports<T>, write: () => Promise<void>): Promise<WriteOutcome>;
  /**
   * For a row that was changed by a restore or a template sync. The returned function fills the form from it, if that
   * is still open. Call `restoring` before reading the row, because what is typed from then on is kept.
   */
  restoring(reports: Reports<T>): (row: T['row']) => void;
  askDelete(): void;
  cancelDelete(): void;
  confirmDelete(reports: Reports<T>): Promise<WriteOutcome>;
  closeDeletedNote(): void;
  setDirty(dirty: boolean): void;
}

export type RowPanelStore<T extends RowTypes> = StoreApi<RowPanelState<T>>;

/**
 * Sends the changes of one settings list. The panel exists longer than its forms, so a response may come when another
 * form is open. Each write therefore remembers its form and the values that were sent. Only that form gets the
 * response. If it was closed, a failure is shown in a toast, which offers the text of a refused save for copying.
 */
export function createRowPanelStore<T extends RowTypes>(requests: RowRequests<T>): RowPanelStore<T> {
  let open: Form<T> | null = null;
  const deletedIds = new Set<string>();

  return createStore<RowPanelState<T>>((set, get) => {
    async function attempt(
      failed: string,
      reports: Reports<T>,
      write: () => Promise<void>,
      sentText = '',
    ): Promise<WriteOutcome> {
      const form = open;
      if (!form) return 'not-sent';
      const { boxes, fail } = form.getState();
      fail(null);
      try {
        await write();
        return 'done';
      } catch (error) {
        if (deletedIds.has(form.getState().rowId ?? '')) return 'dropped';
        if (mayHaveBeenDone(error) || failureOf(error)?.status === 404) reports.mayDiffer();
        const line = errorMessage(error, failed);
        if (form !== open) {
          pageUnsavedWork.offerTypedText(sentText, lateFailureLine(requests.nameOf(boxes), failed, line));
          return 'told';
        }
        fail({ line, error: failed === SAVE_FAILED ? error : null });
        return 'refused';
      }
    }

    async function save(
      form: Form<T>,
      reports: Reports<T>,
      send: () => Promise<T['row']>,
      onSaved: (row: T['row']) => void,
    ): Promise<WriteOutcome> {
      if (isSaving(get(), form)) return 'not-sent';
      const { rowId, boxes: sent, typedText, applySaved } = form.getState();
      const mark = rowId ?? form;
      set({ savesInFlight: [...get().savesInFlight, mark] });
      const write = async () => {
        const row = await pageUnsavedWork
          .untilSaved(send())
          .finally(() => set({ savesInFlight: get().savesInFlight.filter((each) => each !== mark) }));
        if (deletedIds.has(row.id)) return;
        set({ savedCounts: { ...get().savedCounts, [row.id]: savedCountOf(get(), row.id) + 1 } });
        applySaved(row, sent);
        onSaved(row);
      };
      return attempt(SAVE_FAILED, reports, write, typedText());
    }

    return {
      savesInFlight: [],
      savedCounts: {},
      copying: false,
      dirty: false,
      deleteAsked: false,
      madeId: null,
      deletedNote: null,
      attempt,

      show(form) {
        open = form;
        set({ madeId: null });
        return () => {
          if (open !== form) return;
          open = null;
          // Back may open another row while the question is shown. Confirming it would then delete the wrong row.
          set({ deleteAsked: false });
        };
      },

      async submitCreate(payload, reports) {
        const form = open;
        const { create } = requests;
        if (!create || form?.getState().rowId !== null) return 'not-sent';
        const press = atPress();
        return save(
          form,
          reports,
          () => create(payload),
          (row) => {
            if (form !== open) return reports.saved(row, null);
            set({ madeId: row.id, dirty: false });
            reports.saved(row, press);
          },
        );
      },

      async submitUpdate(payload, reports) {
        const id = open?.getState().rowId;
        if (!open || !id) return 'not-sent';
        const press = atPress();
        const { saved } = open.getState();
        return save(
          open,
          reports,
          () => requests.update(id, payload, saved),
          (row) => {
            reports.saved(row, press);
            if (changesAccess(payload)) reports.permissionsChanged();
          },
        );
      },

      restoring(reports) {
        const press = atPress();
        const form = open;
        const before = form?.getState().boxes;
        return (row) => {
          if (deletedIds.has(row.id)) return;
          const isOpen = open?.getState().rowId === row.id;
          // If the form was opened again since, it gets the values of the list.
          if (isOpen && open === form) open?.getState().fill(row, before);
          reports.saved(row, isOpen ? press : null);
        };
      },

      askDelete: () => set({ deleteAsked: true }),
      cancelDelete: () => set({ deleteAsked: false }),
      async confirmDelete(reports) {
        const id = open?.getState().rowId;
        if (!id) return 'not-sent';
        const press = atPress();
        set({ deleteAsked: false });
        return attempt(ROW_DELETE_FAILED, reports, async () => {
          const answer = await requests.remove(id);
          deletedIds.add(id);
          if (open?.getState().rowId === id) set({ dirty: false });
          // Otherwise the note would open in front of another row or dialog, and take what is typed there.
          press.ifStillWaiting(() => set({ deletedNote: { answer } }));
          reports.deleted(id);
        });
      },
      closeDeletedNote: () => set({ deletedNote: null }),
      setDirty: (dirty) => set({ dirty }),
    };
  });
}

/** Also true if the form was opened again while its row is still being saved. */
export function isSaving<T extends RowTypes>({ savesInFlight }: RowPanelState<T>, form: Form<T>): boolean {
  return savesInFlight.includes(form.getState().rowId ?? form);
}

export function savedCountOf<T extends RowTypes>(state: RowPanelState<T>, rowId: string | null): number {
  return rowId === null ? 0 : (state.savedCounts[rowId] ?? 0);
}
