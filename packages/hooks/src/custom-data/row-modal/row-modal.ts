import { rowLabel } from '@velmora/core/custom-data/row/row-label';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { bodyIsRequired } from '@velmora/core/custom-data/row/reader-row';
import { convertRow } from '@velmora/core/custom-data/row/convert-row';
import { createRowMaker } from '@velmora/core/custom-data/row/create-row';
import { readRow, updateRow } from '@velmora/core/custom-data/row/row-requests';
import {
  lostEditsLine,
  refusedEditLine,
  unsentEditsLine,
} from '@velmora/core/custom-data/row/row-save-warnings';
import { isSameValue } from '@velmora/core/custom-table/field/same-value';
import { typedWordsOf } from '@velmora/core/custom-table/field-input/typed-values';
import {
  fieldIdOf,
  fieldTokenOf,
  type FieldLayoutToken,
} from '@velmora/core/custom-table/field-layout/field-layout';
import { layoutShowsBody } from '@velmora/core/custom-table/field-layout/row-layout';
import { isRetryable } from '@velmora/core/http/is-retryable';
import type { RowBodyPort } from '../row-body/row-body-port';
import { createRowModalBody } from '../row-body/row-modal-body';
import { createRowConvertStore, type RowConvertStore } from '../row-dialogs/row-convert-store';
import { createRowHistoryStore, type RowHistoryStore } from '../row-dialogs/row-history-store';
import { createRowShareBoxStore, type RowShareBoxStore } from '../row-dialogs/row-share-box-store';
import { createRowCreation, type RowCreation } from './row-creation';
import { createRowFieldValues, type RowFieldValues } from './row-field-values';
import { createRowSaveHint, type RowSaveHint } from './row-save-hint';
import { createRowSaves, type RowSaves } from './row-saves';
import { createRowSender, type RowSender } from './row-sender';
import { createRowTableChange, type RowTableChange } from './row-table-change';
import { createDraftSeed } from './draft-seed';
import { createRequiredHold, type RequiredHold } from './required-hold';
import { createRowModalClose, type RowModalClose } from './row-modal-close';
import type { RowModalParts } from './row-modal-parts';
import { createShownRow } from './shown-row';

/** The state of a dialog with an existing or new row. */
export interface RowModal {
  close: RowModalClose;
  creation: RowCreation;
  hint: RowSaveHint;
  gone: RowSender['gone'];
  saves: RowSaves;
  fields: RowFieldValues;
  tableChange: RowTableChange;
  convert: RowConvertStore;
  history: RowHistoryStore;
  shareBox: RowShareBoxStore;
  hold: RequiredHold;
  body: RowBodyPort;
  /** Fills a new row with the Default Values. Called when the dialog is on the screen. */
  open(): void;
  /** Called when 內容 is shown or hidden. */
  bodyDrawn(drawn: boolean): void;
  /** Called when the page shows another row, view or table. */
  followPage(): void;
  /**
   * Sends the remaining changes before an action after which the site accepts none, such as 丟到垃圾桶. If something could
   * not be sent, tells the person and resolves to false. Then the action must not be done.
   */
  sendEditsBefore(step: string): Promise<boolean>;
  /** Whether typed text may be lost if the page is closed now. */
  leaveMayLose(cannotSend: boolean): boolean;
  /** Whether there is unsaved text that cannot be saved because a required card is empty. */
  holdsWordsBack(): boolean;
  /** Called when the dialog is removed. Sends the remaining changes, and tells the person what could not be saved. */
  sendLastChanges(): Promise<void>;
}

/**
 * The order of the parts matters. While a part is created, it can only use those above it. Those below are used later,
 * in functions. When a new row was created, the parts are told in this order too.
 */
