import { createListeners } from '../../async/listeners';
import { errorMessage } from '../../http/failure-lines';
import type { HttpClient } from '../../http/http-client';
import { setWorkflowActive } from '../../workflow/workflow-requests';
import type { ScheduledWorkRow } from './scheduled-work-endpoints';

/**
 * Told when a change ends after its list has left the screen. The person may have returned meanwhile, and the list that is
 * shown now was read before the change.
 */
export const lateScheduledWorkChanges = createListeners();

export const SCHEDULED_WORK_SWITCH_FAILED = '無法切換這個排程工作，請再試一次。';

/** Returns the rows to show. After a success, read them again, because the time of the next run changes. */
export async function switchScheduledWork<Row extends ScheduledWorkRow>(
  http: HttpClient,
  rows: readonly Row[],
  workflowId: string,
  on: boolean,
): Promise<{ rows: readonly Row[]; failure: string | null }> {
  try {
    await setWorkflowActive(http, workflowId, on);
  } catch (error) {
    return { rows, failure: errorMessage(error, SCHEDULED_WORK_SWITCH_FAILED) };
  }
  return { rows: withWorkSwitched(rows, workflowId, on), failure: null };
}

export function withWorkSwitched<Row extends ScheduledWorkRow>(
  rows: readonly Row[],
  workflowId: string,
  on: boolean,
): Row[] {
  return rows.map((row) => (row.workflow_id === workflowId ? { ...row, is_active: on } : row));
}
