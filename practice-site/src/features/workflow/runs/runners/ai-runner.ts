/*
 * Has the AI agent work for a workflow node, in a conversation that exists or in a new one, and
 * gives out its last answer as a single item. Both runners check their settings before any work
 * begins, then wait through `waitFor` while `carryOutRequest` runs a job. The wait ends when the
 * row of that conversation leaves `aiRuns`. If its signal aborts, the jobs of the conversation are
 * stopped.
 */
import type { ScheduledReply } from '@velmora/core/conversation/scheduled-reply';
import { isFromAI } from '@velmora/core/conversation/sender-types';
import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { randomUUID } from 'node:crypto';
import type { Site } from '../../../../kit/site';
import { messagesOf } from '../../../ai-agent/conversations/records';
import { createConversation, taskColumnsOf } from '../../../ai-agent/conversations/save-conversation';
import { savePrompt } from '../../../ai-agent/conversations/save-message';
import type { Job } from '../../../ai-agent/orders/order';
import type { JobRequest } from '../../../ai-agent/work/run';
import { JobFailure } from '../../../ai-agent/work/job-failure';
import { agentsFor, conversationsOf } from '../../node-form/site-choices';
import { NodeFailure, type NodeRunner } from '../node-work';

/**
 * `stopped` is also what remains when a job ends by an error other than a `JobFailure`.
 */
type Outcome = 'done' | 'stopped' | { failure: string };

/** The practice agent answers in a conversation of the workflow's owner, as for a Scheduled Work. */
export const aiReply: NodeRunner = async ({ site, workflow, items, workedOutOnce, waitFor }) => {
  const { conversation, request } = await workedOutOnce();
  const [id, words] = [cellText(conversation), cellText(request).trim()];
  // The id comes from the settings of the node, so it must be among the conversations open to this
  // workflow before anything is written there.
  const isOwn = conversationsOf(site, workflow.id).some((each) => each.id === id);
  if (!isOwn) throw new NodeFailure('找不到要寫入的對話。');
  if (!words) throw new NodeFailure('請寫下要 AI 做的事。');

  const mark: ScheduledReply = { workflow_id: workflow.id, name: workflow.name, request: words };
  await waitFor({
    until(signal) {
      // The listener is added before the job starts, so that an abort at any later moment reaches
      // it.
      signal.addEventListener('abort', () => site.services.agent.stopJobs(id));
      return carryOutRequest(site, words, { conversationId: id, metadata: { scheduled_work: mark } });
    },
  });
  const answer = messagesOf(site.tables, id).findLast(isFromAI)?.content ?? '';
  return [[{ json: { 回覆: answer }, from: items[0] }]];
};

/** The practice agent works on the request in a task of the workflow's owner. */
export const aiAssignment: NodeRunner = async ({ site, workflow, nodeName, items, ...work }) => {
  const { agent: agentId, request } = await work.workedOutOnce();
  const words = cellText(request).trim();
  if (!words) throw new NodeFailure('請寫下要 AI 做的事。');
  const id = cellText(agentId);
  // An empty id skips this check and is stored as null below: the task then has no custom agent.
  if (id && !agentsFor(site, workflow.id).some((agent) => agent.id === id))
    throw new NodeFailure('找不到這個 AI Agent，或是它沒有開放給這個工作流。');

  const owned = { creator_id: workflow.ownerId, custom_agent_id: id || null };
  // The task belongs to the owner of the workflow, whoever started the run.
  const { id: conversationId } = createConversation(site, workflow.ownerId, {
    ...owned,
    ...taskColumnsOf(site, owned, {}),
    title: `${workflow.name}：${nodeName}`,
  });
  savePrompt(site, conversationId, workflow.ownerId, { id: randomUUID(), words, assetIds: [] });
  // Handed over before the wait, so that the conversation is known while the agent still works,
  // and also if the job fails.
  work.assignTo(conversationId);

  const outcome = await work.waitFor({
    until(signal) {
      signal.addEventListener('abort', () => site.services.agent.stopJobs(conversationId));
      return carryOutRequest(site, words, { conversationId });
    },
  });
  // `stopped` has to be ruled out along with `done` before `failure` can be read, as both are
  // plain strings.
  if (outcome === 'stopped') throw new NodeFailure('這次委託被停止了。');
  if (outcome !== 'done') throw new NodeFailure(outcome.failure);
  // The conversation was made for this pass, so the last message from the AI belongs to this
  // request. Without one the result is an empty text.
  const answer = messagesOf(site.tables, conversationId).findLast(isFromAI)?.content ?? '';
  return [[{ json: { 結果: answer, conversation_id: conversationId }, from: items[0] }]];
};

/** Has the agent carry out the request, and settles once its job in the conversation has ended. */
function carryOutRequest(site: Site, words: string, request: JobRequest): Promise<Outcome> {
  const { conversationId } = request;
  const { tables, services } = site;
  // Holds unless the job says otherwise, so a job that ends without finishing or failing counts as
  // stopped.
  let outcome: Outcome = 'stopped';
  return new Promise((resolve) => {
    // Listening begins before the job is started, because the end of a very short job would
    // otherwise be missed and the promise would never settle.
    const stopListening = tables.aiRuns.onChange(({ row, was }) => {
      // A change that still has a `row` is not a removal. For a removal, `was` tells whose job
      // ended, and those of other conversations are passed over.
      if (row || was?.conversationId !== conversationId) return;
      stopListening();
      resolve(outcome);
    });
    const job = services.agent.jobFor(words, tables.ai_conversations.get(conversationId)!);
    const followed: Job = {
      ...job,
      // Wraps the work of the job only to note how it ended. The promise is not settled here but
      // in the listener, once the row is gone.
      async run(work) {
        try {
          await job.run(work);
          outcome = 'done';
        } catch (error) {
          if (error instanceof JobFailure) outcome = { failure: error.message };
          // Thrown again so that the agent service still sees the failure and can deal with it as
          // for any other job.
          throw error;
        }
      },
    };
    services.agent.start(followed, request);
  });
}
