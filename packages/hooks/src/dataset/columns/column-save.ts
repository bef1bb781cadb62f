import type { QueryClient } from '@tanstack/react-query';
import {
  isColumnSettingKey,
  type ColumnSettingChange,
  type ColumnSettingSave,
} from '@velmora/core/dataset/columns/column-settings';
import { SAVE_FAILED } from '@velmora/core/custom-table/table-edit/table-edit-save';
import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { messageForPerson, NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { DatasetView } from '@velmora/core/table-view/table-view';
import { saveDatasetViewColumns } from '@velmora/core/table-view/view-requests';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { TableListStore } from '../../custom-table/table-list-store';
import { listedViews, putSavedViewInList, putViewInList } from '../../table-view/view-list';

export interface ColumnSaveParts {
  http: HttpClient;
  queryClient: QueryClient;
  tableList: TableListStore;
  /** Reads the views and the tables again. */
  reloadLists(): Promise<unknown>;
  /** Returns the shown view. */
  view(): DatasetView | null;
  /**
   * `words` explains the failure. If it is null, the caller shows its general message that the change was not saved.
   */
  onFailed(words: string | null): void;
  /** Tells of a failure after the person has left the page. */
  warn(line: string): void;
  onSaved(): void;
}

export interface ColumnSave {
  store: StoreApi<{ saving: boolean }>;
  /** Resolves to whether the change was saved. Only one change can be saved at a time. */
  save(setting: ColumnSettingSave): Promise<boolean>;
  leave(): void;
}

/** Saves the changes that are made in the header of the grid. They are shown at once. */
export function createColumnSave(parts: ColumnSaveParts): ColumnSave {
  const { http, queryClient, tableList, reloadLists } = parts;
  const store = createStore(() => ({ saving: false }));
  let hasLeft = false;
  const listed = (viewId: string) => listedViews(queryClient, 'dataset').find(({ id }) => id === viewId);
  const draw = (id: string, change: ColumnSettingChange) =>
    putViewInList(queryClient, 'dataset', { id, ...change });

  const send = async (before: DatasetView, { change, request }: ColumnSettingSave) => {
    draw(before.id, change);
    try {
      const { view, table } = await saveDatasetViewColumns(http, before, request ?? change);
      putSavedViewInList(queryClient, 'dataset', view);
      tableList.getState().put(table);
      return true;
    } catch (error) {
      // Shows what the site has after a refusal. If a field was removed and the page did not know it, all later saves
      // would fail too.
      const isRead = await reloadLists().then(
        () => true,
        () => false,
      );
      if (!isRead) draw(before.id, settingsNamedBy(change, before));
      const held = isRead && listed(before.id);
      // The site has saved the change, and only the response was lost.
      if (held && holdsSameData(settingsNamedBy(change, held), change)) return true;
      const words = messageForPerson(error, '', isRead ? '' : NO_RESPONSE_WORDS) || null;
      if (hasLeft) parts.warn(lateRefusalOf(before.name, words ?? SAVE_FAILED));
      else parts.onFailed(words);
      return false;
    }
  };

  return {
    store,
    leave: () => void (hasLeft = true),
    async save(setting) {
      const view = parts.view();
      if (!view || store.getState().saving) return false;
      store.setState({ saving: true });
      const isSaved = await send(listed(view.id) ?? view, setting).finally(() =>
        store.setState({ saving: false }),
      );
      if (isSaved) parts.onSaved();
      return isSaved;
    },
  };
}

const settingsNamedBy = (change: ColumnSettingChange, view: DatasetView): ColumnSettingChange =>
  Object.fromEntries(
    Object.keys(change)
      .filter(isColumnSettingKey)
      .map((key) => [key, view[key]]),
  );
