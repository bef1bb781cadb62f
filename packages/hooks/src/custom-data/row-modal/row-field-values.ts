import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { CustomDataRow, FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import { holdsMany } from '@velmora/core/custom-table/field-editor/field-type-changes';
import type { RowSender } from './row-sender';
import {
  isUnchangedSinceSent,
  withoutRefused,
  type RefusedValue,
} from '@velmora/core/custom-data/row-modal/without-refused';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { RowCreation } from './row-creation';
import type { SaveHintLine } from './row-save-hint';

const FIELDS_PAUSE_MS = 800;

export interface RowFieldValuesOptions {
  /** Returns the current field of the table. */
  fieldOf(fieldId: number): CustomTableField | undefined;
  /** Returns the last known value of the site. */
  storedValue(fieldId: number): unknown;
  mayEdit(fieldId: number): boolean;
  sender: Pick<RowSender, 'saveFields'>;
  creation: RowCreation;
  hint: SaveHintLine;
  /** Whether the values cannot be saved because a required card is empty. */
  held(): boolean;
  onSaved(answered: CustomDataRow, written: Pick<CustomDataRow, 'field_values'>): void;
  /** Called with the values that the site does not accept. They are no longer in `pending`. */
  onRefused(refused: readonly RefusedValue[]): void;
  timers?: Pick<Timers, 'after'>;
}

/** The changes in a row's fields that are not saved yet. */
export interface RowFieldValues {
  store: StoreApi<{
    /** By field id. Includes the Default Values of a new row. */
    pending: FieldValues;
    /** Whether the person has changed a field in this dialog. */
    realEdit: boolean;
  }>;
  change(fieldId: number, value: unknown): void;
  /** Sets a Default Value. It neither creates the row nor starts a save. */
  seed(fieldId: number, value: unknown): void;
  /** Resolves when everything that was unsent at the call was sent or has failed. */
  flush(): Promise<void>;
  /** Drops the changes that are not saved yet. */
  forget(): void;
  /**
   * Returns the field as it was when its value was last changed here. A colleague may have removed it or changed its
   * type since.
   */
  editedField(fieldId: number): CustomTableField | undefined;
  hasRealEdit(): boolean;
  /** The ids of the fields whose changes must be saved. The Default Values of a new row are not included. */
  unsent(): string[];
  isSaving(): boolean;
}

export function createRowFieldValues({
  fieldOf,
  storedValue,
  mayEdit,
  sender,
  creation,
  hint,
  held,
  onSaved,
  onRefused,
  timers = systemTimers,
}: RowFieldValuesOptions): RowFieldValues {
  const store = createStore(() => ({ pending: {} as FieldValues, realEdit: false }));
  let stopPause = () => {};
  let underWay: Promise<void> | null = null;
  /** The values of the last save that failed, until all of them are saved. */
  let sentInVain: FieldValues = {};
  const editedFields = new Map<number, CustomTableField | undefined>();
  /** For fields with several values, the value on the site before the person changed it. */
  const changedFrom = new Map<string, unknown>();

  const pendingNow = () => store.getState().pending;
  const put = (fieldId: number, value: unknown) => ({ ...pendingNow(), [fieldId]: value });
  const unsent = () => (creation.isDraft() && !store.getState().realEdit ? [] : Object.keys(pendingNow()));

  async function send(): Promise<void> {
    if (Object.keys(pendingNow()).length === 0 || held()) return;
    let sent = pendingNow();
    let fresh: CustomDataRow | undefined;
    try {
      const save = unsent().length > 0 ? creation.withRow : creation.ifCreated;
      fresh = await save(async (id) => {
        // Read again, because the person may have continued typing while the row was created.
        sent = pendingNow();
        if (held()) return undefined;
        hint.set('saving');
        const lists = [...changedFrom].filter(([field]) => field in sent);
        return sender.saveFields(id, sent, Object.fromEntries(lists));
      });
    } catch (error) {
      return failed(error, sent);
    }
    if (!fresh) return;
    sentInVain = {};
    const pending = pendingNow();
    const left = Object.entries(pending).filter(([id]) => !isUnchangedSinceSent(id, sent, pending));
    store.setState({ pending: Object.fromEntries(left) });
    for (const id of changedFrom.keys()) if (id in sent) changedFrom.set(id, sent[id]);
    hint.set(left.length > 0 ? 'saving' : 'saved');
    const { field_values: stored } = fresh;
    onSaved(fresh, { field_values: Object.fromEntries(Object.keys(sent).map((id) => [id, stored[id]])) });
  }

  async function failed(error: unknown, sent: FieldValues): Promise<void> {
    const answer = withoutRefused(error, sent, pendingNow());
    if (answer) store.setState({ pending: answer.kept });
    const waits = Object.keys(pendingNow()).length > 0;
    sentInVain = waits ? sent : {};
    hint.set(waits ? 'error' : 'idle');
    if (!answer) return;
    onRefused(answer.refused);
    if (waits) await send();
  }

  /** Whether there are changes that the last save did not contain. */
  const hasNews = () => {
    const pending = pendingNow();
    return Object.keys(pending).some((id) => !isUnchangedSinceSent(id, sentInVain, pending));
  };

  async function flush(): Promise<void> {
    stopPause();
    if (underWay) {
      await underWay;
      return hasNews() ? flush() : undefined;
    }
    underWay = send().finally(() => (underWay = null));
    return underWay;
  }

  creation.store.subscribe(({ createdId }, before) => {
    if (createdId !== null && before.createdId === null) void flush();
  });

  return {
    store,
    change(fieldId, value) {
      if (!mayEdit(fieldId)) return;
      const field = fieldOf(fieldId);
      editedFields.set(fieldId, field ?? editedFields.get(fieldId));
      if (!(fieldId in pendingNow())) {
        changedFrom.delete(String(fieldId));
        if (field && holdsMany(field)) changedFrom.set(String(fieldId), storedValue(fieldId) ?? null);
      }
      store.setState({ pending: put(fieldId, value), realEdit: true });
      if (Object.keys(sentInVain).length === 0) hint.set('saving');
      stopPause();
      stopPause = timers.after(FIELDS_PAUSE_MS, () => void flush());
    },
    seed: (fieldId, value) => store.setState({ pending: put(fieldId, value) }),
    flush,
    forget() {
      stopPause();
      sentInVain = {};
      store.setState({ pending: {} });
      hint.set('idle');
    },
    editedField: (fieldId) => editedFields.get(fieldId),
    hasRealEdit: () => store.getState().realEdit,
    unsent,
    isSaving: () => underWay !== null,
  };
}
