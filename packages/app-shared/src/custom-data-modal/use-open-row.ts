import type { BoxRow } from '@velmora/core/custom-data/row/custom-data-row';
import { rowForReading } from '@velmora/core/custom-data/row/reader-row';
import { useMemo, useState } from 'react';
import { useWorkspaceConnectivity } from '../layout/use-workspace-connectivity';

/**
 * Returns the row to show. When the connection is lost, the page may switch to the copies on the device, which are
 * older and read-only. A dialog in which the person is typing keeps its row until the page has read it from the site
 * again. A dialog that is opened offline is read-only until the connection is back, even if the page still has the row
 * from before.
 */
export function useOpenRow(pageRow: BoxRow): BoxRow {
  const { online } = useWorkspaceConnectivity();
  const [held, setHeld] = useState({ pageRow, shown: pageRow });
  const [isForReading, setForReading] = useState(!online && pageRow.id !== null);
  if (isForReading && online) setForReading(false);

  let { shown } = held;
  if (pageRow !== held.pageRow) {
    const isDeviceCopy = !online && pageRow.read_only === true && shown.read_only !== true;
    if (!isDeviceCopy) shown = pageRow;
    setHeld({ pageRow, shown });
  }
  return useMemo(() => (isForReading ? rowForReading(shown) : shown), [isForReading, shown]);
}
