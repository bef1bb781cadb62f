import type { HttpClient } from '@velmora/core/http/http-client';
import { QueryClient } from '@tanstack/react-query';
import { expect, test } from 'vitest';
import { createTableListStore } from '../custom-table/table-list-store';
import { createPageLists } from './page-lists';

test('after the page was opened offline, the permissions are read again once there is a connection', async () => {
  let [isOnline, hasFailed, isFromDevice] = [false, false, false];
  const http = {
    async json() {
      if (hasFailed) throw new Error('503');
      return { data: [], projects: [], ...(isFromDevice && { from_device: true }) };
    },
  } as unknown as HttpClient;
  const parts = {
    kind: 'calendar' as const,
    http,
    queryClient: new QueryClient(),
    tableList: createTableListStore(),
    isOnline: () => isOnline,
  };
  const { ensureLoaded, readOnlyReason, lists } = createPageLists(parts);
  await ensureLoaded();
  expect(readOnlyReason()).toBe('目前離線，只能閱讀');
  [isOnline, hasFailed] = [true, true];
  await expect(ensureLoaded()).rejects.toThrow('503');
  expect(readOnlyReason()).not.toBeNull();
  hasFailed = false;
  await ensureLoaded();
  expect([readOnlyReason(), lists('deleted')]).toEqual([null, false]);

  // The tables are still those of the site if only the read of the views has noticed that the connection was lost.
  const next = createPageLists(parts);
  isFromDevice = true;
  await next.ensureLoaded();
  expect(next.readOnlyReason()).not.toBeNull();
  // The device may lack a view that exists on the site, such as a new one.
  expect(next.lists('new')).toBe(true);
  hasFailed = true;
  await expect(next.ensureLoaded()).rejects.toThrow('503');
});
