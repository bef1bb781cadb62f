import { useAddressWriter } from '@velmora/app-shared/address/use-address-writer';
import {
  mediaEditorAddress,
  readMediaEditorAddress,
  shownTabOf,
} from '@velmora/core/media-editor/media-editor-address';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { MediaEditorContext } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { createMediaEditorPage } from '@velmora/hooks/media-editor/frame/media-editor-page';
import { useMediaFiles } from '@velmora/hooks/media-file/use-media-files';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { useMayLeave } from '@velmora/hooks/shared/use-may-leave';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useState } from 'react';
import { Navigate, useLocation } from 'react-router';
import { MediaEditorFrame } from './frame/media-editor-frame';
import { webMediaEditorPageHolder } from './frame/page-stores';

/** The root component of the app. During a redirect, it already shows the new tab. */
export default function MediaEditorApp() {
  const { pathname, search, hash } = useLocation();
  const address = readMediaEditorAddress(pathname);
  const tab = shownTabOf(address);
  const page = useMediaEditorPage();

  if (!tab) return null;
  return (
    <MediaEditorContext value={page}>
      {address.kind === 'redirect' && <Navigate replace to={{ pathname: address.to, search, hash }} />}
      <MediaEditorFrame tab={tab} />
    </MediaEditorContext>
  );
}

/** One visit to the app. Its stores are kept from earlier visits. */
function useMediaEditorPage() {
  const holder = webMediaEditorPageHolder(usePageServices());
  const http = useHttpClient();
  const toast = useWorkspaceServices()?.toast ?? null;
  const personId = useWorkspacePage().pageData.currentUser.id;
  const reader = useMediaFiles();
  const address = useAddressWriter();
  const mayLeave = useMayLeave();
  const [page] = useState(() =>
    createMediaEditorPage(holder, { http, toast, personId, reader }, async (tab, act) => {
      const to = mediaEditorAddress(tab);
      const isShown = to === address.shownPath();
      const mayMove = isShown || mayLeave(to);
      // If the person is not asked, this must not wait: the focus can only move to the new tab during the press.
      if (mayMove !== true && !(await mayMove)) return false;
      act?.();
      // oxlint-disable-next-line velmora/late-move -- the wait was for the person's own answer.
      if (!isShown) address.write(to, { replace: false });
      return true;
    }),
  );
  return page;
}
