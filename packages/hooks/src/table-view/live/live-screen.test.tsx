/*
 * Mounts the live hooks against the practice site and checks that an edit, a bulk change and a
 * lost connection each reach their callbacks. The steps build on each other: the edit must wait
 * until the screen is subscribed and has its first mark.
 */
import { startBulkChange } from '@velmora/core/dataset/bulk-change/start-bulk-change';
import { tableChannelName } from '@velmora/core/custom-table/table/table-channel';
import { useTableChangeMarkSource } from '@velmora/shell/services/use-table-change-mark-source';
import { useWorkspaceSocket } from '@velmora/shell/services/use-workspace-socket';
import type { TableChangeMark } from '@velmora/sync/custom-table/table-change-mark';
import { openHook } from '@velmora/test-kit/apps/open-hook';
import { useEffect } from 'react';
import { expect, test } from 'vitest';
import {
  SEEDED_ROWS,
  SEEDED_TABLES,
  SEEDED_VIEWS,
} from '../../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import { useTableChangeMarks } from './table-change-marks';
import { useTableChannels } from './table-channels';

const { books, publishers } = SEEDED_TABLES;

test('a screen is updated when others change its tables', async () => {
  // All callbacks write into this one list, so each entry starts with its kind.
  const heard: string[] = [];
  const marksSeen: TableChangeMark[] = [];
  const { site, http, connect, socket } = await openHook(
    () => {
      const marks = useTableChangeMarkSource();
      const socket = useWorkspaceSocket();
      useTableChangeMarks([books], marks, {
        rowsChanged: (id) => heard.push(`rows ${id}`),
        fieldsChanged: (id) => heard.push(`fields ${id}`),
        fieldsAskedAt: Date.now,
      });
      // A second watcher records the bare marks, which tells the test when the first one has
      // arrived.
      useEffect(() => marks?.watch(books, (mark) => marksSeen.push(mark)), [marks]);
      useTableChannels([books, publishers], socket, {
        onBulkChangeFinished: (id) => heard.push(`bulk ${id}`),
        onRejoined: () => heard.push('rejoined'),
      });
    },
    { seed: ['customData'] },
  );
  await connect();
  await expect.poll(() => site.live.channels()).toContain(`private-${tableChannelName(books)}`);
  // An edit made before this could already be part of the first mark, and the count might then
  // never reach two.
  await expect.poll(() => marksSeen.length).toBe(1);

  await site.services.customData.edit(SEEDED_ROWS.tidalZone, { title: '潮間帶（增訂版）' });
  await expect.poll(() => marksSeen.length).toBe(2);
  await expect.poll(() => heard).toContain(`rows ${books}`);

  const { id } = await startBulkChange(
    http,
    SEEDED_VIEWS.allBooks,
    'trash',
    { rows: [SEEDED_ROWS.maps] },
    {},
    async () => null,
  );
  // The event may arrive before the id is known here. The list keeps it, so the poll still finds
  // it.
  await expect.poll(() => heard).toContain(`bulk ${id}`);

  // Events that the site sends while the connection is lost never arrive.
  await site.live.cut();
  (await socket.ready()).resume();
  // Filtered, because other entries may be logged in the meantime.
  await expect.poll(() => heard.filter((each) => each === 'rejoined')).toHaveLength(1);
});
