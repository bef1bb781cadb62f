/*
 * Chooses what the main area shows and draws the page editor. `pageScreenOf` reduces the state of
 * the open page, the gate and the page bodies to one screen, and the early returns deal with the
 * screens that have no editor. The editor's code comes late through `useLateArea`, so a page can
 * be ready before its editor is. Besides the shown page, a second, hidden editor can stay mounted
 * for the page in `keptForLink`.
 */
import { ReconnectButton } from '@velmora/app-shared/layout/reconnect-button';
import { PAGE_NOT_FOUND } from '@velmora/core/document/page-address';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { earlyIds } from '@velmora/core/http/early-ids';
import type { PresenceMember } from '@velmora/core/web/collab/member-list';
import { usePreferredMode } from '@velmora/hooks/document/body/preferred-mode';
import { openPageEvents } from '@velmora/hooks/document/open-page/open-page-events';
import { pageScreenOf } from '@velmora/hooks/document/open-page/page-screen';
import type { DocumentStores } from '@velmora/hooks/document/start/document-start-state';
import type { OpenedDocumentStore } from '@velmora/hooks/document/start/document-startup';
import type { PageTitles } from '@velmora/hooks/document/title/page-title-store';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { useLateArea } from '@velmora/shell/frame/late-part/use-late-part';
import { NotLoaded } from '@velmora/shell/screens/not-loaded';
import type { PageBodies } from '@velmora/sync/document/page-bodies';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { useStore } from 'zustand';
import type { ReadingPlaces } from '../page/use-reading-place';
import { useDocumentStartup } from '../use-document-startup';
import { DocumentEmptyState } from './document-empty-state';
import { EmptyArea } from './empty-area';
import { loadPageEditor } from './load-page-editor';

export interface DocumentMainProps {
  stores: DocumentStores;
  /** Both are null until the local database is open. */
  store: OpenedDocumentStore | null;
  bodies: PageBodies | null;
  online: boolean;
  currentUser: PresenceMember;
}

/** A rename may still be running when the person leaves the app and returns, so the next visit must know it. */
const titlesOf = oncePerPage((): PageTitles => new Map());
/**
 * Like the titles, the reading places are held outside the component and looked up by the page
 * services, so they outlast an unmount of this area.
 */
const readingPlacesOf = oncePerPage((): ReadingPlaces => new Map());

/** The open page, or a message that says why there is none. */
export function DocumentMain({ stores, store, bodies, online, currentUser }: DocumentMainProps) {
  const { tree, openPage, gate, linkQueue, newPages } = stores;
  const { connectivity } = useDocumentStartup();
  const services = usePageServices();
  const preferredMode = usePreferredMode(stores.preferredMode);
  const focusTitleOf = useStore(newPages, (now) => now.focusTitleOf);
  const keptForLink = useStore(newPages, (now) => now.keptForLink);
  // The comparison uses the first id of a page, not its current one, so a page whose id has
  // changed since is still found. `focusTitleOf` is compared in the same way below.
  const keptPage = useStore(tree, ({ pages }) =>
    pages.find(({ id }) => earlyIds.firstId(id) === keptForLink),
  );
  const { state, editorKey, drawing, socket, isCutOff, bodyLoaded } = useStore(gate);
  const isRead = useStore(tree, (lists) => lists.isRead);
  /** Whether the page in the address is unknown, but may still arrive by the sync. */
  const isAwaited = useStore(openPage, (now) => now.waitingPart !== null);

  // The hooks inside this object run in each render in the same order. They must stay above the
  // early returns.
  const shown = pageScreenOf({
    selectedPage: useStore(openPage, (now) => now.selectedPage),
    addressNamesNoPage: useStore(openPage, (now) => now.addressNamesNoPage),
    openPageWaits: useStore(openPage, (now) => now.selectedId !== null && now.waitingPart !== null),
    openState: state,
    bodies: bodies ?? stores.lateBodies,
    editorKey,
    drawing,
  });
  // Loading is already asked for while the page is waiting, so the wait for the page and the wait
  // for the code overlap.
  const late = useLateArea(loadPageEditor, shown.screen === 'page' || shown.screen === 'waiting');

  if (shown.screen === 'not-on-device') {
    return (
      <EmptyArea data-test="page-not-on-device">
        <ReconnectButton connectivity={connectivity} />
        這台裝置上沒有這個頁面的內容，連線後才能開啟。
      </EmptyArea>
    );
  }
  if (shown.screen === 'not-found') return <EmptyArea data-test="page-not-found">{PAGE_NOT_FOUND}</EmptyArea>;
  // The hint to pick a page appears only when the person is online, the list has been read, no
  // page is awaited and the screen is not `waiting`. Otherwise it would flash before a page opens.
  if (shown.screen !== 'page')
    return (
      <DocumentEmptyState online={online} pageSelected={!isRead || isAwaited || shown.screen === 'waiting'} />
    );

  if (late === 'failed') return <NotLoaded />;

  if (!late) return null;
  // A kept editor is hidden and must not act for the open page: it reports no loaded body to the
  // gate, and does not count as opened offline.
  const editorOf = (page: SidebarPageRow, key: string, isKept = false) => (
    <late.PageEditor
      key={key}
      page={page}
      isHidden={isKept}
      tree={tree}
      openPage={openPage}
      currentUser={currentUser}
      socket={socket}
      bodies={shown.bodies}
      openedOffline={!isKept && state === 'open-offline'}
      isCutOff={isCutOff}
      onBodyLoaded={() => isKept || bodyLoaded(shown.drawing)}
      preferredMode={preferredMode}
      onModeChanged={stores.preferredMode.pick}
      autofocusTitle={earlyIds.firstId(page.id) === focusTitleOf}
      newPages={newPages}
      titles={titlesOf(services)}
      readingPlaces={readingPlacesOf(services)}
      linkQueue={linkQueue}
      followUps={stores.followUps}
      {...openPageEvents({ store, tree, openPage, parentChanged: linkQueue.getState().parentChanged })}
    />
  );
  // The id check prevents two editors for one page. React keeps an editor mounted while its key
  // stays the same among these siblings, so the keys decide whether typed state survives. If
  // `keptForLink` is `a`, the hidden editor has the key `a:open`.
  return [
    keptPage && keptPage.id !== shown.page.id && editorOf(keptPage, `${keptForLink}:open`, true),
    editorOf(shown.page, shown.editorKey),
  ];
}
