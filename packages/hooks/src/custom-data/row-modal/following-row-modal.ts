import type { DraftCalendarSeed, DraftOverride } from '@velmora/core/custom-data/draft/draft-seeds';
import type { BoxRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { TableView } from '@velmora/core/table-view/table-view';
import { createRowModal, type RowModal } from './row-modal';
import type { RowModalEnvironment } from './row-modal-environment';

/** The box's environment as a screen has it at one draw. */
export interface RowModalInput extends Pick<
  RowModalEnvironment,
  | 'person'
  | 'table'
  | 'socketId'
  | 'now'
  | 'seedBody'
  | 'queueChildBlock'
  | 'openPage'
  | 'onUpdated'
  | 'onClose'
  | 'warn'
  | 'onOvertaken'
> {
  row: BoxRow;
  view: TableView | null;
  calendar?: DraftCalendarSeed | null;
  overrides?: readonly DraftOverride[];
}

type PageParts = Pick<RowModalEnvironment, 'http' | 'timers'>;

/** One box that reads what was last handed to `follow`. The person is that of the first draw. */
export function followingRowModal(
  first: RowModalInput,
  page: PageParts,
): { modal: RowModal; follow(next: RowModalInput): void } {
  let latest = first;
  let hadTable = first.table() !== null;
  const modal = createRowModal({
    ...page,
    person: first.person,
    row: () => latest.row,
    view: () => latest.view,
    table: () => latest.table(),
    socketId: () => latest.socketId(),
    now: () => latest.now(),
    seedBody: (text) => latest.seedBody(text),
    queueChildBlock: (parentId, childId) => latest.queueChildBlock(parentId, childId),
    openPage: (link) => latest.openPage(link),
    onUpdated: (row) => latest.onUpdated(row),
    onClose: (info) => latest.onClose(info),
    warn: (words, typed) => latest.warn(words, typed),
    onOvertaken: (...texts) => latest.onOvertaken(...texts),
    calendar: () => latest.calendar ?? null,
    overrides: () => latest.overrides ?? [],
  });

  return {
    modal,
    follow(next) {
      const { row, view } = latest;
      latest = next;
      if (next.row !== row || next.view !== view) modal.followPage();
      // Another view may show the reader other cards of the same row. With its table, the row may be gone as well.
      const hasTable = next.table() !== null;
      if (next.view?.id !== view?.id || (hadTable && !hasTable)) void modal.saves.readAgain();
      hadTable = hasTable;
    },
  };
}
