/*
 * The hook turns a rejected load into a flag, and the component offers a fresh start, through its
 * button or once the connection returns.
 */
import { useWorkspaceConnectivity } from '@velmora/app-shared/hooks/use-workspace-connectivity';
import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { useEffect, useState } from 'react';
import { useDataset } from '../dataset-context';

/** Whether the visit could not read its views or its tables, without which it knows nothing to show. */
export function useListsFailed({ lists }: DatasetStores): boolean {
  const [failed, setFailed] = useState(false);
  useEffect(() => {
    // Cleared on unmount or when `lists` changes, so that a late rejection of an earlier load is
    // ignored.
    let isDrawn = true;
    lists.ensureLoaded().catch(() => {
      if (isDrawn) setFailed(true);
    });
    return () => {
      isDrawn = false;
    };
  }, [lists]);
  return failed;
}

export function ListsFailed() {
  const { startAnew } = useDataset();
  const { online } = useWorkspaceConnectivity();
  // Keeps the value of the first render. Only a component that first appeared offline restarts by
  // itself, so a failure while online waits for the button.
  const [wasOnline] = useState(online);
  useEffect(() => {
    if (online && !wasOnline) startAnew();
  }, [online, wasOnline, startAnew]);

  return (
    <div className="flex flex-1 flex-col items-center justify-center gap-3 px-4">
      <StatusText tone="error" role="alert">
        {GRID_WORDS.readFailed}
      </StatusText>
      <Button variant="outline" onClick={startAnew}>
        {GRID_WORDS.retry}
      </Button>
    </div>
  );
}
