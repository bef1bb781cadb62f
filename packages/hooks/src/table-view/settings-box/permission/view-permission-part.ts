/*
 * Connects the permission draft of a view to the settings dialog. Each change of the tab or of the
 * live view passes the current target, and whether the pane is open, to `see`. The questions about
 * changes and editing compare the draft with the key of the target at that moment, because the
 * live view can change while a draft is held.
 */
import { formPermissionShown } from '@velmora/core/permission/form-permission-rules';
import { changedPermissionFields, maySaveDraft } from '@velmora/core/permission/permission-draft';
import type { PermissionFields } from '@velmora/core/permission/permission-answer';
import type { FormPermissionReads } from '@velmora/core/permission/permission-requests';
import type { ViewBody } from '@velmora/core/table-view/view-endpoints';
import { PERMISSION_TAB } from '@velmora/core/table-view/view-setting-path';
import { changedFor, createFormPermission } from '../../../permission/form-permission';
import type { PermissionDraftStore } from '../../../permission/permission-draft-store';
import type { BoxPart } from '../box-part';
import type { BoxTabStore } from '../box-tab';
import type { ReadableStore, ViewBoxLive } from '../view-box-basis';

export interface ViewPermissionPartSource {
  live: ReadableStore<ViewBoxLive>;
  tab: BoxTabStore;
  permissionReads: FormPermissionReads;
}

/** 權限 in the settings of a view: its owner and its Grant List. */
export interface ViewPermissionPart extends BoxPart {
  draft: PermissionDraftStore;
  shown(live: ViewBoxLive): boolean;
  write(body: ViewBody): void;
}

/**
 * The address from which the list is read. A new view gets the Grant List that the site has prepared for it.
 */
const viewPermissionTarget = ({ view, table }: ViewBoxLive): { key: string; address: string | null } =>
  view
    ? { key: view.id, address: view.permissions }
    : { key: `new:${table.id}`, address: table.view_starting_list };

export function createViewPermissionPart({
  live,
  tab,
  permissionReads,
}: ViewPermissionPartSource): ViewPermissionPart {
  // `draft` has the edited fields, and `store` tells which target they belong to. Both are listed
  // in `stores`, because the answers below depend on both.
  const { draft, store, see } = createFormPermission(permissionReads);
  const target = () => viewPermissionTarget(live.getState());
  const look = () => see({ ...target(), paneShown: tab.getState().tab === PERMISSION_TAB, eager: false });
  tab.subscribe(look);
  live.subscribe(look);

  // The key is worked out at each call. For table t1 without a view it is `new:t1`, and once view
  // v1 exists it is `v1`.
  const isDirty = () => changedFor(target().key)(store.getState());
  // Without changes this is an empty object, so `write` leaves the body as it was.
  const piece = (): PermissionFields => (isDirty() ? changedPermissionFields(draft.getState()) : {});

  return {
    draft,
    stores: [draft, store],
    piece,
    dirty: isDirty,
    blocker: () => null,
    // After a change of target the store can still hold the former one, and its draft must not be
    // edited as if it belonged to the new one.
    editable: () => store.getState().holds === target().key && maySaveDraft(draft.getState()),
    // Judged by the state passed in, not by that of `live`.
    shown: (shown) => formPermissionShown(viewPermissionTarget(shown).address),
    write: (body) => void Object.assign(body, piece()),
  };
}
