import type { BoxRow } from '@velmora/core/custom-data/row/custom-data-row';
import { rowForReading } from '@velmora/core/custom-data/row/reader-row';
import { useMemo, useState } from 'react';
import { useWorkspaceConnectivity } from '../layout/use-workspace-connectivity';

/**
 * The row that a box shows. When the site goes away, the page may take up the device's own copies, which are older and
 * for reading only. A box in which somebody types keeps its row until the page has read it from the site again. A box
 * that opens while the site is gone is for reading until it is back, also on a row that the page still has from before.
 */
export function useOpenRow(handed: BoxRow): BoxRow {
  const { online } = useWorkspaceConnectivity();
  const [held, setHeld] = useState({ handed, shown: handed });
  const [isForReading, setForReading] = useState(!online && handed.id !== null);
  if (isForReading && online) setForReading(false);

  let { shown } = held;
  if (handed !== held.handed) {
    const isDeviceCopy = !online && handed.read_only === true && shown.read_only !== true;
    if (!isDeviceCopy) shown = handed;
    setHeld({ handed, shown });
  }
  return useMemo(() => (isForReading ? rowForReading(shown) : shown), [isForReading, shown]);
}
