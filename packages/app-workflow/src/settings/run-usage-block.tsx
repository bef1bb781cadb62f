/*
 * Turns the counts of one hour into a small box: the runs beside their cap, a warning if some were
 * refused, and a line with a link for each workflow.
 */
import type { RunUsage } from '@velmora/core/workflow/settings/settings-requests';
import {
  RUN_USAGE_HOUR,
  runUsageCapText,
  runUsageRefusedText,
  runUsageRunsText,
} from '@velmora/core/workflow/settings/settings-words';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';

export interface RunUsageBlockProps {
  /**
   * The workflows are listed in the order in which they arrive, and their ids must be unique
   * because they are the React keys. Nothing is added up here, so `runs` has to agree with the
   * list already.
   */
  usage: RunUsage;
  /**
   * Gets the id, not the name that the link displays.
   */
  onOpen: (workflowId: string) => void;
}

/** Shows which workflows of the project used its runs in the current hour. */
export const RunUsageBlock = ({ usage: { runs, cap, refused, workflows }, onOpen }: RunUsageBlockProps) => (
  <div className="flex flex-col gap-1.5 rounded-md bg-surface px-3 py-2 text-sm">
    <p>
      {RUN_USAGE_HOUR} <strong className="font-semibold">{runs}</strong> {runUsageCapText(cap)}
    </p>
    {refused > 0 && <StatusText tone="warning">{runUsageRefusedText(refused)}</StatusText>}
    {workflows.length > 0 && (
      <ul className="flex flex-col">
        {workflows.map((workflow) => (
          <li key={workflow.id} className="flex items-center justify-between gap-3">
            <Button variant="link" className="min-w-0 shrink" onClick={() => onOpen(workflow.id)}>
              <span className="truncate">{workflow.name}</span>
            </Button>
            <span className="shrink-0 text-muted">{runUsageRunsText(workflow.runs)}</span>
          </li>
        ))}
      </ul>
    )}
  </div>
);
