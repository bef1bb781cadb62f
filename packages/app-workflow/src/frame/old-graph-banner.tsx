import { NoticeStrip } from '@velmora/app-shared/layout/notice-strip';
import { Button } from '@velmora/ui/button/button';
import { useStore } from 'zustand';
import { useWorkflowRun } from '../contexts/run-context';
import { leaveOldGraph } from './leave-old-graph';

/** Says that the canvas shows the graph of a past run or of a saved version, and has a button to return. */
export function OldGraphBanner() {
  const run = useWorkflowRun();
  const viewing = useStore(run.oldGraph, (state) => state.viewing);
  if (!viewing) return null;

  return (
    <NoticeStrip
      tone="warning"
      icon="history"
      role="status"
      action={
        <Button variant="outline" size="toolbar" onClick={() => leaveOldGraph(run)}>
          回到編輯
        </Button>
      }
    >
      {viewing.bannerText}
    </NoticeStrip>
  );
}
