/*
 * Handles the requests that start a task, add a message to it, answer its questions and stop its
 * work. Starting and adding a message both check their input first, then save the prompt and start
 * a job, and respond with the saved prompt without waiting for the agent. Answering either wakes
 * the job that is waiting or starts another in its place. Stopping ends the jobs first and
 * corrects the rows afterwards.
 */
import type { ToolApproval } from '@velmora/core/ai-agent/approval/tool-approval';
import { taskEndpoints as endpoints } from '@velmora/core/ai-agent/requests/task-endpoints';
import type { Message } from '@velmora/core/conversation/message';
import { refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { conversationRecord, messageIn, messageRecord, ownConversation } from './conversations/records';
import { createConversation, requireAgent, taskColumnsOf } from './conversations/save-conversation';
import { checkedPrompt, savePrompt, type Prompt } from './conversations/save-message';
import { lostQuestionJob } from './orders/lost-question-job';
import { endLastTurn } from './reply-routes';
import type { AiConversationRow } from './rows';
import { openQuestionOf } from './work/questions';
import { markConversationIdle } from './work/mark-conversation-idle';

const NO_TASK = '這段對話不是任務模式。';

/** The requests of Task Mode, in which nothing streams. */
export const taskRoutes = [
  serve(endpoints.start, ({ person, form }, site) => {
    // The agent, the task columns and the prompt are worked out before anything is created, so an
    // error in one of them leaves no new conversation behind.
    const agent = requireAgent(site, person.id, form.custom_agent_id);
    const task = taskColumnsOf(site, { creator_id: person.id, ...agent }, form);
    const prompt = checkedPrompt(site, person.id, form.message, form);
    const { id } = createConversation(site, person.id, {
      ...agent,
      ...task,
      is_coding: form.is_coding ? 1 : 0,
    });
    const message = savePromptAndStartJob(site, id, prompt, form.time_zone);
    return { data: { conversation: conversationRecord(site.tables, id), user_message: message } };
  }),

  serve(endpoints.saveMessage, ({ person, params, form }, site) => {
    const conversation = ownConversation(site.tables, person.id, params.conversationId);
    const prompt = checkedPrompt(site, person.id, form.content, form);
    if (conversation.mode !== 'task') {
      // A conversation in another mode becomes a task only if the form names a mode.
      if (!form.mode) return refusal(422, NO_TASK);
      const task = taskColumnsOf(site, conversation, form);
      // Comes after the steps that can refuse the request, so a refused message does not end the
      // last turn. It also comes before the patch, so the turn ends while the row still has its
      // old mode.
      endLastTurn(site, conversation.id);
      site.tables.ai_conversations.patch(conversation.id, task);
    }
    return { data: savePromptAndStartJob(site, conversation.id, prompt, form.time_zone) };
  }),

  serve(endpoints.answerToolApproval, ({ person, params, body }, site) => {
    const { agent } = site.services;
    const { id: conversationId } = ownTask(site, person.id, params.conversationId);
    const paused = messageIn(site.tables, conversationId, params.messageId);
    const isApproved = body.decision === 'approve';
    // Throws if the question is already answered or has expired, so a late answer cannot add an
    // allowance below.
    const approval = openQuestionOf(site, paused);
    // Allowances are written before the job is woken, so they are in place when it goes on. A
    // rejection ignores both flags.
    if (isApproved && body.allow_folder) allowFolders(site, person.id, approval);
    if (isApproved && body.allow_site) allowSites(site, person.id, approval);
    // `answer` closes the question in the row even when it returns false, which means that no job
    // was waiting. A new job then has to take over.
    if (!agent.questions.answer(paused.id, { isApproved })) agent.start(lostQuestionJob, { conversationId });
  }),

  serve(endpoints.stopWork, ({ person, params }, site) => {
    const { id, work_folder_id } = ownTask(site, person.id, params.conversationId);
    // Must be read before the jobs are stopped, as the notice is about what was running until
    // then.
    const wasOnComputer = site.services.computers.isWorkingFor(id);
    site.services.agent.stopJobs(id);
    if (work_folder_id) stopBackgroundCommands(site, id, work_folder_id);
    markConversationIdle(site, id);
    site.tables.ai_conversations.patch(id, { task_paused_reason: 'stopped' });
    return { notice: wasOnComputer ? '電腦上做到一半的步驟已經中止，已經做的部分不會復原。' : null };
  }),
];

/**
 * Stops the commands that continue after their step. No job waits for them, so the end of the jobs does not stop them.
 */
function stopBackgroundCommands(
  { run, services }: Site,
  conversationId: string,
  environmentId: string,
): void {
  const step = {
    kind: 'stop_background',
    arguments: { conversation_id: conversationId, all: true },
  } as const;
  // The handler does not wait for this, so the response to the stop request does not depend on how
  // soon the environment reacts.
  run(async () => {
    await services.environments.ask({ ...step, environmentId, conversationId });
  });
}

/**
 * For requests that only make sense in an existing task. Saving a message does its own check,
 * because it may turn a conversation into a task.
 */
function ownTask({ tables }: Site, personId: string, conversationId: string): AiConversationRow {
  const conversation = ownConversation(tables, personId, conversationId);
  if (conversation.mode !== 'task') throw refusal(422, NO_TASK);
  return conversation;
}

/** Each message starts a job of its own, so a question that an earlier job asked stays open. */
function savePromptAndStartJob(
  site: Site,
  conversationId: string,
  prompt: Prompt,
  time_zone?: string | null,
): Message {
  const { agent } = site.services;
  // Read from the table at this point because the caller may just have changed the mode, and the
  // job is chosen from this row.
  const conversation = site.tables.ai_conversations.get(conversationId)!;
  // The prompt is saved before the job starts, because a reply counts the stored characters of the
  // conversation when it opens.
  const row = savePrompt(site, conversationId, conversation.creator_id!, prompt);
  agent.start(agent.jobFor(prompt.words, conversation), { conversationId, time_zone });
  return messageRecord(row);
}

function allowFolders({ tables, time }: Site, personId: string, { requests }: ToolApproval): void {
  for (const { work_folder_id: id = '', folder_allowance: allowance } of requests) {
    // The folder must belong to the person who answers. The column name is built from the
    // allowance, so each allowance needs a column that starts with `allow_`.
    if (allowance && tables.work_folders.get(id)?.user_id === personId)
      tables.work_folders.patch(id, { [`allow_${allowance}`]: 1, updated_at: time() });
  }
}

function allowSites({ tables, time }: Site, personId: string, { requests }: ToolApproval): void {
  for (const { site } of requests) {
    // The lookup runs again for each request, so two requests for the same website in one question
    // add a single row.
    if (site && !tables.siteAllowances.find({ personId, site }))
      tables.siteAllowances.add({ personId, site, createdAt: time() });
  }
}
