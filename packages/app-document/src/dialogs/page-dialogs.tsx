/*
 * Renders the dialogs that belong to the open page and connects them to its stores. One value in
 * the actions store names the dialog that is open, so opening one kind replaces another. The move,
 * history and share dialogs are mounted by small wrappers that watch for their own kind, while the
 * lifecycle confirmations stay mounted and get an `open` flag. Results go back through the
 * callbacks of the parts passed in as props.
 */
import { pageLifecycleWords } from '@velmora/core/document/page-lifecycle-words';
import { maySavePageSlug } from '@velmora/core/document/page-share-rules';
import { canEditPage } from '@velmora/core/document/tree/page-rights';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import type { PageActionsStore } from '@velmora/hooks/document/actions/page-actions-store';
import type { PageDialog } from '@velmora/hooks/document/actions/page-menu-slice';
import type { PageHistoryParts } from '@velmora/hooks/document/history/use-page-history-dialog';
import type { PageMoveParts } from '@velmora/hooks/document/move/use-page-move-dialog';
import type { PageTreeStore } from '@velmora/hooks/document/tree/page-tree-store';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { useStore } from 'zustand';
import { PageHistoryDialog } from './history/page-history-dialog';
import { MovePageDialog } from './move-page-dialog';
import { ShareAndPermissionDialog } from './share/share-and-permission-dialog';
import { PageTransferDialogs } from './transfer/page-transfer-dialogs';
import type { PageTransferParts } from './transfer/use-page-export-import';

export interface PageDialogsProps {
  actions: PageActionsStore;
  transfer: PageTransferParts;
  move: PageMoveParts;
  history: PageHistoryParts;
  tree: PageTreeStore;
  page: SidebarPageRow;
  shareRootTitle: string | null;
  /**
   * The callbacks are fetched with `read()` at the moment of the call. A save can end long after
   * the render that started it, and a callback captured then could be out of date.
   */
  latestProps: { read(): { onLinkChanged(slug: string | null): void; onAccessChanged(): void } };
}

/**
 * The dialogs of the open page. Those with a state of their own are only mounted while they are open, so that it starts
 * afresh.
 */
export function PageDialogs(props: PageDialogsProps) {
  const { actions, page, transfer } = props;
  return (
    <>
      <PageLifecycleDialogs actions={actions} page={page} />
      <PageTransferDialogs actions={actions} transfer={transfer} title={page.title} />
      <MoveDialogWhenOpen {...props} />
      <HistoryDialogWhenOpen {...props} />
      <ShareDialogWhenOpen {...props} />
    </>
  );
}

/**
 * Selects a boolean, so a wrapper renders again when its own dialog opens or closes, but not when
 * the store changes in other ways.
 */
const useIsOpen = (actions: PageActionsStore, kind: PageDialog) =>
  useStore(actions, ({ dialog }) => dialog === kind);

/**
 * The rows are taken from the tree store when they are asked for, without subscribing to it. A
 * sidebar update therefore does not render this dialog again, and the move is still judged by
 * current rows.
 */
function MoveDialogWhenOpen({ actions, page, tree, move }: PageDialogsProps) {
  if (!useIsOpen(actions, 'move')) return null;
  return (
    <MovePageDialog
      pageId={page.id}
      pages={() => tree.getState().pages}
      busy={move.moveBusy}
      error={move.moveError}
      onMove={(parentId) => void move.movePageTo(parentId)}
      onClose={actions.getState().closeDialog}
    />
  );
}

/**
 * Restoring needs the right to edit and a page that is not locked. A reader, or an editor of a
 * locked page, can still open the history.
 */
function HistoryDialogWhenOpen({ actions, page, tree, history }: PageDialogsProps) {
  if (!useIsOpen(actions, 'history')) return null;
  return (
    <PageHistoryDialog
      pageId={page.id}
      tree={tree}
      canRestore={canEditPage(page) && !page.locked}
      canPressRestore={history.canPressRestore}
      beforeRead={history.beforeRead}
      beforeRestore={history.beforeRestore}
      onRestored={history.onRestored}
      onClose={actions.getState().closeDialog}
    />
  );
}

/**
 * Closing names the kind `share` here, unlike in the other wrappers. A permission save may end
 * after the user has closed this dialog and opened 版本紀錄, and its late close must leave that one
 * open.
 */
function ShareDialogWhenOpen({ actions, page, shareRootTitle, latestProps }: PageDialogsProps) {
  if (!useIsOpen(actions, 'share')) return null;
  // Saving permissions and switching 公開 both change who can reach the page, so they share one
  // callback.
  const accessChanged = () => latestProps.read().onAccessChanged();
  return (
    <ShareAndPermissionDialog
      pageId={page.id}
      slug={page.slug}
      permissions={page.permissions}
      isPublic={page.public}
      maySaveSlug={maySavePageSlug(page)}
      hasParent={page.parent_id !== null}
      shareRootTitle={shareRootTitle}
      onLinkChanged={(slug) => latestProps.read().onLinkChanged(slug)}
      onSaved={accessChanged}
      onPublicChanged={accessChanged}
      onClose={() => actions.getState().closeDialogOf('share')}
    />
  );
}

/**
 * Each kind is also the first half of a method name in the actions store: `archive` leads to
 * `archivePage`. A kind added here needs such a method and its own words.
 */
const KINDS = ['duplicate', 'archive', 'delete'] as const;

export function PageLifecycleDialogs({ actions, page }: { actions: PageActionsStore; page: SidebarPageRow }) {
  const dialog = useStore(actions, (state) => state.dialog);
  // The three confirmations stay in the tree, and at most one has `open` set, because `dialog`
  // holds a single value.
  return KINDS.map((kind) => {
    const { title, message, confirm } = pageLifecycleWords(kind, page);
    return (
      <ConfirmDialog
        key={kind}
        open={dialog === kind}
        danger={kind === 'delete'}
        title={title}
        message={message}
        confirmLabel={confirm}
        onConfirm={() => void actions.getState()[`${kind}Page`]()}
        onCancel={actions.getState().closeDialog}
      />
    );
  });
}
