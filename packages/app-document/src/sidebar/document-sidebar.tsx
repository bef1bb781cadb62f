/*
 * Draws the sidebar as a list of sections that the person can reorder. The page tree store
 * supplies the pages, projects, archive and trash; favorites, recent pages and headings are
 * derived from them here, and each group becomes a section with its own render function. A single
 * drag store is shared with the sections through context, and while it holds a dragged page, the
 * page list keeps its current value. The gate decides whether adding and changing are offered, and
 * new pages are opened through openNew.
 */
import type { SidebarSection } from '@velmora/app-shared/layout/sortable-section-box';
import { SortableSidebarSections } from '@velmora/app-shared/layout/sortable-sidebar-sections';
import { SidebarSkeleton } from '@velmora/app-shared/table-view/sidebar-skeleton';
import type { FlatPageRow } from '@velmora/core/document/tree/page-rows';
import { giveSameTree, nestByParent } from '@velmora/core/document/tree/page-tree';
import { recentPages } from '@velmora/core/document/tree/recent-pages';
import { sidebarGroupsOf, type SidebarGroup } from '@velmora/core/document/tree/sidebar-groups';
import {
  headingAddLabel,
  headingPlace,
  sectionOrderKey,
  type FlatSectionKind,
} from '@velmora/core/document/tree/sidebar-sections';
import { failedRead, READING } from '@velmora/core/async/read';
import type { PageOpenGateState } from '@velmora/hooks/document/open-page/page-open-gate';
import type { OpenPageStore } from '@velmora/hooks/document/open-page/open-page-store';
import type { NewPagesState } from '@velmora/hooks/document/start/new-pages';
import { createSidebarActions } from '@velmora/hooks/document/sidebar/sidebar-actions';
import { createSidebarDragStore } from '@velmora/hooks/document/sidebar/sidebar-drag-store';
import type { ParentChanged } from '@velmora/hooks/document/sidebar/tree-drop-send';
import type { PageTreeStore } from '@velmora/hooks/document/tree/page-tree-store';
import type { PageTreeWrites } from '@velmora/hooks/document/tree/page-tree-writes';
import { useAskToConfirm } from '@velmora/hooks/platform/platform-context';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useSameWhileEqual } from '@velmora/hooks/shared/use-same-while-equal';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { CreateRoundButton } from '@velmora/ui/button/create-round-button';
import { NotRead } from '@velmora/ui/status/not-read';
import { memo, useMemo, useRef, useState } from 'react';
import { type StoreApi, useStore } from 'zustand';
import { ScrollToOpenRow } from './open-row-in-view';
import { SidebarDragContext } from './sidebar-drag-context';
import { SidebarFlatSection } from './sidebar-flat-section';
import { SidebarTreeSection } from './sidebar-tree-section';

export interface DocumentSidebarProps {
  tree: PageTreeStore;
  openPage: OpenPageStore;
  writes: PageTreeWrites;
  gate: StoreApi<Pick<PageOpenGateState, 'isCutOff'>>;
  currentUserId: string;
  openNew: NewPagesState['open'];
  onParentChanged: ParentChanged;
}

/**
 * The person's pages in sections. After a longer time without a connection, it has no buttons that would change something
 * on the site.
 */
