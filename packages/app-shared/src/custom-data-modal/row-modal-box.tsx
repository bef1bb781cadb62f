/*
 * Assembles the dialog of one row from its parts: the modal with its stores, the live body, the
 * layout, the keys, the ways to close and the side dialogs. The row from the page passes through
 * several hooks first, and what the view and permissions allow is worked out from the result. The
 * modal is created before the hooks that use it, and the body comes after the layout, which
 * decides whether it is shown. The screen, the footer and `RowModalBoxes` then share the same
 * modal and reader's row.
 */
import { tableOfRow } from '@velmora/core/custom-data/row/box-row';
import { readerRowOf, rowModalLayout, visibleFieldsOf } from '@velmora/core/custom-data/row/reader-row';
import { TITLE_AND_BODY } from '@velmora/core/custom-data/row/row-view-defaults';
import { ROW_TOOL_BAR_WORDS, type RowToolBarStep } from '@velmora/core/custom-data/row/row-steps';
import { rowHistoryCells } from '@velmora/core/custom-data/row-modal/row-history';
import { layoutShowsBody } from '@velmora/core/custom-table/field-layout/row-layout';
import { loadedRead } from '@velmora/core/async/read';
import { firstBoxIn, writeIn } from '@velmora/core/web/first-box';
import { useRowBodySeed } from '@velmora/hooks/custom-data/row-body/use-row-body-seed';
import { useRowOfDialog } from '@velmora/hooks/custom-data/unsaved-rows/use-shown-rows';
import { useCloseWithPage } from '@velmora/hooks/shared/use-close-with-page';
import { useSameParts } from '@velmora/hooks/shared/use-same-parts';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { FieldRowIdContext } from '../custom-table/field-input/row-contexts';
import { useTitleEditorKeys } from '../editor/use-title-editor-keys';
import { useAssetPickBox } from '../editor/uploads/use-asset-pick-box';
import { RowModalBoxes } from './dialogs/row-modal-boxes';
import type { RowOfflinePart } from './dialogs/row-needs-connection-dialog';
import { RowBody } from './row-body/row-body';
import { useRowModalBody } from './row-body/use-row-modal-body';
import type { LeavingStep, RowModalProps } from './row-modal';
import { RowModalFooter } from './row-modal-footer';
import { useRowModalLayer } from './row-modal-layer';
import { RowModalScreen } from './row-modal-screen';
import { useCloseWithLateBlocks } from './use-close-with-late-blocks';
import { useOpenRow } from './use-open-row';
import { usePageRowModal } from './use-page-row-modal';
import { useRowModalEscape } from './use-row-modal-escape';
import { useRowModalHold } from './use-row-modal-hold';

/**
 * Stands in when the page offers no tables. It counts as loaded and empty, so the picker shows its
 * empty line and not a wait that would never end.
 */
const NO_TABLES: NonNullable<RowModalProps['offered']> = loadedRead([]);

