import type { DraftOverride } from '@velmora/core/custom-data/draft/draft-seeds';
import { pickedNewRowView } from '@velmora/core/table-view/new-row-views';
import type { BoardView } from '@velmora/core/table-view/table-view';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface BoardNewRowState {
  /** Whether the dialog 「選擇看板」 is open. */
  asking: boolean;
  /** 新增資料. If a view is given, as by the button of a column, the person is not asked. */
  start(into?: { viewId: string; overrides?: readonly DraftOverride[] }): void;
  choose(viewId: string): void;
  dismiss(): void;
}

export type BoardNewRow = StoreApi<BoardNewRowState>;

export interface BoardNewRowParts {
  /** The views in which a new row can be created now. */
  viewsForNewRows(): readonly BoardView[];
  pickedIds(): readonly string[];
  open(view: BoardView, overrides: readonly DraftOverride[]): void;
}

/** Decides in which view a new row is created, and opens its dialog. */
export const createBoardNewRow = ({ viewsForNewRows, pickedIds, open }: BoardNewRowParts): BoardNewRow =>
  createStore<BoardNewRowState>((set) => {
    const openIn = (viewId: string, overrides: readonly DraftOverride[] = []) => {
      const view = viewsForNewRows().find(({ id }) => id === viewId);
      if (view) open(view, overrides);
    };
    return {
      asking: false,
      start(into) {
        if (into) return openIn(into.viewId, into.overrides);
        const views = viewsForNewRows();
        const picked = pickedNewRowView(views, pickedIds());
        if (picked) open(picked, []);
        else if (views.length > 0) set({ asking: true });
      },
      choose(viewId) {
        set({ asking: false });
        openIn(viewId);
      },
      dismiss: () => set({ asking: false }),
    };
  });

export const useBoardNewRowAsking = (newRow: BoardNewRow): boolean =>
  useStore(newRow, ({ asking }) => asking);
