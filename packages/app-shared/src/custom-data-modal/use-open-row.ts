import type { BoxRow } from '@velmora/core/custom-data/row/custom-data-row';
import { useState } from 'react';
import { useWorkspaceConnectivity } from '../hooks/use-workspace-connectivity';

/**
 * The row that a box shows. When the site goes away, the page may take up the device's own copies, which are older and
 * for reading only. A box in which somebody types keeps its row until the page has read it from the site again.
 */
export function useOpenRow(handed: BoxRow): BoxRow {
  const { online } = useWorkspaceConnectivity();
  const [held, setHeld] = useState({ handed, shown: handed });
  if (handed === held.handed) return held.shown;
  const isDeviceCopy = !online && handed.read_only === true && held.shown.read_only !== true;
  const next = { handed, shown: isDeviceCopy ? held.shown : handed };
  setHeld(next);
  return next.shown;
}