export function createRowModal(parts: RowModalParts): RowModal {
  const { http, unsaved, row, table, socketId, warn, timers } = parts;
  const shown = createShownRow(parts);
  const { through, layout, editsCard } = shown;
  let isClosed = false;
  const onUpdated = (fresh: CustomDataRow) => {
    parts.onUpdated(fresh);
    // After the close, the person may be in another app.
    if (isClosed) unsaved.tellSaved(fresh);
  };
  const typed = unsaved.openDialog(row().id);
  const sender = createRowSender({ http, socketId, through, send: typed.send });
  const makeRow = createRowMaker(http);

  const isHeld = () => hold.store.getState().held;

  const nameOf = (token: FieldLayoutToken) =>
    shown.nameOf(token) || fields.editedField(fieldIdOf(token)!)?.name || '';

  const creation = createRowCreation({
    shownId: () => row().id,
    // Like the saves of a closed dialog, so that the row is not created later by its text alone, without its title.
    create: () => makeRow(row().custom_table_id, through(), { isPatient: isClosed }),
    onCreated: onUpdated,
    mayBeCreated: () => !isHeld(),
  });
  const hint = createRowSaveHint();

  const saves = createRowSaves({
    row,
    sender,
    creation,
    hint: hint.title,
    mayStart: () => !isHeld(),
    canEdit: () => editsCard('title'),
    flushFields: () => fields.flush(),
    flushBody: async () => body.savesNow()?.flush(),
    onUpdated,
    onTitleRefused: (reason) => warn(refusedEditLine(nameOf('title'), reason)),
    timers,
  });
  const fields = createRowFieldValues({
    fieldOf: (id) => table()?.fields.find((field) => field.id === id),
    storedValue: (id) => row().field_values[id],
    mayEdit: (id) => editsCard(fieldTokenOf(id)),
    sender,
    creation,
    hint: hint.fields,
    held: isHeld,
    onSaved: saves.showSavedRow,
    onRefused: (refused) =>
      refused.forEach(({ fieldId, reason, value }) => {
        const id = Number(fieldId);
        warn(refusedEditLine(nameOf(fieldTokenOf(id)), reason), typedWordsOf(fields.editedField(id), value));
      }),
    timers,
  });

  const tableChange = createRowTableChange({
    rowId: creation.rowId,
    currentTableId: () => row().custom_table_id,
    send: (id, tableId) => updateRow(http, id, { custom_table_id: tableId }, socketId()),
    flush: saves.flushEverything,
    dropUnsent() {
      tellLost(unsentFields());
      fields.forget();
    },
    showFreshRow: saves.showFreshRow,
    readAgain: saves.readAgain,
  });

  const body = createRowModalBody({
    http,
    socketId,
    through,
    canEdit: () => editsCard('content'),
    bodyRequired: () => bodyIsRequired(layout()),
    preventsCreation: () => creation.isDraft() && isHeld(),
    creation,
    hint: hint.body,
    showSavedRow: saves.showSavedRow,
    readAgain: saves.readAgain,
    recheckHold: () => hold.recheck(),
    revealHold: () => hold.reveal({ focus: false }),
  });

  const titleWords = () => saves.title.store.getState().draft;
  const hasRealEdit = () =>
    saves.title.store.getState().typed || fields.hasRealEdit() || body.savesNow()?.hasRealEdit() === true;

  const hold = createRequiredHold({
    layout,
    values: () => shown.values(fields.store.getState().pending),
    title: titleWords,
    bodyFilled: () => body.snapshot.getState().filled,
    bodyLoaded: () => creation.isDraft() || body.snapshot.getState().loaded,
    mayDiscard: () => creation.isDraft() && !creation.isBeingCreated(),
    hasRealEdit,
    mayEdit: shown.mayEdit,
    editsCard,
    editWaits: () =>
      (saves.title.store.getState().typed && titleWords() !== (row().title ?? '')) ||
      (fields.hasRealEdit() && fields.unsent().length > 0) ||
      body.savesNow()?.store.getState().heldWaits === true,
    onRelease() {
      body.savesNow()?.releaseHeld();
      void saves.flushEverything();
    },
    onChecked: body.afterCheck,
  });
  saves.title.store.subscribe(hold.recheck);
  fields.store.subscribe(hold.recheck);

  const showTyped = () => {
    const rowId = creation.rowId();
    if (rowId === null) return;
    const { queued } = saves.title.store.getState();
    const { pending } = fields.store.getState();
    const changed = Object.keys(pending);
    const stored = row().field_values;
    const patch = {
      ...(queued !== null && { title: queued }),
      ...(changed.length > 0 && {
        field_values: pending,
        former: Object.fromEntries(changed.map((id) => [id, stored[id]])),
      }),
    };
    // Nothing is saved while a required card is empty.
    typed.show(rowId, isHeld() ? {} : patch);
  };
  for (const store of [creation.store, saves.title.store, fields.store, hold.store])
    store.subscribe(showTyped);

  const unsentFields = () => fields.unsent().map((id) => fieldTokenOf(Number(id)));
  /** The cards with text that is not saved yet. */
  const unsentCards = (bodySaves = body.savesNow()): FieldLayoutToken[] => [
    ...(saves.title.isUnsent() ? (['title'] as const) : []),
    ...unsentFields(),
    ...(bodySaves?.waiting() ? (['content'] as const) : []),
  ];
  /** Returns the typed text of a card. The body is left out, because its own component offers the text for copying. */
  const typedIn = (token: FieldLayoutToken): string => {
    if (token === 'title') return titleWords();
    const fieldId = fieldIdOf(token);
    if (fieldId === null) return '';
    return typedWordsOf(fields.editedField(fieldId), fields.store.getState().pending[fieldId]);
  };
  const tellLost = (cards: readonly FieldLayoutToken[], isCertain = true) => {
    if (cards.length === 0) return;
    const label = rowLabel({ ...row(), title: titleWords() });
    warn(
      lostEditsLine(label, cards.map(nameOf), { isCertain }),
      cards.map(typedIn).filter(Boolean).join('\n'),
    );
  };
  /** Returns the row of the site, null if there is none for this person, and undefined if the site cannot tell. */
  const readStored = async (): Promise<CustomDataRow | null | undefined> => {
    const id = creation.rowId();
    if (id === null) return null;
    return readRow(http, id, through()).catch((error: unknown) => (isRetryable(error) ? undefined : null));
  };
  /** If only the response to a save was lost, the site has what was typed. */
  const holdsTyped = (stored: CustomDataRow, token: FieldLayoutToken): boolean => {
    if (token === 'title') return isSameValue(stored.title, titleWords());
    const id = fieldIdOf(token);
    if (id === null) return false;
    return isSameValue(stored.field_values[id], fields.store.getState().pending[id]);
  };
  const holdsWordsBack = () =>
    isHeld() &&
    !close.gaveUpEdits() &&
    !sender.gone.getState().isGone &&
    (creation.isDraft() ? hasRealEdit() : unsentCards().length > 0);
  const unsentLine = (step: string) => (unsentCards().length > 0 ? unsentEditsLine(step, isHeld()) : null);

  const close = createRowModalClose({
    hold,
    hint,
    flushEverything: saves.flushEverything,
    hasUnsent: () => unsentCards().length > 0,
    onClose: () => parts.onClose(),
    timers,
  });

  const convert = createRowConvertStore({
    flush: saves.flushEverything,
    unsentLine: () => unsentLine('轉換'),
    rowId: creation.rowId,
    convert: (id, pick) => convertRow(http, id, { ...pick, title: titleWords() }, through()),
    queueChildBlock: parts.queueChildBlock,
    openPage: parts.openPage,
  });
  const history = createRowHistoryStore({
    flushEverything: saves.flushEverything,
    bodyWaiting: () => body.savesNow()?.waiting() === true,
    unsentLine: () => unsentLine('還原'),
    showFreshRow: saves.showFreshRow,
    showRestoredBody: body.showRestoredBody,
  });
  const shareBox = createRowShareBoxStore({
    rowId: () => row().id,
    readRow: (id) => readRow(http, id, through()),
    showFreshRow: saves.showFreshRow,
  });

  const draftSeed = createDraftSeed({
    isDraft: creation.isDraft,
    table: parts.table,
    fieldLayout: () => parts.view()?.field_layout ?? null,
    editsCard,
    person: parts.person,
    now: parts.now,
    seedField: fields.seed,
    seedTitle: saves.title.seed,
    seedBody: parts.seedBody,
    drawsBody: () => layoutShowsBody(layout()),
    calendar: parts.calendar,
    overrides: parts.overrides,
  });

  return {
    close,
    creation,
    hint,
    gone: sender.gone,
    saves,
    fields,
    tableChange,
    convert,
    history,
    shareBox,
    hold,
    body: body.port,
    open: draftSeed.seed,
    bodyDrawn: draftSeed.bodyDrawn,
    followPage() {
      saves.followPageRow();
      hold.recheck();
    },
    async sendEditsBefore(step) {
      await saves.flushEverything();
      // Text that cannot be saved because a required card is empty does not prevent the action. The dialog names the
      // card when it closes.
      const line = isHeld() ? null : unsentLine(step);
      if (line) warn(line);
      return line === null;
    },
    leaveMayLose: (cannotSend) =>
      hint.store.getState().state === 'error' ||
      fields.isSaving() ||
      saves.isSavingTitle() ||
      holdsWordsBack() ||
      // A new row needs two requests, one to create it and one for its values. If the page is closed now, the second
      // would never be sent.
      ((cannotSend || creation.isDraft()) && unsentCards().length > 0),
    holdsWordsBack,
    sendLastChanges() {
      isClosed = true;
      const sent = sendLastChanges();
      typed.close(creation.rowId(), sent);
      // A new row may only now be created, and can then be opened again while these saves are still running.
      creation.store.subscribe(({ createdId }) => typed.close(createdId, sent));
      return sent;
    },
  };

  async function sendLastChanges(): Promise<void> {
    const bodySaves = body.savesNow();
    const valuesSent = fields.flush();
    await body.sendLastChanges();
    await saves.flushTitle();
    await valuesSent;
    const isDiscarded = () => creation.isDraft() && close.gaveUpEdits();
    const unsentNow = () => (isDiscarded() ? [] : unsentCards(bodySaves));
    // A request that began before the dialog closed does not wait for the connection. If it created a new row, all
    // saves have failed with it.
    if (unsentNow().length > 0) await saves.flushEverything();
    const unsent = unsentNow();
    if (unsent.length === 0) return;
    const stored = await readStored();
    const lost = unsent.filter((token) => !(stored && holdsTyped(stored, token)));
    tellLost(lost, stored !== undefined);
  }
}
