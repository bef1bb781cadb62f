import type {
  OwnedScheduledWorkRow,
  Schedule,
} from '@velmora/core/ai-agent/scheduled-work/scheduled-work-endpoints';
import { randomUUID } from 'node:crypto';
import type { SiteTables } from '../../kit/feature';
import { invalid } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { timetableOf } from './schedule';

/**
 * What a workflow does as a Scheduled Work: it has the agent answer one request again and again. Its id, name, owner
 * and switch are those of its `workflows` row.
 */
export interface ScheduledWork {
  id: string;
  conversationId: string;
  request: string;
  schedule: Schedule;
  timeZone: string | null;
  /** False once its workflow was changed so much that only the workflow editor can show it. */
  isShapeIntact: boolean;
  /** Null while it is switched off or runs as a normal workflow. A test makes a work due by patching this to now. */
  nextRunAt: string | null;
}

export type NewScheduledWork = Pick<ScheduledWork, 'conversationId' | 'request' | 'schedule' | 'timeZone'> & {
  id?: string;
  name: string;
};

const MOST_NAME_CHARACTERS = 100;

export function createScheduledWork(
  site: Site,
  ownerId: string,
  { id = randomUUID(), name, ...work }: NewScheduledWork,
): string {
  requireValid(name, work);
  site.tables.workflows.put({ id, ownerId, name: name.trim(), isActive: true, deletedAt: null });
  site.tables.scheduledWork.put({ id, ...work, isShapeIntact: true, nextRunAt: null });
  planNextRun(site, id);
  return id;
}

/** Ends the request with a 422 that names the first thing that is wrong. */
export function requireValid(
  name: string,
  work: Pick<ScheduledWork, 'request' | 'schedule' | 'timeZone'>,
): void {
  const { length } = Array.from(name.trim());
  if (length === 0 || length > MOST_NAME_CHARACTERS)
    throw invalid({ name: [`名稱必須是 1 到 ${MOST_NAME_CHARACTERS} 個字。`] });
  if (!work.request.trim()) throw invalid({ request: ['請寫下每次要 AI 做的事。'] });
  timetableOf(work.schedule, work.timeZone);
}

/** Counts from now, so of several runs that were missed only one is made up for. */
export function planNextRun({ tables, now }: Site, id: string, afterMs = now()): void {
  const work = tables.scheduledWork.get(id);
  if (!work) return;
  const workflow = tables.workflows.find({ id, isActive: true, deletedAt: null });
  // A work whose graph was changed beyond the shape of a Scheduled Work is run as a normal workflow.
  const isOn = workflow && (work.isShapeIntact || !workflow.graph);
  const nextMs = isOn ? timetableOf(work.schedule, work.timeZone).nextMs(afterMs) : null;
  tables.scheduledWork.patch(id, { nextRunAt: nextMs === null ? null : new Date(nextMs).toISOString() });
}

/** A person's works that are not in the trash, by name. */
export function scheduledWorkRowsOf(tables: SiteTables, ownerId: string): OwnedScheduledWorkRow[] {
  return tables.workflows
    .where({ ownerId, deletedAt: null })
    .flatMap(({ id, name, isActive }) => {
      const work = tables.scheduledWork.get(id);
      if (!work) return [];
      const conversation = tables.ai_conversations.get(work.conversationId);
      return {
        workflow_id: id,
        name,
        is_active: isActive,
        schedule: timetableOf(work.schedule, work.timeZone).words,
        time_zone: work.timeZone,
        next_run_at: work.nextRunAt ?? tables.workflowSchedules.find({ workflowId: id })?.nextRunAt ?? null,
        request: work.request,
        conversation_id: work.conversationId,
        conversation_title: conversation?.title ?? null,
        conversation_deleted: !conversation || Boolean(conversation.deleted_at),
        shape_intact: work.isShapeIntact,
        schedule_fields: work.schedule,
      };
    })
    .sort((one, other) => one.name.localeCompare(other.name, 'zh-TW'));
}

/** The conversations in which a workflow of the person may write, newest first. */
export const writableConversations = (tables: SiteTables, personId: string) =>
  tables.ai_conversations
    .where({ creator_id: personId })
    .filter((row) => !row.deleted_at && !row.is_archived && !row.is_coding)
    .sort((one, other) => Date.parse(other.updated_at ?? '') - Date.parse(one.updated_at ?? ''));
