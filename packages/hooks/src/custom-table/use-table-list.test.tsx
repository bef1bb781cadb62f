/*
 * Mounts the hooks on a page with seeded data, to check that a list loaded through
 * `useTableListReads` reaches `useFieldTableCatalog`, which falls back to the list of the page
 * when no `TableCatalogContext` is provided.
 */
import { openHook } from '@velmora/test-kit/apps/open-hook';
import { useEffect } from 'react';
import { expect, test } from 'vitest';
import { useViewList } from '../table-view/view-list';
import { useFieldTableCatalog, useTableList, useTableListReads } from './use-table-list';

test('a page reads its tables and views, and the settings of a field use the same tables', async () => {
  const { result } = await openHook(
    () => {
      const reads = useTableListReads(useTableList());
      useEffect(() => void reads.ensureLoaded(), [reads]);
      return { catalog: useFieldTableCatalog(), views: useViewList('board').data?.data ?? [] };
    },
    { seed: ['customData'] },
  );
  // Waits for at least one view, because `every` also passes on an empty list.
  await expect.poll(() => result.current.catalog.loaded && result.current.views.length > 0).toBe(true);
  const { catalog, views } = result.current;
  expect(views.every((view) => view.kind === 'board' && catalog.fieldsOf(view.custom_table_id))).toBe(true);
});
