import type { HttpClient } from '@velmora/core/http/http-client';
import { QueryClient } from '@tanstack/react-query';
import { expect, test } from 'vitest';
import { createTableListStore } from '../custom-table/table-list-store';
import { createPageLists } from './page-lists';

test('after the page was opened offline, the permissions are read again once there is a connection', async () => {
  let [isOnline, hasFailed] = [false, false];
  const http = {
    async json() {
      if (hasFailed) throw new Error('503');
      return { data: [], projects: [] };
    },
  } as unknown as HttpClient;
  const { ensureLoaded, readOnlyReason } = createPageLists({
    kind: 'calendar',
    http,
    queryClient: new QueryClient(),
    tableList: createTableListStore(),
    isOnline: () => isOnline,
  });
  await ensureLoaded();
  expect(readOnlyReason()).toBe('目前離線，只能閱讀');
  [isOnline, hasFailed] = [true, true];
  await expect(ensureLoaded()).rejects.toThrow('503');
  expect(readOnlyReason()).not.toBeNull();
  hasFailed = false;
  await ensureLoaded();
  expect(readOnlyReason()).toBeNull();
});
