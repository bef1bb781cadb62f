import { textOf } from '@velmora/core/workflow/node-form/held-values';
import type { GraphNode } from '@velmora/core/workflow/graph/workflow-graph';
import { Refusal, refusal } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import { timetableOf, type Timetable } from '../../scheduled-work/schedule';
import { SCHEDULE_TRIGGER } from '../node-types/trigger-types';
import { startByItself } from '../runs/start-by-itself';
import type { WorkflowRow } from '../workflow-rows';
import { scheduleIn } from './schedule-in';
import { triggersOf, triggerValues } from './trigger-addresses';

/** When the schedule of a node is due. A test makes it due by patching `nextRunAt` to now. */
export interface WorkflowScheduleRow {
  id: string;
  workflowId: string;
  nodeName: string;
  nextRunAt: string;
}

/** Starts the workflows that are switched on when their schedules are due. Missed runs are not made up for. */
export function runSchedules(site: Site): void {
  const { tables } = site;
  const { workflowSchedules: schedules } = tables;
  const cancelById = new Map<string, () => void>();

  const plan = (workflow: WorkflowRow) => {
    schedules.removeWhere({ workflowId: workflow.id });
    // While the graph still has the shape of a Scheduled Work, that feature runs it.
    if (!workflow.isActive || workflow.deletedAt || tables.scheduledWork.get(workflow.id)?.isShapeIntact)
      return;
    for (const node of triggersOf(workflow, SCHEDULE_TRIGGER)) {
      const nextRunAt = nextRunOf(workflow, node, site.now());
      if (nextRunAt) schedules.add({ workflowId: workflow.id, nodeName: node.name, nextRunAt });
    }
  };
  const run = ({ id, workflowId, nodeName, nextRunAt: dueAt }: WorkflowScheduleRow) => {
    const workflow = tables.workflows.get(workflowId)!;
    const node = triggersOf(workflow, SCHEDULE_TRIGGER).find(({ name }) => name === nodeName);
    // A timer may fire a moment early, and the same run must not be planned again.
    const nextRunAt = node && nextRunOf(workflow, node, Math.max(site.now(), Date.parse(dueAt)));
    if (nextRunAt) schedules.patch(id, { nextRunAt });
    startByItself(site, workflow, nodeName, 'schedule', { timestamp: site.time() });
  };

  schedules.onChange(({ id, row }) => {
    cancelById.get(id)?.();
    cancelById.delete(id);
    if (row)
      cancelById.set(
        id,
        site.after(Date.parse(row.nextRunAt) - site.now(), () => run(row)),
      );
  });
  for (const workflow of tables.workflows.all()) plan(workflow);
  tables.workflows.onChange(({ id, row, was }) => {
    if (!row) schedules.removeWhere({ workflowId: id });
    else if (PLANNED_BY.some((key) => row[key] !== was?.[key])) plan(row);
  });
  tables.scheduledWork.onChange(({ id, row, was }) => {
    const workflow = tables.workflows.get(id);
    if (workflow && row?.isShapeIntact !== was?.isShapeIntact) plan(workflow);
  });
}

/**
 * Ends the request with a 422 that names the node, if the workflow is switched on and has a schedule by which it would
 * never run.
 */
export function requireSchedules(workflow: WorkflowRow): void {
  if (!workflow.isActive) return;
  for (const node of triggersOf(workflow, SCHEDULE_TRIGGER)) {
    try {
      timetableIn(workflow, node);
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      throw refusal(422, `節點「${node.name}」：${error.message}`);
    }
  }
}

const PLANNED_BY = ['graph', 'isActive', 'settings', 'deletedAt'] as const;

function nextRunOf(workflow: WorkflowRow, node: GraphNode, after: number): string | null {
  const next = scheduleOf(workflow, node)?.nextMs(after) ?? null;
  return next === null ? null : new Date(next).toISOString();
}

function timetableIn({ settings }: WorkflowRow, node: GraphNode): Timetable {
  const values = triggerValues(node);
  return timetableOf(scheduleIn(values), textOf(values.timeZone).trim() || (settings?.timezone ?? null));
}

/** Null for a schedule that cannot be read. */
function scheduleOf(workflow: WorkflowRow, node: GraphNode): Timetable | null {
  try {
    return timetableIn(workflow, node);
  } catch (error) {
    if (error instanceof Refusal) return null;
    throw error;
  }
}
