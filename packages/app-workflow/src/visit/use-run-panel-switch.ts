import type { RunStateStore } from '@velmora/hooks/workflow/run/run-state';
import { useRunState } from '@velmora/hooks/workflow/run/use-watched-run';
import { useMemo, useState } from 'react';

export interface RunPanelSwitch {
  isOpen: boolean;
  set(isOpen: boolean): void;
}

/** Whether the run panel is open. It opens automatically for each new run that is displayed. */
export function useRunPanelSwitch(runState: RunStateStore): RunPanelSwitch {
  const runId = useRunState(runState, ({ run }) => run?.id);
  const [seenId, setSeenId] = useState(runId);
  const [isOpen, set] = useState(false);
  if (runId !== seenId) {
    setSeenId(runId);
    if (runId !== undefined) set(true);
  }
  return useMemo(() => ({ isOpen, set }), [isOpen]);
}
