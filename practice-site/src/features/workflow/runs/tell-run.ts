import { channelOf, RUN_EVENTS } from '@velmora/core/workflow/run/run-channel';
import type { Site } from '../../../kit/site';
import { turnRecordOf, type RunTurnRow } from './run-rows';

/** Sends an event to the windows that show the run. Store its data first, because a window may read it at once. */
export const tellRun = ({ live }: Site, runId: string, event: string, data: object): void =>
  live.broadcast(channelOf(runId), event, { run_id: runId, ...data });

export function changeTurn(site: Site, turnId: string, change: Partial<RunTurnRow>): void {
  const turn = site.tables.workflowRunTurns.patch(turnId, change)!;
  tellRun(site, turn.runId, RUN_EVENTS.node, turnRecordOf(turn));
}
