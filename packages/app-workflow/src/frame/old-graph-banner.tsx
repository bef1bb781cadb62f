import { NoticeStrip } from '@velmora/app-shared/layout/notice-strip';
import { Button } from '@velmora/ui/button/button';
import { useStore } from 'zustand';
import { useWorkflowRun } from '../contexts/run-context';

/** Says that the canvas shows the graph of a past run or of a saved version, and leads back. */
export function OldGraphBanner() {
  const { flows, oldGraph } = useWorkflowRun();
  const viewing = useStore(oldGraph, (state) => state.viewing);
  if (!viewing) return null;

  const leave = () => {
    // A run that is still being read would come on the canvas otherwise.
    flows.forget();
    oldGraph.getState().leave();
  };
  return (
    <NoticeStrip
      tone="warning"
      icon="history"
      role="status"
      action={
        <Button variant="outline" size="toolbar" onClick={leave}>
          回到編輯
        </Button>
      }
    >
      {viewing.saying}
    </NoticeStrip>
  );
}
