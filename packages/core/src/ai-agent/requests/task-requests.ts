/*
 * Sends a person's changes to a Task Conversation: starting it, adding messages, answering
 * approvals, stopping work and saving settings. Every write passes through `taskOutcomeOf`, so
 * callers get a failed request as an outcome instead of a rejection, while
 * `readTaskBrowserComputer` rejects by itself. Most writes also pass a `look`, which finds out
 * whether a write took effect although its response was lost. The three setting changes share
 * `update`, which does this by reading the conversation again.
 */
import type { Conversation } from '../../conversation/conversation';
import type { Message } from '../../conversation/message';
import type { FindSent } from '../../conversation/requests/message-requests';
import { afterSiteCheck } from '../../http/check-site';
import { call, type CallInput } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { failureOf, siteMessageOf } from '../../http/request-failures';
import { holdsValues } from '../../value/holds-values';
import type { ToolApprovalAnswer } from '../approval/tool-approval';
import { failure, type RequestOutcome } from '../../http/request-outcome';
import { aiConversationEndpoints } from './ai-conversation-endpoints';
import { taskEndpoints } from './task-endpoints';

/** A field that is null is not sent. */
export interface TaskMessage {
  content: string;
  clientId: string;
  assetIds?: string[];
  timeZone?: string | null;
  /** Looks among the synced rows for the message, if the response was lost. */
  findSent?: FindSent;
}

/** The settings of a task. They are sent when the task starts, or when a chat becomes one. */
export interface TaskSettings {
  model?: string | null;
  thinkingLevel?: string | null;
  /**
   * The site knows this as `work_folder_id`, both in the forms and in the change of a
   * conversation.
   */
  environmentId?: string | null;
  browserComputerId?: string | null;
}

export function createTaskConversation(
  http: HttpClient,
  start: TaskMessage & TaskSettings & { agentId?: string | null; isCoding?: boolean },
): Promise<RequestOutcome<{ conversation: Conversation; userMessage: Message }>> {
  return taskOutcomeOf('starting a Task Conversation', async () => {
    const look = afterSiteCheck(http, async () => {
      // Without a `findSent`, this is undefined and the look reports that nothing was found.
      const sent = await start.findSent?.();
      if (!sent) return null;
      // The caller has no id for a conversation that is still being created, so it is taken from
      // the message that was found.
      const params = { conversationId: sent.conversation_id };
      const { data } = await call(http, aiConversationEndpoints.read, { params });
      // This must have the shape of the endpoint's own answer, because the code after the call
      // reads `data` without knowing which of the two it got.
      return { data: { conversation: data, user_message: sent } };
    });
    // The form accepts only '1' for `is_coding`, so an `isCoding` of false becomes undefined
    // rather than '0'.
    const { data } = await call(http, taskEndpoints.start, {
      look,
      form: {
        message: start.content,
        mode: 'task',
        client_id: start.clientId,
        model: start.model,
        thinking_level: start.thinkingLevel,
        custom_agent_id: start.agentId,
        work_folder_id: start.environmentId,
        is_coding: start.isCoding ? '1' : undefined,
        browser_computer_id: start.browserComputerId,
        time_zone: start.timeZone,
        asset_ids: start.assetIds,
      },
    });
    return { conversation: data.conversation, userMessage: data.user_message };
  });
}

export function saveTaskMessage(
  http: HttpClient,
  conversationId: string,
  { switchToTask, ...message }: TaskMessage & { switchToTask?: TaskSettings },
): Promise<RequestOutcome<Message>> {
  return taskOutcomeOf('sending a message of a Task Conversation', async () => {
    const look = afterSiteCheck(http, async () => {
      const sent = await message.findSent?.();
      // The answer of this endpoint is the message alone, so the row that was found is enough and
      // no conversation has to be read.
      return sent ? { data: sent } : null;
    });
    // Without `switchToTask`, the mode and the four settings are undefined and the message goes to
    // the conversation as it is. An empty `switchToTask` object still sends the mode "task", just
    // with no settings.
    const { data } = await call(http, taskEndpoints.saveMessage, {
      look,
      params: { conversationId },
      form: {
        content: message.content,
        client_id: message.clientId,
        time_zone: message.timeZone,
        mode: switchToTask && 'task',
        model: switchToTask?.model,
        thinking_level: switchToTask?.thinkingLevel,
        work_folder_id: switchToTask?.environmentId,
        browser_computer_id: switchToTask?.browserComputerId,
        asset_ids: message.assetIds,
      },
    });
    return data;
  });
}

