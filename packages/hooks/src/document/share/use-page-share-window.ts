/*
 * Joins the permission draft of a page with the choice of following its parent, and saves both as
 * one request. The reads of `useThingPermissions` put the page's own fields into `followStore`,
 * from which `usePageFollow` derives what the dialog shows. `save` and a confirmed question both
 * end in `finish`, which tells the caller and closes the dialog, or deals with a refusal.
 */
import { pageSaveQuestion } from '@velmora/core/document/page-follow';
import { pagePermissionFieldsShape } from '@velmora/core/document/page-permission-fields';
import { PAGE_SHARE_WORDS } from '@velmora/core/document/page-share-rules';
import { followBodyOverNewest, followFormChanged } from '@velmora/core/permission/follow-save-body';
import { maySaveDraft } from '@velmora/core/permission/permission-draft';
import { permissionReadsWith } from '@velmora/core/permission/permission-requests';
import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useThingPermissions } from '../../permission/use-thing-permissions';
import { useLatest } from '../../shared/use-latest';
import { createPageFollowStore } from './page-follow-store';
import { usePageFollow } from './use-page-follow';

export interface PageShareWindowParts {
  /** Null if the person may not read the 權限 of the page. */
  address: string | null;
  hasParent: boolean;
  isMounted(): boolean;
  onClose(): void;
  onLinkChanged(slug: string | null): void;
  onAccessChanged(): void;
}

/** The state of the dialog 「分享與權限」 for a page. */
export function usePageShareWindow(parts: PageShareWindowParts) {
  // React calls the function once, on the first render, so each mounted dialog keeps its own
  // store.
  const [followStore] = useState(createPageFollowStore);
  const { address, draftStore, draft, permissionSave } = useThingPermissions(parts.address, (http, at) =>
    permissionReadsWith(http, at, pagePermissionFieldsShape, followStore.getState().setFields),
  );
  const { saving, error, waiting, submit, confirm, cancel, refusal } = permissionSave;
  const follow = usePageFollow(followStore, draft, parts.hasParent);
  const fields = useStore(followStore, ({ fields }) => fields);
  // `save` and `finish` go on after a request, so they read the props and the choice through this
  // instead of keeping those of an old render.
  const latest = useLatest({ ...parts, follow, fields });

  async function save(): Promise<void> {
    const now = draftStore.getState();
    if (!maySaveDraft(now)) return;
    const { follow, fields } = latest.read();
    // An unchanged form would undo what another window has saved.
    if (!followFormChanged(now, follow, fields)) return finish(true);
    // This is a function so that the value is read from the store when it is called, not when the
    // save starts.
    const newestFollows = () => followStore.getState().fields!.follows;
    const body = followBodyOverNewest(now, follow, fields, newestFollows);
    finish(await submit(body, pageSaveQuestion(now, fields, follow.follows)));
  }

  function finish(wasSaved: boolean): void {
    const { onAccessChanged, isMounted, onClose } = latest.read();
    if (!wasSaved) {
      // A closed dialog can no longer show `error`, so the refusal is handed to `pageUnsavedWork`.
      // While it is mounted, it stays open with the draft.
      if (!isMounted())
        pageUnsavedWork.offerTypedText('', lateRefusalOf(PAGE_SHARE_WORDS.permission, refusal()));
      return;
    }
    // This also runs if the dialog was closed during the request, because the access has changed
    // anyway. Only `onClose` needs a mounted dialog.
    onAccessChanged();
    if (isMounted()) onClose();
  }

  return {
    address,
    draftStore,
    draft,
    followStore,
    follow,
    fields,
    mayManage: maySaveDraft(draft),
    isChanged: followFormChanged(draft, follow, fields),
    linkSaved: (slug: string | null) => latest.read().onLinkChanged(slug),
    permissionSave: { saving, error, waiting, cancel, save, confirm: () => confirm().then(finish) },
  };
}