export const DocumentSidebar = memo(function DocumentSidebar(props: DocumentSidebarProps) {
  const { tree, openPage, writes, gate, openNew, currentUserId, onParentChanged } = props;
  const online = !useStore(gate, (state) => state.isCutOff);
  // The creator is passed uncalled, so React runs it once per mounted sidebar and the sections
  // keep sharing the same store.
  const [drag] = useState(createSidebarDragStore);
  // The selector gives a boolean, so the sidebar renders again when a drag starts or ends, but not
  // each time the drop target changes.
  const isDragging = useStore(drag, ({ draggingId }) => draggingId !== null);
  // What others change shows after the drop. Otherwise another row could slide under the pointer just before it.
  const pages = useSameWhileEqual(
    useStore(tree, (state) => state.pages),
    (kept, newest) => isDragging || kept === newest,
  );
  // Only pages is held back during a drag. The values from here to projects come straight from the
  // store and can change at any time.
  const isRead = useStore(tree, (state) => state.isRead);
  const hasFailed = useStore(tree, (state) => state.hasFailed);
  const archived = useStore(tree, (state) => state.archived);
  const trash = useStore(tree, (state) => state.trash);
  const projects = useStore(tree, (state) => state.projects);
  // Keeps the earlier array while giveSameTree accepts the newer one as equal, so the headings
  // below are not rebuilt. Favorites and recent pages use pages itself, so a change that makes no
  // difference to the trees still reaches them.
  const pagesOfTrees = useSameWhileEqual(pages, giveSameTree);
  const headings = useMemo(
    () => sidebarGroupsOf(nestByParent(pagesOfTrees), projects),
    [pagesOfTrees, projects],
  );
  const favorites = useMemo(() => pages.filter((page) => page.is_favorite), [pages]);
  const recent = useMemo(() => recentPages(pages), [pages]);
  const actions = useSidebarActions(props);
  const nav = useRef<HTMLElement>(null);

  // With actions set to null the rows stay visible while the sidebar is cut off, but have nothing
  // to act with. The grip comes from the sortable list and is only handed on.
  const flatSectionOf = (kind: FlatSectionKind, items: readonly FlatPageRow[]): SidebarSection => ({
    key: kind,
    render: (grip) => (
      <SidebarFlatSection
        kind={kind}
        items={items}
        isRead={isRead}
        openPage={openPage}
        actions={online ? actions : null}
        grip={grip}
      />
    ),
  });
  // A page added at the heading has no parent and takes its place from headingPlace, while a child
  // page is added by its parent's id alone.
  const treeSectionOf = (group: SidebarGroup): SidebarSection => ({
    key: group.key,
    render: (grip) => (
      <SidebarTreeSection
        tree={tree}
        group={group}
        openPage={openPage}
        currentUserId={currentUserId}
        addLabel={headingAddLabel(group, projects, online)}
        onAdd={() => void openNew(null, headingPlace(group))}
        writes={writes}
        online={online}
        onAddChild={(parentId) => void openNew(parentId)}
        onParentChanged={onParentChanged}
        grip={grip}
      />
    ),
  });

  // The notice about reading stands above the sections and does not replace them, so they are
  // rendered even before the first read is done. The array gives the sections in the order
  // favorite, recent, headings, archived, trash, and the storage key depends on the user's id. In
  // the round button, detail is the click count: a double click arrives as 1 and then 2, so only
  // the first opens a page, and a press by keyboard counts as 0 and passes.
  return (
    <nav ref={nav} aria-label="文件列表" className="relative flex min-h-0 flex-1 flex-col">
      {!isRead && (
        <div className="shrink-0 px-2 pb-1">
          <NotRead
            read={hasFailed ? failedRead('讀不到文件列表。', tree.getState().readAgain) : READING}
            reading={<SidebarSkeleton />}
          />
        </div>
      )}
      <SidebarDragContext value={drag}>
        <SortableSidebarSections
          storageKey={sectionOrderKey(currentUserId)}
          sections={[
            flatSectionOf('favorite', favorites),
            flatSectionOf('recent', recent),
            ...headings.map(treeSectionOf),
            flatSectionOf('archived', archived),
            flatSectionOf('trash', trash),
          ]}
          // With the padding at the end, the last row can be scrolled out from under the round button.
          className="min-h-0 flex-1 space-y-1 overflow-y-auto px-2 pb-20"
        />
      </SidebarDragContext>
      <ScrollToOpenRow sidebar={nav} openPage={openPage} />
      {online && (
        <CreateRoundButton
          label="新增文件"
          data-test="new-document"
          className="absolute right-4 bottom-4"
          onClick={({ detail }) => detail < 2 && void openNew(null)}
        />
      )}
    </nav>
  );
});

/**
 * Builds the actions once and keeps them while the stores and helpers stay the same. The callback
 * of the props is left out of the dependencies on purpose: it is reached through latest, so a new
 * function from the parent does not create new actions.
 */
function useSidebarActions({ writes, openPage, onParentChanged }: DocumentSidebarProps) {
  const askToConfirm = useAskToConfirm();
  const isMounted = useIsMounted();
  const latest = useLatest({ onParentChanged });
  return useMemo(
    () =>
      createSidebarActions({
        writes,
        openPage,
        askToConfirm,
        isMounted,
        // Reads the callback at the time of the call, so an action that began before a render
        // still reaches the newest one.
        onParentChanged: (...change) => latest.read().onParentChanged(...change),
      }),
    [writes, openPage, askToConfirm, isMounted, latest],
  );
}
