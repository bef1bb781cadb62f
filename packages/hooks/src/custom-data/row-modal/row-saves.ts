import type { BoxRow, CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { editTimeOf } from '@velmora/core/custom-data/row/row-age';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { errorMessage } from '@velmora/core/http/failure-lines';
import { failureOf } from '@velmora/core/http/request-failures';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { createDebouncedSave } from '@velmora/core/save/debounced-save';
import type { Timers } from '@velmora/core/time/timers';
import type { RowCreation } from './row-creation';
import type { SaveHintLine } from './row-save-hint';
import type { RowSender } from './row-sender';
import { createRowTitle, type RowTitle } from './row-title';

const TITLE_PAUSE_MS = 600;

export interface RowSavesOptions {
  /** The row as the page shows it. */
  row(): BoxRow;
  sender: Pick<RowSender, 'saveTitle' | 'readRow'>;
  creation: RowCreation;
  /** Gets the save state of the title. */
  hint: SaveHintLine;
  /** False if the title cannot be saved because a required card is empty. */
  mayStart(): boolean;
  canEdit(): boolean;
  flushFields(): Promise<void>;
  flushBody(): Promise<void>;
  onUpdated(row: CustomDataRow): void;
  /** Called if the site does not accept the title. The text stays in the input. */
  onTitleRefused(reason: string | null): void;
  timers?: Timers;
}

/** Saves the changes of an open row. */
export interface RowSaves {
  title: RowTitle;
  /** Shows a newer version of the row, but keeps what the person has typed meanwhile. */
  showFreshRow(incoming: CustomDataRow): void;
  /** Shows the row from the response to a save. `written` contains the values that were saved. */
  showSavedRow(answered: CustomDataRow, written: Partial<CustomDataRow>): void;
  /** Must be called when the page may have read the row again. */
  followPageRow(): void;
  /** Reads the row again, because it may have changed on the site. */
  readAgain(): Promise<void>;
  /** Sends all unsent changes. Resolves when they were sent or have failed. */
  flushEverything(): Promise<void>;
  /** Starts all saves at once, because the page is being closed. */
  startEverything(): void;
  flushTitle(): Promise<void>;
  isSavingTitle(): boolean;
}

export function createRowSaves(options: RowSavesOptions): RowSaves {
  const { row, sender, creation, hint, flushFields, flushBody, onUpdated, onTitleRefused } = options;
  const newestRead = createLatestGate();
  let newestEdit = editTimeOf(row());
  let shownRows = 0;
  let lastRefused: string | null = null;

  const save = createDebouncedSave<{ title: string }>({
    send: ({ title: words = '' }) => creation.withRow((id) => sendTitle(id, words)),
    mayStart: options.mayStart,
    timers: options.timers,
    unsavedWork: null,
  });
  const title = createRowTitle({
    stored: row().title ?? '',
    canEdit: options.canEdit,
    creation,
    queue(words) {
      if (save.store.getState().state !== 'error') hint.set('saving');
      save.queue({ title: words }, TITLE_PAUSE_MS);
    },
  });
  save.store.subscribe(({ state }) => hint.set(state === 'saved' && title.isUnsent() ? 'saving' : state));

  async function sendTitle(id: string, words: string): Promise<void> {
    try {
      const fresh = await sender.saveTitle(id, words);
      title.saved(words, fresh.title ?? '', save.isOutdated());
      showSavedRow(fresh, { title: fresh.title });
    } catch (error) {
      if (failureOf(error)?.status === 422 && lastRefused !== words) {
        lastRefused = words;
        onTitleRefused(errorMessage(error, '') || null);
      }
      throw error;
    }
  }

  function showFreshRow(incoming: CustomDataRow): void {
    if (incoming.id !== creation.rowId()) return;
    // Responses may arrive in the wrong order. If this one is older, the shown row already contains it.
    const editTime = editTimeOf(incoming);
    if (editTime < newestEdit) return;
    newestEdit = editTime;
    shownRows++;
    title.takeFromRow(incoming.title ?? '');
    onUpdated(incoming);
  }

  /**
   * If the site sends times in whole seconds, two different versions may have the same time. Then it is unknown which
   * is older.
   */
  const isInDoubt = (incoming: CustomDataRow) =>
    editTimeOf(incoming) === newestEdit && !holdsSameData(incoming, row());

  function showSavedRow(answered: CustomDataRow, written: Partial<CustomDataRow>): void {
    const held = row();
    if (held.id === null || !isInDoubt(answered)) return showFreshRow(answered);
    showFreshRow({ ...held, ...written, field_values: { ...held.field_values, ...written.field_values } });
    void readAgain();
  }

  async function readAgain(): Promise<void> {
    const id = creation.rowId();
    if (id === null) return;
    const isNewest = newestRead.begin();
    const shownBefore = shownRows;
    const fresh = await sender.readRow(id).catch(() => null);
    if (!fresh || !isNewest()) return;
    if (shownRows !== shownBefore && isInDoubt(fresh)) return readAgain();
    showFreshRow(fresh);
  }

  async function flushEverything(): Promise<void> {
    // A new row is created with its title or body, and its values are saved after that. For an existing row, the saves
    // need not wait for each other.
    const isNew = creation.isDraft();
    const early = isNew ? null : flushFields();
    await flushBody();
    await save.flush();
    await (early ?? flushFields());
    if (!isNew || creation.isDraft()) return;
    // The Default Values of 標題 and 內容 are only saved when the row exists.
    await save.flush();
    await flushBody();
  }

  return {
    title,
    showFreshRow,
    showSavedRow,
    followPageRow() {
      const shown = row();
      if (editTimeOf(shown) < newestEdit) return;
      newestEdit = editTimeOf(shown);
      title.takeFromRow(shown.title ?? '');
    },
    readAgain,
    flushEverything,
    startEverything() {
      if (creation.isDraft()) return void flushEverything();
      void flushBody();
      void save.flush();
      void flushFields();
    },
    flushTitle: save.flush,
    isSavingTitle: () => save.store.getState().state === 'saving',
  };
}