export function RowModalBox({ row: pageRow, view, tables, layer, ...page }: RowModalProps) {
  const row = useSameParts(useOpenRow(useRowOfDialog(pageRow)));
  const table = tableOfRow(tables, row);
  const card = useRef<HTMLDivElement>(null);
  const titleInput = useRef<HTMLInputElement>(null);
  // Fixed at the first render. A new row can get an id while the dialog is open, and without this
  // the footer's `fadesIn` and the effect below would change in the middle of the person's work.
  const [wasNewRow] = useState(row.id === null);
  // Runs once the card is in the document and before the browser paints, so a new row opens with
  // the cursor already in its first box. For a saved row the focus is left alone.
  useLayoutEffect(() => {
    const box = wasNewRow ? firstBoxIn(card.current) : null;
    if (box) writeIn(box);
  }, [wasNewRow]);
  const [offlinePart, setOfflinePart] = useState<RowOfflinePart | null>(null);
  const connectivity = useWorkspaceServices()?.connectivity;

  // Two ends of one link: the modal gets `seedBody` now, and the body's hook gets `editorReady`
  // below, because the editor appears only after the modal exists.
  const { seedBody, editorReady } = useRowBodySeed();
  const modal = usePageRowModal({
    row,
    view,
    table: () => table,
    seedBody,
    onUpdated: page.onUpdated,
    onClose: page.onClose,
    calendar: page.calendar,
    overrides: page.overrides,
  });
  const createdId = useStore(modal.creation.store, (state) => state.createdId);
  // After a new row is saved, `row` may still have a null id while the store knows the new one.
  // With `row.id` null and `createdId` `'r7'` this gives `'r7'`, so the fields and the history
  // dialog can use the id at once.
  const rowId = row.id ?? createdId;

  const readerRow = useMemo(() => readerRowOf(row, view), [row, view]);
  // Taken out so that the layout below depends on this part alone. A change elsewhere in the row
  // does not compute the layout again.
  const fieldAccess = readerRow.field_access;
  const drawn = useMemo(() => {
    // Without the row's table its fields are unknown, so only the title and the body are drawn.
    if (!table) return { layout: TITLE_AND_BODY, historyCells: [], fields: [] };
    const laidOut = rowModalLayout({
      table,
      fieldLayout: view?.field_layout ?? null,
      row: { field_access: fieldAccess },
    });
    // The history cells are built from these same visible fields, so an old version shows no field
    // that is hidden from the person now. Widths and affixes come from the layout.
    const fields = visibleFieldsOf(table, { field_access: fieldAccess });
    return {
      layout: laidOut.layout,
      fields,
      historyCells: rowHistoryCells(fields, laidOut.fieldWidths, laidOut.fieldAffixes),
    };
  }, [table, view?.field_layout, fieldAccess]);

  // Its two results go to different places: `flagged` to the screen and `holdHint` to the footer.
  const hold = useRowModalHold(modal.hold, card);
  const body = useRowModalBody(modal, readerRow, layoutShowsBody(drawn.layout), editorReady);
  // Assets need a row to belong to, so `requireRow` comes first. Its rejection is turned into
  // false, which gives the picker a plain answer instead of a failed promise.
  const picker = useAssetPickBox({
    beforeAssets: () =>
      modal.body.requireRow().then(
        () => true,
        () => false,
      ),
  });
  const { title } = modal.saves;
  // Joins the title input and the body's editor for the keyboard: the title's Enter and arrow keys
  // go to the screen, the editor's key hook to `RowBody`.
  const titleKeys = useTitleEditorKeys({
    titleInput,
    editor: body.editor,
    hasBody: layoutShowsBody(drawn.layout),
    // A function, so that a key press reads the draft as it is then and not as it was at the last
    // render.
    draft: () => title.store.getState().draft,
    setDraft: title.type,
  });

  // `requestClose` is the common way out for the layer, Escape, the close button and a change of
  // page. `mayStopBlocks` is used separately by the steps that leave the row.
  const { mayStopBlocks, requestClose } = useCloseWithLateBlocks(card, modal);
  useRowModalLayer(layer ?? null, { requestClose, readAgain: modal.saves.readAgain }, card);
  useRowModalEscape(card, requestClose);
  // This is only for a new row. The page's address names a saved row, so its dialog closes with the change of the
  // address.
  useCloseWithPage(() => {
    // The page is already changing, so a held-back draft is discarded without the question.
    // Otherwise the usual close runs.
    if (modal.holdsWordsBack()) modal.close.discard();
    else void requestClose();
  }, row.id === null);

  /** 版本紀錄 and 分享與權限 need the site, so offline a message is shown instead. */
  const openOnline = (part: RowOfflinePart, open: () => unknown) => () => {
    // Read at the press, not at the render. Compared with false on purpose: without a connectivity
    // service the value is undefined, and the dialog opens as if online.
    if (connectivity?.isOnline() === false) setOfflinePart(part);
    else open();
  };
  // Wraps a step of the page, or gives undefined if the page has none. The step receives a check
  // to await: first `mayStopBlocks`, then the sending of open edits. If the first answers false,
  // the second is not called and no edits are sent. The word only names the step for
  // `sendEditsBefore`.
  const leaving = (word: RowToolBarStep, step: LeavingStep | undefined) =>
    step &&
    (() => void step(async () => (await mayStopBlocks()) && modal.sendEditsBefore(ROW_TOOL_BAR_WORDS[word])));

  // The context surrounds the screen, the dialogs and the asset picker, so all three see the same
  // row id. The screen calls `renderBody` with what it knows of the layout: with fields below,
  // `fillHeight` is false and the body leaves them room.
  return (
    <FieldRowIdContext value={rowId}>
      <RowModalScreen
        modal={modal}
        row={readerRow}
        layout={drawn.layout}
        fields={drawn.fields}
        flagged={hold.flagged}
        others={body.others}
        cardRef={card}
        titleInputRef={titleInput}
        onTitleEnter={titleKeys.onTitleEnter}
        onTitleArrowDown={titleKeys.onTitleArrowDown}
        onClose={() => void requestClose()}
        renderBody={(hasFieldsBelow) => (
          <RowBody
            body={body}
            fillHeight={!hasFieldsBelow}
            keydownHook={titleKeys.onHostKeydown}
            askPicker={picker.askPicker}
          />
        )}
        footer={
          <RowModalFooter
            onTogglePin={page.onTogglePin}
            onArchive={leaving('archive', page.onArchive)}
            onUnarchive={leaving('unarchive', page.onUnarchive)}
            onTrash={leaving('trash', page.onTrash)}
            modal={modal}
            row={readerRow}
            table={table}
            fadesIn={wasNewRow}
            only={layer?.steps ?? null}
            holdHint={hold.holdHint}
            bodyReadFailed={body.bodyReadFailed}
            bodySaveFailed={body.bodySaveFailed}
            onHistory={openOnline('history', modal.history.getState().open)}
            onShare={openOnline('share', modal.shareBox.getState().open)}
          />
        }
      />
      <RowModalBoxes
        modal={modal}
        row={readerRow}
        view={view}
        table={table}
        offered={page.offered ?? NO_TABLES}
        rowId={rowId}
        historyCells={drawn.historyCells}
        showsBody={layoutShowsBody(drawn.layout)}
        bodyLoaded={body.bodyLoaded}
        offlinePart={offlinePart}
        onOfflinePartClose={() => setOfflinePart(null)}
      />
      {picker.box}
    </FieldRowIdContext>
  );
}
