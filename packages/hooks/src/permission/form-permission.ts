import {
  formPermissionNewFields,
  readsFormPermission,
  sourceChanges,
  type FormPermissionSource,
  type NewPermissionFields,
} from '@velmora/core/permission/form-permission-rules';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type { PermissionFields } from '@velmora/core/permission/permission-answer';
import {
  changedPermissionFields,
  failedWithNothingToLose,
  formPermissionChanged,
} from '@velmora/core/permission/permission-draft';
import { readsAtAddressOf, type FormPermissionReads } from '@velmora/core/permission/permission-requests';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createPermissionDraftStore, type PermissionDraftStore } from './permission-draft-store';

export interface FormPermissionState {
  /** The key of the row to which the draft belongs. */
  holds: string | null;
  changed: boolean;
  newFields: NewPermissionFields | null;
}

export interface FormPermission {
  draft: PermissionDraftStore;
  store: StoreApi<FormPermissionState>;
  /** Must be called after each render of the form. Reads the list if that is necessary. */
  see(source: FormPermissionSource): void;
  /**
   * The permissions for the save request. For a saved row, these are only the changes made here, because the rest may
   * be out of date and would restore permissions that somebody has removed since.
   */
  fields(): PermissionFields;
  afterSave(): void;
}

const HOLDS_NONE: FormPermissionState = { holds: null, changed: false, newFields: null };

/** The Grant List in a settings form. It is stored in the form, so that it is kept when the 權限 pane is closed. */
export function createFormPermission(reads: FormPermissionReads): FormPermission {
  let latest: FormPermissionSource | null = null;
  const store = createStore<FormPermissionState>(() => HOLDS_NONE);
  const draft = createPermissionDraftStore(readsAtAddressOf(reads, () => latest?.address));
  const holdsRow = () => store.getState().holds !== null;

  draft.subscribe((state) => {
    if (!holdsRow()) return;
    const was = store.getState().newFields;
    const now = latest?.eager ? formPermissionNewFields(state.saveFields()) : null;
    store.setState({ changed: formPermissionChanged(state), newFields: holdsSameData(was, now) ? was : now });
  });

  return {
    draft,
    store,
    see(source) {
      const previous = latest;
      latest = source;
      if (previous && previous.key !== source.key) store.setState(HOLDS_NONE);
      if (!sourceChanges(previous, source)) return;

      const { holds, changed } = store.getState();
      if (!readsFormPermission(source, holds, failedWithNothingToLose(draft.getState(), changed))) return;
      store.setState({ holds: source.key });
      void draft.getState().load(source.eager);
    },
    fields() {
      if (!holdsRow()) return {};
      return latest?.eager ? draft.getState().saveFields() : changedPermissionFields(draft.getState());
    },
    afterSave() {
      if (holdsRow() && !latest?.eager) void draft.getState().load();
    },
  };
}

// These selectors need the key of the row. So a form that shows another row never shows the changes of the previous
// one.

export const changedFor = (key: string | null) => (state: FormPermissionState) =>
  state.holds === key && state.changed;

export const newFieldsFor = (key: string | null) => (state: FormPermissionState) =>
  state.holds === key ? state.newFields : null;
