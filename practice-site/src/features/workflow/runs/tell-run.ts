import { channelOf, RUN_EVENTS } from '@velmora/core/workflow/run/run-channel';
import type { Site } from '../../../kit/site';
import { passRecordOf, type RunPassRow } from './run-rows';

/** Sends an event to the windows that show the run. Store its data first, because a window may read it at once. */
export const tellRun = ({ live }: Site, runId: string, event: string, data: object): void =>
  live.broadcast(channelOf(runId), event, { run_id: runId, ...data });

export function changePass(site: Site, passId: string, change: Partial<RunPassRow>): void {
  const pass = site.tables.workflowRunPasses.patch(passId, change)!;
  tellRun(site, pass.runId, RUN_EVENTS.node, passRecordOf(pass));
}
