import { pickedViewsOf, shownViewsOf, togglePickedId } from '@velmora/core/table-view/picked-views';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface ViewPickState<View, Scope> {
  /** In the order in which they were selected. If empty, all views are shown. */
  activeViewIds: readonly string[];
  /** Selects only this view, or none if null. */
  setViewFilter(viewId: string | null): void;
  toggleViewFilter(viewId: string): void;
  tickViews(viewIds: readonly string[]): void;
  /** Returns whether any were removed. */
  dropViewsNoLongerListed(): boolean;
  /** The views whose rows are shown on the page. */
  shownViews(): readonly View[];
  readScope(): Scope;
}
export type ViewPickStore<View, Scope> = StoreApi<ViewPickState<View, Scope>>;

export interface ViewPickParts<View, Scope> {
  /** The current list of views. */
  views(): readonly View[];
  /** False if the view was deleted, or if the person has lost access. */
  isListed(viewId: string): boolean;
  /** Called whenever the selection changes. */
  changed(): void;
  /** Returns what a request for rows contains for the selected views. */
  scopeOf(viewIds: readonly string[]): Scope;
}

/** The views that are selected in the sidebar of the 看板 or the 行事曆 during one visit. */
export function createViewPickStore<View extends { id: string }, Scope>({
  views,
  isListed,
  changed,
  scopeOf,
}: ViewPickParts<View, Scope>): ViewPickStore<View, Scope> {
  return createStore<ViewPickState<View, Scope>>((set, get) => {
    const pick = (activeViewIds: readonly string[]) => {
      set({ activeViewIds });
      changed();
    };

    return {
      activeViewIds: [],
      setViewFilter: (viewId) => pick(viewId === null ? [] : [viewId]),
      toggleViewFilter: (viewId) => pick(togglePickedId(get().activeViewIds, viewId)),
      tickViews: (viewIds) => pick([...viewIds]),
      dropViewsNoLongerListed() {
        const { activeViewIds } = get();
        const listed = activeViewIds.filter(isListed);
        if (listed.length === activeViewIds.length) return false;
        pick(listed);
        return true;
      },
      shownViews: () => shownViewsOf(pickedViewsOf(get().activeViewIds, views()), views()),
      readScope: () => scopeOf(get().activeViewIds.filter(isListed)),
    };
  });
}

export const useActiveViewIds = <View, Scope>(store: ViewPickStore<View, Scope>): readonly string[] =>
  useStore(store, ({ activeViewIds }) => activeViewIds);
