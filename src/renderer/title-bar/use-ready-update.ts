import { useEffect, useState } from 'react';
import type { ReadyUpdate } from '../../shared/ready-update';
import { followReadyUpdate, type ReadyUpdateSource } from './follow-ready-update';

/** Returns the new build that is ready to be installed, or null. */
export function useReadyUpdate(updates: ReadyUpdateSource | undefined): ReadyUpdate | null {
  const [readyUpdate, setReadyUpdate] = useState<ReadyUpdate | null>(null);
  useEffect(() => updates && followReadyUpdate(updates, setReadyUpdate), [updates]);
  return readyUpdate;
}
