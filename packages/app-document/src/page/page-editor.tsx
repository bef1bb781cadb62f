/*
 * Renders one open page and joins the hooks that run it. The tree row in the props gives the
 * rights, and these together with the mode decide whether the column takes edits. What the column
 * returns then feeds the check for unsent edits, whose result is spread into the page actions that
 * the move, transfer and history dialogs share. The order of the hooks follows this chain.
 * Callbacks that may run long after a render read `latestProps` or a store, not the values that
 * the render saw.
 */
import { EditorAskPickerContext } from '@velmora/app-shared/editor/uploads/editor-ask-picker-context';
import { useAssetPickBox } from '@velmora/app-shared/editor/uploads/use-asset-pick-box';
import { failedRead } from '@velmora/core/async/read';
import type { PageMode } from '@velmora/core/document/page-mode';
import { shareRootTitleOf } from '@velmora/core/document/page-share-rules';
import { shownPageTitle } from '@velmora/core/document/page-title';
import { openablePages, type SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { canEditPage } from '@velmora/core/document/tree/page-rights';
import { earlyIds } from '@velmora/core/http/early-ids';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import type { PresenceMember } from '@velmora/core/web/collab/member-list';
import { awaitsBlocks } from '@velmora/core/web/document/late-blocks';
import { useOfflineRules } from '@velmora/hooks/document/actions/page-offline';
import { usePageActions } from '@velmora/hooks/document/actions/use-page-actions';
import { usePageNotify } from '@velmora/hooks/document/actions/use-page-notify';
import { notCreatedLine } from '@velmora/hooks/document/body/save-failure-words';
import { usePageHistoryDialog } from '@velmora/hooks/document/history/use-page-history-dialog';
import { usePageModeSwitch } from '@velmora/hooks/document/mode/use-page-mode-switch';
import { usePageMoveDialog } from '@velmora/hooks/document/move/use-page-move-dialog';
import type { OpenPageEvents } from '@velmora/hooks/document/open-page/open-page-events';
import type { DocumentStores } from '@velmora/hooks/document/start/document-start-state';
import type { OpenPageBodies } from '@velmora/hooks/document/start/late-page-bodies';
import type { PageTitles } from '@velmora/hooks/document/title/page-title-store';
import { renamedInTree } from '@velmora/hooks/document/title/rename-in-tree';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { PageLeaveScope } from '@velmora/hooks/live-body/page-leave-scope';
import { useFileUpload } from '@velmora/hooks/platform/platform-context';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { useStore } from 'zustand';
import { PageDialogs } from '../dialogs/page-dialogs';
import { usePageExportImport } from '../dialogs/transfer/use-page-export-import';
import { useDocumentOnline, useDocumentStartup } from '../use-document-startup';
import { pageEditorAdapter } from './body/page-editor-adapter';
import { PageColumnView } from './column/page-column-view';
import { usePageColumn } from './column/use-page-column';
import { PageBreadcrumb } from './top-bar/page-breadcrumb';
import { PageMoreMenu } from './top-bar/page-more-menu';
import { PageNotice } from './top-bar/page-notice';
import { PageTopBar } from './top-bar/page-top-bar';
import { useModeShortcut } from './use-mode-shortcut';
import { useReadingPlace, type ReadingPlaces } from './use-reading-place';
import { useUnsentEdits } from './use-unsent-edits';

export interface PageEditorProps
  extends OpenPageEvents, Pick<DocumentStores, 'tree' | 'openPage' | 'linkQueue' | 'followUps' | 'newPages'> {
  /** The current row from the tree, always of the same page. The id of a new page changes once it was created. */
  page: SidebarPageRow;
  currentUser: PresenceMember;
  /** Whether another page is open, and this one only stays mounted until it has the link to that one. */
  isHidden: boolean;
  /** Null for a page that was opened offline, and if the connection failed. */
  socket: CollabSocket | null;
  bodies: OpenPageBodies;
  /**
   * Unlike `isCutOff`, this makes `mayEdit` false, so the mode switch is locked as well. A page
   * that is merely cut off can stay in edit mode without taking edits.
   */
  openedOffline: boolean;
  /** Whether the connection has been lost for so long that the page takes no edits until it is back. */
  isCutOff: boolean;
  onBodyLoaded(): void;
  preferredMode: PageMode;
  onModeChanged(mode: PageMode): void;
  autofocusTitle: boolean;
  titles: PageTitles;
  readingPlaces: ReadingPlaces;
}

/** The editor of one open page. Its parts are created once, and read the newest props when they act. */
export function PageEditor(props: PageEditorProps) {
  return (
    <PageLeaveScope>
      <OpenPageEditor {...props} />
    </PageLeaveScope>
  );
}

/**
 * A component of its own, so that its hooks run beneath `PageLeaveScope`. Hooks called in
 * `PageEditor` itself would run outside that scope.
 */
function OpenPageEditor(props: PageEditorProps) {
  const { page, tree, openPage, bodies, openedOffline, isCutOff } = props;
  const latestProps = useLatest(props);
  // A function and not a value: the hooks below keep it and call it later, when the row may have
  // been renamed, locked or given a new id.
  const latestPage = () => latestProps.read().page;
  const http = useHttpClient();
  const fileUpload = useFileUpload();
  const online = useDocumentOnline();
  const { connectivity, linkQueue: windowQueue } = useDocumentStartup();
  // The id in the row changes once a new page was created. The body, the adapter and the reading
  // place all take the id that `firstId` returns, while comparisons with the stores, such as
  // `refused` below, use `page.id`.
  const pageId = earlyIds.firstId(page.id);
  // The initializers of the body and the adapter run once per mounted editor. Later changes of
  // `bodies`, `http` or `pageId` do not reach them, so this instance must not be reused for
  // another page.
  const [body] = useState(() => bodies.bodyOf(pageId));
  const [adapter] = useState(() => pageEditorAdapter(http, pageId, fileUpload));
  const { notice, notify } = usePageNotify();
  const offline = useOfflineRules({ page: latestPage, openedOffline });
  // Covers the lock and the offline opening as well as the rights, as of this render. `canEdit`
  // below asks only for the rights, but at the time of the call. For a locked page that the person
  // has the rights to edit, `mayEdit` is false and `canEdit()` can still be true.
  const mayEdit = !page.locked && !openedOffline && canEditPage(page);
  const canEdit = () => canEditPage(latestPage());

  const { modeStore, mode, switchToEdit, drawn } = usePageModeSwitch({
    preferredMode: props.preferredMode,
    locked: offline.readOnly,
    canEdit,
    // A person who loses the permission to edit, or whose page is moved to 封存, must not have a title input.
    lockedNow: !mayEdit,
    notify,
    onModeChanged: props.onModeChanged,
  });
  // Reports the mode only after React has committed it, which a call during the render could not
  // promise.
  useEffect(() => drawn(mode), [drawn, mode]);
  // If the connection is lost while writing, `mode` stays 'edit' and this becomes false. The
  // column then gets `editable: false` together with `isCutOff: true`, so it can tell this case
  // from reading mode.
  const isEditable = mode === 'edit' && mayEdit && !isCutOff;

  // Other pages can be refused too, so the selector gives null unless the id is this page's. The
  // editor therefore does not render again for the refusal of another page.
  const refused = useStore(props.newPages, (now) => (now.refused?.id === page.id ? now.refused : null));
  const column = usePageColumn({
    view: {
      page,
      latestPage,
      mode,
      editable: isEditable,
      isCutOff: mode === 'edit' && isCutOff,
      autofocusTitle: props.autofocusTitle,
      onTitleFocused: props.newPages.getState().titleFocused,
    },
    live: {
      socket: props.socket,
      person: props.currentUser,
      body,
      offline,
      connectivity,
      onBodyLoaded: props.onBodyLoaded,
      // `keepPlace` is declared further down, because `useReadingPlace` needs the column first.
      // The arrow function reads it only when called; passing `keepPlace` itself would read the
      // constant before it has a value.
      onOpensAgain: () => keepPlace(),
      onForbidden: () => latestProps.read().onAccessChanged(),
      onRenamed: renamedInTree(tree),
      titles: props.titles,
    },
    adapter,
    links: { rows: tree, openByPart: openPage.getState().openByPart },
    // Reads the stores anew at each call, so the caller gets their present state.
    // `queueChildBlock` is the exception: it comes from the queue of `useDocumentStartup`, not
    // from the `linkQueue` in the props.
    host() {
      const { tree: rows, linkQueue, newPages } = latestProps.read();
      return {
        rows,
        linkQueue: linkQueue.getState(),
        newPages: newPages.getState(),
        queueChildBlock: windowQueue.queueChildBlock,
      };
    },
    notify,
  });

  const needsConnection = isCutOff || openedOffline;
  const toggleMode = () => {
    // The top bar then has no button for the mode, so the shortcut must do nothing either.
    if (needsConnection) return;
    // Makes React render the new mode before the next line runs. Without it, `column.write()`
    // could act while the page is still drawn in reading mode.
    flushSync(modeStore.getState().toggle);
    // Asks the store, because `mode` in this closure still holds the value from before the toggle.
    if (modeStore.getState().mode === 'edit') column.write();
  };
  useModeShortcut(toggleMode);

  // Must come after the column, whose title and body calls it uses, and before the actions, which
  // receive its result. A page whose creation was refused counts as taking no edits, even if the
  // rights would allow them.
  const unsent = useUnsentEdits({
    title: column.title.pageTitle,
    body: column.calls,
    // `pageRef` is declared below as well, and its element exists only after the first commit, so
    // it is read when the question is asked.
    awaitsBlocks: () => awaitsBlocks(pageRef.current),
    takesEdits: mayEdit && !isCutOff && !refused,
  });
  const actions = usePageActions({
    http,
    page,
    notify,
    tree,
    marks: bodies.marks,
    ...unsent,
    onFailedAfterClose: column.onActionFailed,
    // Read late like the other callbacks, so an action that finishes after a newer render uses the
    // store from that render.
    followUps: () => latestProps.read().followUps,
  });
  const move = usePageMoveDialog({
    page,
    latestProps,
    actions,
    notify,
    onFailedAfterClose: column.onActionFailed,
  });
  const transfer = usePageExportImport({
    actions,
    editor: column.readEditor,
    bodyLoaded: column.bodyLoaded,
    canEdit,
    // The lock can change while a dialog is open, so the lock, the rights and the connection are
    // handed over as questions and not as values.
    isLocked: () => latestPage().locked,
    online: () => connectivity.isOnline(),
    openedOffline: offline.openedOffline,
    notify,
    switchToEdit,
  });
  const history = usePageHistoryDialog({
    page,
    tree,
    live: column.calls,
    bodyLoaded: column.bodyLoaded,
    title: column.title.pageTitle,
    actions,
  });
  const wideMode = useStore(actions, (state) => state.wideMode);
  const smallText = useStore(actions, (state) => state.smallText);
  const shareRootTitle = useStore(tree, (lists) => shareRootTitleOf(openablePages(lists), page));
  const picker = useAssetPickBox();
  // Takes `bodyLoaded` and the editor from the column, and returns the ref that belongs on the
  // outermost element below.
  const { pageRef, keepPlace } = useReadingPlace(props.readingPlaces, {
    pageId,
    isEditable,
    bodyLoaded: column.bodyLoaded,
    editor: column.readEditor,
  });

  // A hidden page stays mounted, so its hooks keep running. In edit mode the title is an input, so
  // an `h1` for screen readers supplies the heading. The menu gets null for the editor until the
  // body has loaded, even if `column.editor` already exists.
  return (
    <div ref={pageRef} hidden={props.isHidden} className="flex min-h-full flex-col">
      {mode === 'edit' && <h1 className="sr-only">{shownPageTitle(page.title)}</h1>}
      <PageTopBar
        page={page}
        breadcrumb={<PageBreadcrumb page={page} tree={tree} openPage={openPage} />}
        modeStore={modeStore}
        onToggleMode={toggleMode}
        {...column.people}
        store={actions}
        online={online}
        needsConnection={needsConnection}
        connectivity={connectivity}
        moreMenu={
          <PageMoreMenu
            page={page}
            actions={actions}
            editor={column.bodyLoaded ? column.editor : null}
            online={online}
            notify={notify}
            onOpenExport={transfer.openExport}
            onOpenMove={move.openMove}
            onOpenHistory={history.openHistory}
          />
        }
      />
      <EditorAskPickerContext value={picker.askPicker}>
        <PageColumnView
          view={column.view}
          notCreated={
            refused && failedRead(notCreatedLine(refused.error), props.newPages.getState().tryAgain)
          }
          wideMode={wideMode}
          smallText={smallText}
        />
      </EditorAskPickerContext>
      {picker.box}
      <PageNotice notice={notice} />
      <PageDialogs
        actions={actions}
        transfer={transfer}
        move={move}
        history={history}
        tree={tree}
        page={page}
        shareRootTitle={shareRootTitle}
        latestProps={latestProps}
      />
    </div>
  );
}
