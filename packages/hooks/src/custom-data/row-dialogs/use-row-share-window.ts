/*
 * Prepares what the share dialog of one row shows: the permission form, the public switch and the
 * link. Permission changes stay in a draft until `save` submits them, while `togglePublic` goes
 * through its own box and does not wait for `save`. The row's permission fields are kept in
 * `followStore`, and the follow rules, the public note and the check for changes are worked out
 * from them. Both async actions read props and state through `latest`, because the page may render
 * again while they wait.
 */
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { saveRowPublic } from '@velmora/core/custom-data/row/row-requests';
import {
  rowPermissionFieldsShape,
  type RowPermissionFields,
} from '@velmora/core/custom-data/share/row-follow';
import { ROW_SHARE_WORDS, rowShareAddress, rowSharePrefix } from '@velmora/core/custom-data/share/row-share';
import {
  mayChangeRowPublic,
  rowFollowsOnShare,
  rowPublicNote,
  rowShareTableName,
  rowShownPublic,
} from '@velmora/core/custom-data/share/row-share-rules';
import { followBodyOverNewest, followFormChanged } from '@velmora/core/permission/follow-save-body';
import { permissionReadsWith } from '@velmora/core/permission/permission-requests';
import { fullSiteAddress } from '@velmora/core/platform/full-site-address';
import type { SitePages } from '@velmora/core/platform/platform-interfaces';
import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import type { TableView } from '@velmora/core/table-view/table-view';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../http/http-client-context';
import { createFollowStore } from '../../permission/follow-store';
import { useThingPermissions } from '../../permission/use-thing-permissions';
import { useLatest } from '../../shared/use-latest';
import { usePublicBox } from '../../sharing/use-public-box';
import { useRowFollow } from './use-row-follow';

export interface RowShareWindowParts {
  row: CustomDataRow;
  /** The name that the page shows for the row's table. */
  tableName: string | null;
  view: TableView | null;
  sitePages: SitePages;
  isMounted(): boolean;
  onChanged(): void;
  onClose(): void;
}

/**
 * The state of 分享與權限 for a row. If the row has no address for its permissions, the person may not see them, and they
 * are not read.
 */
export function useRowShareWindow(parts: RowShareWindowParts) {
  const { row, tableName, view, sitePages } = parts;
  const http = useHttpClient();
  // The function itself is passed, not its result, so React calls it on the first render only and
  // the dialog keeps one store.
  const [followStore] = useState(createFollowStore<RowPermissionFields>);
  const { address, draftStore, draft, permissionSave } = useThingPermissions(row.permissions, (http, at) =>
    permissionReadsWith(http, at, rowPermissionFieldsShape, followStore.getState().setFields),
  );
  const publicBox = usePublicBox(row.is_public, (next) => saveRowPublic(http, row.id, next));

  const fields = useStore(followStore, (state) => state.fields);
  const follow = useRowFollow(followStore, draft, tableName);
  const mayChangePublic = mayChangeRowPublic(
    follow.mayChange,
    fields?.follows ?? null,
    publicBox.saving || permissionSave.saving,
  );
  const latest = useLatest({ ...parts, follow, fields, mayChangePublic });

  // Resolves to true if nothing had to be sent or the submit succeeded, and to false if the submit
  // failed.
  async function save(): Promise<boolean> {
    const now = draftStore.getState();
    const { follow: followNow, fields: fieldsNow } = latest.read();
    // A function, so that the follows are read from the store when they are asked for and not from
    // the last render. The `!` relies on the fields having been read by then.
    const newestFollows = () => followStore.getState().fields!.follows;
    const body = followBodyOverNewest(now, followNow, fieldsNow, newestFollows);
    // An unchanged form would undo what another window has saved.
    const isChanged = followFormChanged(now, followNow, fieldsNow);
    const wasSaved = !isChanged || (await permissionSave.submit(body));
    // Read again after the wait, because a render during the request may have replaced these
    // callbacks.
    const { onChanged, isMounted, onClose } = latest.read();
    if (!wasSaved) {
      // Once the dialog is gone, nobody sees its `error`, so the refusal is handed to the page
      // instead. While it is mounted, the returned `error` is enough.
      if (!isMounted())
        pageUnsavedWork.offerTypedText(
          '',
          lateRefusalOf(ROW_SHARE_WORDS.permission, permissionSave.refusal()),
        );
      return false;
    }
    // The page is told even if the dialog has gone in the meantime. Only closing depends on it
    // still being mounted.
    onChanged();
    if (isMounted()) onClose();
    return true;
  }

  async function togglePublic(next: boolean): Promise<void> {
    // The right to change is checked at the call, not taken from the render that created this
    // function. `onChanged` runs only if the toggle resolves to true.
    if (latest.read().mayChangePublic && (await publicBox.toggle(next))) latest.read().onChanged();
  }

  const follows = rowFollowsOnShare(fields, row.inherits);
  return {
    address,
    permission: {
      followStore,
      draftStore,
      draft,
      fields,
      follow,
      isChanged: followFormChanged(draft, follow, fields),
      saving: permissionSave.saving,
      error: permissionSave.error,
      save,
    },
    publicShare: {
      value: publicBox.value,
      saving: publicBox.saving,
      error: publicBox.error,
      follows,
      mayChangePublic,
      shownPublic: rowShownPublic(follows, view, publicBox.value),
      publicNote: rowPublicNote(follows, rowShareTableName(tableName, fields), view),
      togglePublic,
    },
    link: {
      /** The text before the row's key. Without a view, this and the link are empty. */
      prefix: view ? rowSharePrefix(view) : '',
      // Because of `||`, an empty slug counts like null: both give the address with `row.id`,
      // while a slug such as `plan` is used itself.
      linkFor: (slug: string | null) =>
        view ? fullSiteAddress(sitePages, rowShareAddress(view, slug || row.id)) : '',
    },
  };
}