/** `isAnswered` tells whether the question no longer waits for an answer, in case the response is lost. */
export function answerTaskToolApproval(
  http: HttpClient,
  conversationId: string,
  pausedRowId: string,
  { decision, allowFolder, allowWebsite }: ToolApprovalAnswer,
  isAnswered: () => Promise<boolean>,
): Promise<RequestOutcome<void>> {
  // This endpoint has no answer body, so its `look` gives a plain yes or no instead of rebuilding
  // an answer as the looks above do.
  return taskOutcomeOf('answering a tool approval', () =>
    call(http, taskEndpoints.answerToolApproval, {
      params: { conversationId, messageId: pausedRowId },
      body: { decision, allow_folder: allowFolder, allow_site: allowWebsite },
      look: isAnswered,
    }),
  );
}

/** The value of the result is a notice for the person, or null. */
export function stopTaskWork(
  http: HttpClient,
  conversationId: string,
): Promise<RequestOutcome<string | null>> {
  // No `look` is passed, because the endpoint is marked `again` for a lost response: asking twice
  // to stop leaves the same state.
  return taskOutcomeOf(
    'stopping the work of a Task Conversation',
    async () => (await call(http, taskEndpoints.stopWork, { params: { conversationId } })).notice,
  );
}

/** The new choice takes effect when the agent next starts to work in the conversation. */
export function saveTaskModelChoice(
  http: HttpClient,
  conversationId: string,
  { model, thinking_level }: { model?: string; thinking_level?: string },
): Promise<RequestOutcome<Conversation>> {
  return update(http, conversationId, 'the model', { model, thinking_level });
}

/** An `environmentId` of null removes the Environment. */
export function saveTaskEnvironment(
  http: HttpClient,
  conversationId: string,
  environmentId: string | null,
): Promise<RequestOutcome<Conversation>> {
  // Null has to stay in the body here. Leaving the field out would not tell the site to remove
  // anything.
  return update(http, conversationId, 'the Environment', { work_folder_id: environmentId });
}

/**
 * The id cannot be null, so unlike the Environment, a Browser Computer can be replaced here but
 * not removed.
 */
export function saveTaskBrowserComputer(
  http: HttpClient,
  conversationId: string,
  computerId: string,
): Promise<RequestOutcome<Conversation>> {
  return update(http, conversationId, 'the Browser Computer', { browser_computer_id: computerId });
}

/** Null if the conversation does not exist or has no Browser Computer. Rejects if it could not be read. */
export async function readTaskBrowserComputer(
  http: HttpClient,
  conversationId: string,
): Promise<string | null> {
  try {
    return (await call(http, aiConversationEndpoints.read, { params: { conversationId } })).data
      .browser_computer_id;
  } catch (error) {
    // Only a 404 counts as an absent conversation. If other failures gave null too, a failed read
    // would look like a conversation without a computer.
    if (failureOf(error)?.status === 404) return null;
    throw error;
  }
}

/**
 * Changes only the fields in `body` and returns the whole conversation as the site then has it.
 * `what` is only used in the description of a failure.
 */
function update(
  http: HttpClient,
  conversationId: string,
  what: string,
  body: NonNullable<CallInput<typeof aiConversationEndpoints.update>['body']>,
): Promise<RequestOutcome<Conversation>> {
  const params = { conversationId };
  const look = async () => {
    const answer = await call(http, aiConversationEndpoints.read, { params });
    // If the response to a `thinking_level` of "mid" is lost and the conversation now holds "mid",
    // the change counts as saved and this read serves as its answer. With another value the result
    // is null. It cannot tell which window stored the value, but the wanted state is reached
    // either way.
    return holdsValues(answer.data, body) ? answer : null;
  };
  return taskOutcomeOf(
    `saving ${what} of a Task Conversation`,
    async () => (await call(http, aiConversationEndpoints.update, { params, body, look })).data,
  );
}

/** Like `outcomeOf`, but returns the site's message whatever the status of its refusal. */
async function taskOutcomeOf<Value>(
  description: string,
  request: () => Promise<Value>,
): Promise<RequestOutcome<Value>> {
  try {
    // The `await` must stay inside the `try`. If the promise itself were put in the outcome, its
    // rejection would escape the `catch`, and a failure would be reported as ok.
    return { ok: true, value: await request() };
  } catch (error) {
    const refused = failure(error, description);
    // Takes the refusal that `failure` found, otherwise the site's message, otherwise null. The
    // last step keeps undefined out of the outcome, so callers only need to check for null.
    return { ...refused, refusal: refused.refusal ?? siteMessageOf(error) ?? null };
  }
}
