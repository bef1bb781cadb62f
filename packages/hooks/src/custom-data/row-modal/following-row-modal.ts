import type { DraftCalendarSeed, DraftOverride } from '@velmora/core/custom-data/draft/draft-seeds';
import type { BoxRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { TableView } from '@velmora/core/table-view/table-view';
import { createRowModal, type RowModal } from './row-modal';
import type { RowModalParts } from './row-modal-parts';

/** The values for the dialog of a row, as a component has them at one render. */
export interface RowModalInput extends Pick<
  RowModalParts,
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
> {
  row: BoxRow;
  view: TableView | null;
  calendar?: DraftCalendarSeed | null;
  overrides?: readonly DraftOverride[];
}

type PageParts = Pick<RowModalParts, 'http' | 'unsaved' | 'timers'>;

/**
 * Creates the state of the dialog. It uses the values that were last passed to `follow`. Only `person` is read once.
 */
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
    onClose: () => latest.onClose(),
    warn: (words, typed) => latest.warn(words, typed),
    calendar: () => latest.calendar ?? null,
    overrides: () => latest.overrides ?? [],
  });

  return {
    modal,
    follow(next) {
      const { row, view } = latest;
      latest = next;
      if (next.row !== row || next.view !== view) modal.followPage();
      // If the view has changed, the row is read again, because another view may show other cards. If the table has
      // disappeared from the page, the row may have been deleted too.
      const hasTable = next.table() !== null;
      if (next.view?.id !== view?.id || (hadTable && !hasTable)) void modal.saves.readAgain();
      hadTable = hasTable;
    },
  };
}
