/*
 * Starts the document stores for one visit and draws the frame around them. `useDocumentStart`
 * gets the address writer, the leave check and the page from the boot data, and its `stores` stay
 * null until they have opened. Until then the frame has no sidebar. Afterwards the sidebar and the
 * main area share the same stores, so a change made in one reaches the other. The hooks stand
 * before the early return, because React needs them in the same order in each render.
 */
import { useAddressMoves, useAddressWriter } from '@velmora/app-shared/address/use-address-writer';
import { useNewItemRequest } from '@velmora/app-shared/address/use-new-item-request';
import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import { DOCUMENT_PATH } from '@velmora/core/document/page-address';
import { OFFLINE_WORDS } from '@velmora/core/http/failure-lines';
import { useDocumentStart } from '@velmora/hooks/document/start/use-document-start';
import { useMayLeave } from '@velmora/hooks/shared/use-may-leave';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useCallback, useState } from 'react';
import { useLocation } from 'react-router';
import { DocumentEmptyState } from './frame/document-empty-state';
import { DocumentFrame } from './frame/document-frame';
import { DocumentMain } from './frame/document-main';
import { DocumentSidebar } from './sidebar/document-sidebar';
import { useDocumentOnline, useDocumentStartup } from './use-document-startup';

/** One visit to the documents. The frame is shown at once, and is filled when the stores have opened. */
export function DocumentStart() {
  const { pathname } = useLocation();
  const { pageData, bootPath, openPageId } = useWorkspacePage();
  const { currentUser } = pageData;
  const services = useWorkspaceServices();
  const writer = useAddressWriter();
  const mayLeave = useMayLeave();
  const online = useDocumentOnline();
  // The initializer runs once, at mount, so later moves do not change this value. The booted page
  // counts only if this visit begins at the boot address. A visit that begins at another path gets
  // null.
  const [serverPage] = useState(() =>
    openPageId && pathname === bootPath ? { id: openPageId, path: pathname } : null,
  );

  const { stores, store, pageBodies } = useDocumentStart(useDocumentStartup(), {
    personId: currentUser.id,
    writeAddress: writer.write,
    mayLeave,
    shownPath: writer.shownPath,
    serverPage,
    socketReady: () => services?.socket?.ready() ?? null,
    warn: useRefusalToast(),
  });

  useAddressMoves(
    useCallback(() => stores?.openPage.getState().followAddress(writer.shownPath()), [stores, writer]),
  );

  // The result says whether the request was taken up. `open(null)` is not awaited, so true means
  // that the creation has begun, not that the page exists. When cut off, the person gets a toast
  // and the result is false.
  useNewItemRequest(DOCUMENT_PATH, stores !== null, () => {
    if (!stores) return false;
    const { isCutOff } = stores.gate.getState();
    if (isCutOff) services?.toast.show({ title: OFFLINE_WORDS });
    else void stores.newPages.getState().open(null);
    return !isCutOff;
  });

  if (!stores)
    return <DocumentFrame sidebar={null} main={<DocumentEmptyState online={online} pageSelected />} />;
  return (
    <DocumentFrame
      sidebar={
        <DocumentSidebar
          tree={stores.tree}
          openPage={stores.openPage}
          writes={stores.writes}
          gate={stores.gate}
          currentUserId={currentUser.id}
          openNew={stores.newPages.getState().open}
          onParentChanged={stores.linkQueue.getState().parentChanged}
        />
      }
      main={
        <DocumentMain
          stores={stores}
          store={store}
          bodies={pageBodies}
          online={online}
          currentUser={currentUser}
        />
      }
    />
  );
}
