import type { ScheduledReply } from '@velmora/core/conversation/scheduled-reply';
import type { Site } from '../../kit/site';
import { planNextRun, type ScheduledWork } from './scheduled-work';

/** Hands each work's request to the agent when it is due. One that fell due while the site was off runs at once. */
export function runScheduledWork(site: Site): void {
  const { tables } = site;
  const cancelById = new Map<string, () => void>();

  const follow = (id: string, work: ScheduledWork | undefined) => {
    cancelById.get(id)?.();
    cancelById.delete(id);
    if (work?.nextRunAt)
      cancelById.set(
        id,
        site.after(Date.parse(work.nextRunAt) - site.now(), () => run(site, work)),
      );
  };

  for (const work of tables.scheduledWork.all()) follow(work.id, work);
  tables.scheduledWork.onChange(({ id, row }) => follow(id, row));
  tables.workflows.onChange(({ id, row, was }) => {
    if (row?.isActive !== was?.isActive || row?.deletedAt !== was?.deletedAt) planNextRun(site, id);
  });
}

function run(site: Site, work: ScheduledWork): void {
  const { id, conversationId, request, timeZone } = work;
  const { tables, services } = site;
  // A timer may fire a moment early, and the same run must not be planned again.
  planNextRun(site, id, Math.max(site.now(), Date.parse(work.nextRunAt!)));
  const workflow = tables.workflows.find({ id, isActive: true, deletedAt: null });
  const conversation = tables.ai_conversations.get(conversationId);
  if (!workflow || !conversation || conversation.deleted_at) return;

  const mark: ScheduledReply = { workflow_id: id, name: workflow.name, request };
  services.agent.start(services.agent.jobFor(request.trim(), conversation), {
    conversationId,
    time_zone: timeZone,
    metadata: { scheduled_work: mark },
  });
}
