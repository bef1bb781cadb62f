/*
 * Connects the store of the field lists to the settings dialog: when they are read, whether they
 * were changed and what they add to the save. A change of the tab or of the live view runs the
 * same check, which starts a read if one is needed. Until that read has succeeded, the part is
 * neither dirty nor editable and its piece is empty.
 */
import { fieldListsChanged, fieldListsOf, fieldPermissionPiece } from '@velmora/core/table-view/field-lists';
import { FIELD_PERMISSION_TAB } from '@velmora/core/table-view/view-setting-path';
import type { ViewBody } from '@velmora/core/table-view/view-endpoints';
import { useStore } from 'zustand';
import type { BoxPart } from '../box-part';
import type { BoxTabStore } from '../box-tab';
import type { ReadableStore, ViewBoxLive } from '../view-box-basis';
import {
  createFieldPermissionStore,
  type FieldPermissionStore,
  type FieldPermissionStoreReads,
} from './field-permission-store';

export interface FieldPermissionPartSource {
  live: ReadableStore<ViewBoxLive>;
  tab: BoxTabStore;
  reads: FieldPermissionStoreReads;
}

/** 欄位權限 in the settings of a view. */
export interface FieldPermissionPart extends BoxPart {
  store: FieldPermissionStore;
  shown(live: ViewBoxLive): boolean;
  write(body: ViewBody): void;
  changesRows(body: ViewBody): boolean;
}

const addressOf = ({ view }: ViewBoxLive): string | null => view?.field_permissions || null;

/** The lists are read when the tab is opened for the first time, and again if the view gets another address. */
export function createFieldPermissionPart({
  live,
  tab,
  reads,
}: FieldPermissionPartSource): FieldPermissionPart {
  const store = createFieldPermissionStore(reads);
  let readAt: string | null = null;
  const look = () => {
    const address = addressOf(live.getState());
    // With address A, opening the tab reads A, and leaving and reopening it reads nothing. If the
    // view gets address B while another tab is open, B is read once this tab is opened.
    if (tab.getState().tab !== FIELD_PERMISSION_TAB || !address || address === readAt) return;
    // Noted before the answer arrives, so a failed read is not repeated by switching tabs. That is
    // left to `readAgain` of the store.
    readAt = address;
    void store.getState().load(address);
  };
  tab.subscribe(look);
  live.subscribe(look);

  const isRead = () => store.getState().status === 'ready';
  const isDirty = () => isRead() && fieldListsChanged(store.getState());
  const piece = () => {
    const address = readAt;
    if (!isRead() || !address) return {};
    // This read does not go through the store, so it leaves the edits of the person as they are.
    const readNewest = async () => fieldListsOf((await reads.readFieldPermissions(address)).entries);
    return fieldPermissionPiece(store.getState(), readNewest);
  };
  return {
    store,
    stores: [store],
    piece,
    dirty: isDirty,
    blocker: () => null,
    editable: () => isRead() && store.getState().mayManage,
    shown: (shown) => addressOf(shown) !== null,
    write(body) {
      if (isDirty()) Object.assign(body, piece());
    },
    // Only the presence of a key counts, so null or an empty value is also a change.
    changesRows: (body) => body.field_grants !== undefined || body.option_grants !== undefined,
  };
}

/** The state of the tab 欄位權限. */
export const useFieldPermissionPart = ({ store }: Pick<FieldPermissionPart, 'store'>) => useStore(store);
