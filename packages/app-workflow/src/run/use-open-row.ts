/*
 * Remembers the open row by its id and reads the row itself from the store, so the panel gets its
 * newest state as the run goes on.
 */
import type { RunNodeRow } from '@velmora/core/workflow/run/run-record';
import type { RowsByNode } from '@velmora/core/workflow/run/run-rows';
import type { RunStateStore } from '@velmora/hooks/workflow/run/run-state';
import { useRunState } from '@velmora/hooks/workflow/run/use-watched-run';
import { useState } from 'react';

/** Returns the current state of the row whose items the run panel shows. A new run starts without one. */
export function useOpenRow(
  store: RunStateStore,
  runId: string | null,
): [row: RunNodeRow | null, open: (rowId: string) => void] {
  const [open, setOpen] = useState<{ runId: string | null; rowId: string | null }>({ runId, rowId: null });
  // Setting state while rendering makes React render again at once, and the comparison keeps that
  // from repeating. The returned row is checked against `runId` as well, so a row of the previous
  // run never gets out.
  if (open.runId !== runId) setOpen({ runId, rowId: null });
  const row = useRunState(store, ({ rowsByNode }) => rowIn(rowsByNode, open.rowId));
  return [open.runId === runId ? row : null, (rowId) => setOpen({ runId, rowId })];
}

function rowIn(rowsByNode: RowsByNode, rowId: string | null): RunNodeRow | null {
  if (rowId === null) return null;
  for (const passes of rowsByNode.values()) {
    const row = passes.find(({ id }) => id === rowId);
    if (row) return row;
  }
  return null;
}
