/*
 * Floats a toolbar over the page while assets are selected in manage mode, with actions that work
 * on the whole selection. BatchToolbar decides when it is drawn and keeps it mounted while it
 * fades out. ToolbarBody compares the selection with the listed rows, because a selected asset
 * need not have a row in the list. The favourite menu, the download dialog and the deletion all
 * take the same AssetWork and read the selection from its store, so no ids are passed between
 * them.
 */
import { sectionsOf } from '@velmora/core/form/option-sections';
import { unreadMenuRows } from '@velmora/core/form/unread-menu-rows';
import { cn } from '@velmora/core/look/cn';
import { favoriteOfPick, favoritePickOptions } from '@velmora/core/media-editor/asset/asset-filter';
import {
  BATCH_CATEGORY_LABEL,
  BATCH_DELETE_CANCEL,
  BATCH_DELETE_CONFIRM,
  BATCH_DELETE_LABEL,
  BATCH_DOWNLOAD_LABEL,
  batchDeleteQuestion,
  CLEAR_SELECTION_LABEL,
  notListedLabel,
  SELECT_ALL_LABEL,
  selectedCountLabel,
  shownSelectionCount,
} from '@velmora/core/media-editor/asset/asset-words';
import { batchAssignToFavorite, batchDelete } from '@velmora/hooks/media-editor/asset/asset-batch';
import type { AssetWork } from '@velmora/hooks/media-editor/asset/asset-work';
import { useAssetList } from '@velmora/hooks/media-editor/asset/use-asset-list';
import { useAssetSelection } from '@velmora/hooks/media-editor/asset/use-asset-selection';
import { useAssetWork } from '@velmora/hooks/media-editor/asset/use-asset-work';
import { endBatchDownload } from '@velmora/hooks/media-editor/download/end-batch-download';
import { Button, buttonClass } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { ActionMenu } from '@velmora/ui/menu/action-menu';
import { InlineConfirm } from '@velmora/ui/modal/inline-confirm';
import { FOOTER_ANCHOR_CLASS } from '@velmora/ui/modal/card-look';
import { prefersReducedMotion } from '@velmora/ui/prefers-reduced-motion';
import { usePresence } from '@velmora/ui/use-presence';
import { useMemo, useState } from 'react';
import { createPortal } from 'react-dom';
import { BatchDownloadDialog } from '../download/batch-download-dialog';
import { useFavoritesRead } from '../favorite/use-favorites-read';

/**
 * Must match the duration-150 class used for leaving. With a shorter time, the toolbar would be
 * removed in the middle of its fade.
 */
const TOOLBAR_LEAVE_MS = 150;

/** The toolbar for the assets that are selected with 管理. It floats at the bottom of the page. */
export function BatchToolbar() {
  const work = useAssetWork();
  const count = useAssetSelection(work.selection, ({ selected }) => selected.size);
  // Both conditions count: leaving manage mode hides the toolbar even if ids are still selected,
  // and so does clearing the selection.
  const isWanted = useAssetSelection(
    work.selection,
    ({ manageMode, selected }) => manageMode && selected.size > 0,
  );
  // Stays true for the leave time after isWanted turns false. With reduced motion there is no fade
  // to wait for.
  const isDrawn = usePresence(isWanted, prefersReducedMotion() ? 0 : TOOLBAR_LEAVE_MS);
  const [shownCount, setShownCount] = useState(count);
  const nextCount = shownSelectionCount(shownCount, count);
  // Setting state during the render makes React repeat it at once, before the children are drawn
  // with the old count. The comparison ends the repetition, so shownSelectionCount must settle on
  // one value for the same count.
  if (nextCount !== shownCount) setShownCount(nextCount);

  // This return has to stay below the hooks, which must run in the same order at each render.
  if (!isDrawn) return null;
  // The portal takes the toolbar out of the tab's own layout. It is inert while it fades, so a
  // late click cannot start an action on a selection that is already gone.
  return createPortal(
    <div
      role="toolbar"
      aria-label={selectedCountLabel(shownCount)}
      inert={!isWanted}
      className={cn(
        FOOTER_ANCHOR_CLASS,
        'fixed inset-x-4 bottom-6 z-30 mx-auto w-fit rounded-xl border border-line bg-surface-2 p-3 shadow-lg transition-[opacity,translate] duration-180 ease-out starting:translate-y-2 starting:opacity-0',
        !isWanted && 'translate-y-2 opacity-0 duration-150',
      )}
    >
      <ToolbarBody work={work} shownCount={shownCount} />
    </div>,
    document.body,
  );
}

/**
 * Mounted only while the toolbar is drawn, so an open delete question is forgotten once the
 * toolbar is gone.
 */
