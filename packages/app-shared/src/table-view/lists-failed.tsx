import { failedRead } from '@velmora/core/async/read';
import type { PageLists } from '@velmora/hooks/table-view/page-lists';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { useEffect, useState } from 'react';
import { useWorkspaceConnectivity } from '../layout/use-workspace-connectivity';

/** Whether the page could not read its views or its tables, without which it can show nothing. */
export function useListsFailed({ ensureLoaded }: Pick<PageLists, 'ensureLoaded'>): boolean {
  const [failed, setFailed] = useState(false);
  useEffect(() => {
    let isDrawn = true;
    ensureLoaded().catch(() => {
      if (isDrawn) setFailed(true);
    });
    return () => {
      isDrawn = false;
    };
  }, [ensureLoaded]);
  return failed;
}

interface ListsFailedProps {
  line: string;
  /** Reads everything again, which also happens when the connection is back. */
  startAnew: () => void;
}

/** Shown in place of a page of views whose lists could not be read. */
export function ListsFailed({ line, startAnew }: ListsFailedProps) {
  const { online } = useWorkspaceConnectivity();
  const [wasOnline] = useState(online);
  useEffect(() => {
    if (online && !wasOnline) startAnew();
  }, [online, wasOnline, startAnew]);

  return (
    <div className="flex h-full flex-1 items-center justify-center px-4">
      <ReadFailed read={failedRead(line, startAnew)} className="justify-center" />
    </div>
  );
}
