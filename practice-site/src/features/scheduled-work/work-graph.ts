import { isFilledText } from '@velmora/core/text/is-filled-text';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { textOf } from '@velmora/core/workflow/node-form/held-values';
import { Refusal } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { AI_REPLY } from '../workflow/node-types/action-types';
import { SCHEDULE_TRIGGER } from '../workflow/node-types/trigger-types';
import { scheduleIn } from '../workflow/triggers/schedule-in';
import { triggerValues } from '../workflow/triggers/trigger-addresses';
import type { WorkflowRow } from '../workflow/workflow-rows';
import { timetableOf } from './schedule';
import { planNextRun, type ScheduledWork } from './scheduled-work';

const TRIGGER = '排程';
const REPLY = '請 AI 回覆';

/** The saved graph of a workflow. For a Scheduled Work without one, it is made from the work's settings. */
export function graphOf(
  { tables }: Site,
  { id, graph }: Pick<WorkflowRow, 'id' | 'graph'>,
): WorkflowGraph | undefined {
  const work = tables.scheduledWork.get(id);
  return graph ?? (work && graphOfWork(work));
}

function graphOfWork({ conversationId, request, schedule, timeZone }: ScheduledWork): WorkflowGraph {
  const node = (name: string, type: string, column: number, parameters: object): GraphNode => ({
    id: `scheduled-${type}`,
    name,
    type,
    typeVersion: 1,
    position: [column * 224, 0],
    parameters: { ...parameters },
  });
  return {
    nodes: [
      node(TRIGGER, SCHEDULE_TRIGGER, 0, { ...schedule, timeZone: timeZone ?? '' }),
      node(REPLY, AI_REPLY, 1, { conversation: conversationId, request }),
    ],
    connections: { [TRIGGER]: { main: [[{ node: REPLY, type: 'main', index: 0 }]] } },
  };
}

/**
 * Call it after a graph was stored. If the graph still has the structure of a Scheduled Work, the changed settings are
 * copied into the Scheduled Work, which runs as before. Otherwise, it is run as a normal workflow.
 */
export function updateScheduledWork(site: Site, { id, graph }: WorkflowRow): void {
  const { scheduledWork } = site.tables;
  const work = scheduledWork.get(id);
  if (!work || !graph) return;
  const changes = workIn(graph);
  // With one wrong schedule, the whole list of works could not be read, so it is refused even while its work is off.
  if (changes) timetableOf(changes.schedule, changes.timeZone);
  scheduledWork.patch(id, { ...(changes ?? shownIn(graph)), isShapeIntact: changes !== null });
  planNextRun(site, id);
}

type WorkInGraph = Pick<ScheduledWork, 'conversationId' | 'request' | 'schedule' | 'timeZone'>;

/** The settings of a Scheduled Work as its graph has them, or null if the graph has lost the shape of one. */
function workIn(graph: WorkflowGraph): WorkInGraph | null {
  const [trigger, reply, ...more] = graph.nodes;
  if (trigger?.type !== SCHEDULE_TRIGGER || reply?.type !== AI_REPLY || more.length > 0) return null;
  const wires = { [trigger.name]: { main: [[{ node: reply.name, type: 'main', index: 0 }]] } };
  if (!holdsSameData(graph.connections, wires) || trigger.disabled || reply.disabled) return null;
  const { conversation, request } = reply.parameters ?? {};
  // An Expression is more than the form of a Scheduled Work can show.
  if (!isFilledText(request) || request.startsWith('=') || !isFilledText(conversation)) return null;
  return { conversationId: conversation, request, ...timesIn(trigger) };
}

function timesIn(trigger: GraphNode): Pick<ScheduledWork, 'schedule' | 'timeZone'> {
  const values = triggerValues(trigger);
  return { schedule: scheduleIn(values), timeZone: textOf(values.timeZone).trim() || null };
}

/** What the form of the work shows if the graph has become too complex for it: its first schedule and first request. */
function shownIn({ nodes }: WorkflowGraph): Partial<WorkInGraph> {
  const first = (type: string) => nodes.find((node) => node.type === type && node.disabled !== true);
  const trigger = first(SCHEDULE_TRIGGER);
  const { conversation, request } = first(AI_REPLY)?.parameters ?? {};
  return {
    ...(trigger && isValidSchedule(timesIn(trigger)) && timesIn(trigger)),
    ...(isFilledText(request) && { request: request.replace(/^=/, '') }),
    ...(isFilledText(conversation) && { conversationId: conversation }),
  };
}

function isValidSchedule({ schedule, timeZone }: Pick<ScheduledWork, 'schedule' | 'timeZone'>): boolean {
  try {
    return Boolean(timetableOf(schedule, timeZone));
  } catch (error) {
    if (error instanceof Refusal) return false;
    throw error;
  }
}
