import { startBulkChange } from '@velmora/core/dataset/bulk-change/start-bulk-change';
import { tableChannelName } from '@velmora/core/custom-table/table/table-channel';
import { useTableChangeMarkSource } from '@velmora/shell/services/use-table-change-mark-source';
import { useWorkspaceSocket } from '@velmora/shell/services/use-workspace-socket';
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

const { books, events } = SEEDED_TABLES;

test('a screen hears of what others do to its tables', async () => {
  const heard: string[] = [];
  let isMarkKnown = false;
  const { site, http, connect } = await openHook(
    () => {
      const marks = useTableChangeMarkSource();
      const socket = useWorkspaceSocket();
      useTableChangeMarks([books], marks, {
        rowsChanged: (id) => heard.push(`rows ${id}`),
        fieldsChanged: (id) => heard.push(`fields ${id}`),
      });
      // The first mark of a table tells nothing, so the test's own changes must come after it.
      useEffect(() => marks?.watch(books, () => (isMarkKnown = true)), [marks]);
      useTableChannels([books], socket, { onBulkChangeFinished: (id) => heard.push(`bulk ${id}`) });
    },
    { seed: ['customData'] },
  );
  await connect();
  await expect.poll(() => site.live.channels()).toContain(`private-${tableChannelName(books)}`);
  await expect.poll(() => isMarkKnown).toBe(true);

  await site.services.customData.addFields(events, { 場地費: { type: 'number' } });
  await site.services.customData.edit(SEEDED_ROWS.tidalZone, { title: '潮間帶（增訂版）' });
  await expect.poll(() => heard).toEqual([`rows ${books}`]);

  const { id } = await startBulkChange(http, SEEDED_VIEWS.allBooks, 'trash', { rows: [SEEDED_ROWS.maps] });
  await expect.poll(() => heard.toSorted()).toEqual([`bulk ${id}`, `rows ${books}`, `rows ${books}`]);
});
