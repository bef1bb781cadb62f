import { pageSaveQuestion } from '@velmora/core/document/page-follow';
import { pagePermissionReads } from '@velmora/core/document/page-permission-reads';
import type { FollowSaveBody } from '@velmora/core/permission/follow-save-body';
import { maySaveDraft } from '@velmora/core/permission/permission-draft';
import { savePermissions } from '@velmora/core/permission/permission-requests';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../http/http-client-context';
import { createPermissionDraftStore } from '../../permission/permission-draft-store';
import { usePermissionDraftState } from '../../permission/use-permission-draft';
import { usePermissionSave } from '../../permission/use-permission-save';
import { useLatest } from '../../shared/use-latest';
import { createPageFollowStore } from './page-follow-store';
import { usePageFollow } from './use-page-follow';

export interface PageShareWindowParts {
  /** Null for a person who may not read the page's 權限. Only that of the first draw counts. */
  address: string | null;
  hasParent: boolean;
  isOnPage(): boolean;
  onClose(): void;
  onLinkChanged(slug: string | null): void;
  onAccessChanged(): void;
}

/** The state behind a page's 「分享與權限」 box. */
export function usePageShareWindow(parts: PageShareWindowParts) {
  const http = useHttpClient();
  const [address] = useState(parts.address);
  const [followStore] = useState(createPageFollowStore);
  // Without an address the draft never loads, so it is neither read nor saved at the empty one.
  const [draftStore] = useState(() =>
    createPermissionDraftStore(pagePermissionReads(http, address ?? '', followStore.getState().setFields)),
  );
  const { saving, error, waiting, submit, confirm, cancel } = usePermissionSave((body: FollowSaveBody) =>
    savePermissions(http, address ?? '', body),
  );
  const draft = usePermissionDraftState(draftStore);
  const follow = usePageFollow(followStore, draft, parts.hasParent);
  const fields = useStore(followStore, ({ fields }) => fields);
  const latest = useLatest({ ...parts, follow, fields });

  useEffect(() => {
    if (address !== null) void draftStore.getState().load();
  }, [address, draftStore]);

  async function save(): Promise<void> {
    const now = draftStore.getState();
    if (!maySaveDraft(now)) return;
    const { follow, fields } = latest.read();
    finish(await submit(follow.saveBody(now.saveFields()), pageSaveQuestion(now, fields, follow.follows)));
  }

  function finish(wasSaved: boolean): void {
    if (!wasSaved) return;
    const { onAccessChanged, isOnPage, onClose } = latest.read();
    onAccessChanged();
    if (isOnPage()) onClose();
  }

  return {
    address,
    draftStore,
    draft,
    followStore,
    follow,
    fields,
    mayManage: maySaveDraft(draft),
    linkSaved: (slug: string | null) => latest.read().onLinkChanged(slug),
    permissionSave: { saving, error, waiting, cancel, save, confirm: () => confirm().then(finish) },
  };
}