function ToolbarBody({ work, shownCount }: { work: AssetWork; shownCount: number }) {
  const [isAsked, setIsAsked] = useState(false);
  // The actions are read without a subscription. The select-all button reads the rows when it is
  // pressed, so it covers the assets loaded by then and not those still to be read.
  const { clear, selectAll } = work.selection.getState();
  const picked = useAssetSelection(work.selection, ({ selected }) => selected);
  const listed = useAssetList(work.assets, ({ assets }) => assets);
  // Counts selected assets without a row in the list. With 5 selected and 3 of them listed, the
  // result is 2, which is shown as a hint and passed to the delete question.
  const notListed = picked.size - listed.filter(({ id }) => picked.has(id)).length;

  return (
    <div className="flex flex-wrap items-center justify-center gap-x-4 gap-y-2">
      <span className="font-semibold">{selectedCountLabel(shownCount)}</span>
      {notListed > 0 && <span className="text-xs text-muted">{notListedLabel(notListed)}</span>}
      <Button variant="link" onClick={() => selectAll(work.assets.getState().assets.map(({ id }) => id))}>
        {SELECT_ALL_LABEL}
      </Button>
      <Button variant="muted-link" onClick={() => clear()}>
        {CLEAR_SELECTION_LABEL}
      </Button>
      <div className="flex items-center gap-2">
        <FavoriteMenu work={work} />
        <BatchDownload work={work} />
        {isAsked ? (
          <InlineConfirm
            question={batchDeleteQuestion(notListed)}
            confirmLabel={BATCH_DELETE_CONFIRM}
            cancelLabel={BATCH_DELETE_CANCEL}
            onCancel={() => setIsAsked(false)}
            onConfirm={() => {
              // The question closes before the deletion starts, so it does not stay open for a
              // second confirmation while the request runs.
              setIsAsked(false);
              void batchDelete(work);
            }}
          />
        ) : (
          <Button variant="danger-outline" onClick={() => setIsAsked(true)}>
            <Icon name="trash" />
            {BATCH_DELETE_LABEL}
          </Button>
        )}
      </div>
    </div>
  );
}

/**
 * Builds the menu from the favourites read. Headings get keys that start with 'place', which keeps
 * them apart from the option keys in the same list. While the read is not loaded, unreadMenuRows
 * supplies the rows instead.
 */
function FavoriteMenu({ work }: { work: AssetWork }) {
  const [isOpen, setIsOpen] = useState(false);
  const read = useFavoritesRead();
  return (
    <ActionMenu
      open={isOpen}
      onOpenChange={setIsOpen}
      triggerLabel={BATCH_CATEGORY_LABEL}
      labelShown
      triggerClassName={buttonClass('outline')}
      trigger={
        <>
          <Icon name="bookmark" />
          {BATCH_CATEGORY_LABEL}
          <Icon name="chevronDown" className={cn('transition-transform', isOpen && 'rotate-180')} />
        </>
      }
      // Without the favourites, the menu would only offer to take the assets out of theirs.
      rows={
        read.state === 'loaded'
          ? sectionsOf(favoritePickOptions(read.value)).flatMap(({ group, key, options }) => [
              ...(group ? [{ key: `place ${key}`, label: group, heading: true }] : []),
              ...options.map(({ value, label }) => ({
                key: String(value),
                label,
                // The option value is made a string first, because favoriteOfPick turns a pick
                // back into the favourite to assign.
                run: () => void batchAssignToFavorite(work, favoriteOfPick(String(value))),
              })),
            ])
          : unreadMenuRows(read)
      }
    />
  );
}

/**
 * The dialog stays mounted and is opened by a flag, so its props are also computed while it is
 * closed.
 */
function BatchDownload({ work }: { work: AssetWork }) {
  const [isOpen, setIsOpen] = useState(false);
  const selected = useAssetSelection(work.selection, (state) => state.selected);
  const rows = useAssetList(work.assets, ({ assets }) => assets);
  // The rows are searched only while the dialog is open. With 5 selected and 3 listed, an open
  // dialog gets 3 assets and a notListed of 2. While it is closed, picked is empty and notListed
  // is 5.
  const picked = useMemo(
    () => (isOpen ? rows.filter(({ id }) => selected.has(id)) : []),
    [isOpen, rows, selected],
  );
  return (
    <>
      <Button variant="outline" onClick={() => setIsOpen(true)}>
        <Icon name="download" />
        {BATCH_DOWNLOAD_LABEL}
      </Button>
      <BatchDownloadDialog
        open={isOpen}
        assets={picked}
        notListed={selected.size - picked.length}
        onClose={() => setIsOpen(false)}
        onDownloaded={(outcome) => endBatchDownload(work, outcome)}
      />
    </>
  );
}
