import type { PlaceProject } from '@velmora/core/sharing/place-groups';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { firstViewOfRow } from '@velmora/core/table-view/view-of-row';

const KINDS_BY_PREFERENCE: readonly TableViewKind[] = ['dataset', 'board', 'calendar'];

interface ListedViews {
  data: readonly TableView[];
  projects: readonly PlaceProject[];
}

export interface LinkedRowViewsOptions {
  /** The kind of view of the page, whose list is already known. */
  kind: TableViewKind;
  own: { listed(): readonly TableView[]; projects(): readonly PlaceProject[] };
  readOther(kind: TableViewKind): Promise<ListedViews>;
}

export interface LinkedRowViews {
  /** Returns the view in which a row of the table opens. Null if the person has none. */
  viewFor(tableId: string): Promise<TableView | null>;
}

/** Prefers the views of the page. The lists of other kinds are read once, when they are needed. */
export function createLinkedRowViews({ kind, own, readOther }: LinkedRowViewsOptions): LinkedRowViews {
  const lists = new Map<TableViewKind, Promise<ListedViews>>();

  function listOf(other: TableViewKind): Promise<ListedViews> {
    const held = lists.get(other);
    if (held) return held;
    const list = readOther(other);
    lists.set(other, list);
    list.catch(() => lists.delete(other));
    return list;
  }

  return {
    async viewFor(tableId) {
      const listed = firstViewOfRow(tableId, own.listed(), own.projects());
      if (listed) return listed;
      for (const other of KINDS_BY_PREFERENCE.filter((each) => each !== kind)) {
        const list = await listOf(other).catch(() => null);
        const view = list && firstViewOfRow(tableId, list.data, list.projects);
        if (view) return view;
      }
      return null;
    },
  };
}
