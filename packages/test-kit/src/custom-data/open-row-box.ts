import type { BoxRow, CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { makeDraftRow } from '@velmora/core/custom-data/row/draft-row';
import { readRow } from '@velmora/core/custom-data/row/row-requests';
import { readTable } from '@velmora/core/custom-table/table/table-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import { readViews } from '@velmora/core/table-view/view-requests';
import { createRowModal } from '@velmora/hooks/custom-data/row-modal/row-modal';
import type { RowModalParts } from '@velmora/hooks/custom-data/row-modal/row-modal-parts';
import { createUnsavedRows } from '@velmora/hooks/custom-data/unsaved-rows/unsaved-rows';
import { createHandTimers, type HandTimers } from '../hand-timers';

export interface MadeRowBoxOptions extends Partial<RowModalParts> {
  http: HttpClient;
  tableId: string;
  /** Without it, the dialog is for a new row. */
  rowId?: string;
  /** The view from which the row is opened. */
  viewId?: string;
}

export interface RowBoxOptions extends MadeRowBoxOptions {
  timers?: HandTimers;
}

export type RowBox = Awaited<ReturnType<typeof openRowBox>>;

/** The store of one row's dialog, without its screen. The test controls its clock. */
export async function openRowBox({ timers = createHandTimers(), ...options }: RowBoxOptions) {
  const box = await makeRowBox({ now: () => new Date(timers.now()), ...options, timers });
  box.modal.open();
  return { ...box, timers };
}

/**
 * The store of one row's dialog, which is not opened yet. `page` records what the dialog reports to the page behind it,
 * such as the saved row and the warnings.
 */
export async function makeRowBox(options: MadeRowBoxOptions) {
  const { http, tableId, rowId, viewId, ...parts } = options;
  const table = await readTable(http, tableId);
  const view = (await readViews(http, 'board')).data.find(({ id }) => id === viewId) ?? null;

  const page = {
    row: (rowId ? await readRow(http, rowId, view) : makeDraftRow(tableId, LIN)) as BoxRow,
    warnings: [] as string[],
    closes: 0,
    openedPages: [] as string[],
    lostWords: [] as string[],
  };
  const modal = createRowModal({
    http,
    unsaved: createUnsavedRows(),
    person: LIN,
    row: () => page.row,
    view: () => view,
    table: () => table,
    socketId: () => null,
    now: () => new Date(),
    seedBody() {},
    queueChildBlock() {},
    openPage: (link) => page.openedPages.push(link),
    onUpdated: (row: CustomDataRow) => void (page.row = row),
    onClose: () => page.closes++,
    warn(words: string, typed?: string) {
      page.warnings.push(words);
      if (typed) page.lostWords.push(typed);
    },
    ...parts,
  });
  return { page, modal, hint: () => modal.hint.store.getState().state };
}

const LIN = { id: 'lin', name: '林怡君', avatarUrl: null };
