import {
  idsStillListed,
  pickedViewsOf,
  shownViewsOf,
  toggleTableId,
} from '@velmora/core/table-view/picked-views';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface ViewPickState<View, Scope> {
  /** In the order in which they were picked. Empty for every view. */
  activeViewIds: readonly string[];
  /** Picks this view alone; null picks none. */
  setViewFilter(viewId: string | null): void;
  toggleViewFilter(viewId: string): void;
  tickViews(viewIds: readonly string[]): void;
  /** Returns whether it dropped any. */
  dropViewsNoLongerListed(): boolean;
  /** The views whose rows the page draws. */
  shownViews(): readonly View[];
  readScope(): Scope;
}
export type ViewPickStore<View, Scope> = StoreApi<ViewPickState<View, Scope>>;

export interface ViewPickParts<View, Scope> {
  /** The page's list of views as it is now. */
  views(): readonly View[];
  /** Hears of each change of the pick. */
  changed(): void;
  /** What a read of the rows names for the picked views. */
  scopeOf(picked: readonly View[]): Scope;
}

/** The views that are picked in the sidebar of the 看板 or the 行事曆, for one visit. */
export function createViewPickStore<View extends { id: string }, Scope>({
  views,
  changed,
  scopeOf,
}: ViewPickParts<View, Scope>): ViewPickStore<View, Scope> {
  return createStore<ViewPickState<View, Scope>>((set, get) => {
    const pick = (activeViewIds: readonly string[]) => {
      set({ activeViewIds });
      changed();
    };
    const pickedViews = () => pickedViewsOf(get().activeViewIds, views());

    return {
      activeViewIds: [],
      setViewFilter: (viewId) => pick(viewId === null ? [] : [viewId]),
      toggleViewFilter: (viewId) => pick(toggleTableId(get().activeViewIds, viewId)),
      tickViews: (viewIds) => pick([...viewIds]),
      dropViewsNoLongerListed() {
        const { activeViewIds } = get();
        const listed = idsStillListed(activeViewIds, views());
        if (listed.length === activeViewIds.length) return false;
        pick(listed);
        return true;
      },
      shownViews: () => shownViewsOf(pickedViews(), views()),
      readScope: () => scopeOf(pickedViews()),
    };
  });
}

export const useActiveViewIds = <View, Scope>(store: ViewPickStore<View, Scope>): readonly string[] =>
  useStore(store, ({ activeViewIds }) => activeViewIds);
