/*
 * Serves a conversation in Chat Mode: a first message, further replies, repeating the last turn,
 * answering a question, and stopping. The handlers that take a prompt check the form first, then
 * end the previous turn, save the prompt and start the job that the agent finds for its words. The
 * reply travels over an event stream that stays open until it is closed. A conversation that has
 * become a task is refused here, but a prompt or an approval can turn one into a task.
 */
import { asksForTheTaskSwitch } from '@velmora/core/ai-agent/approval/tool-approval-request';
import { replyStreamEndpoints as endpoints } from '@velmora/core/ai-agent/requests/reply-stream-endpoints';
import { deletedByRepeatingTurn, lastPromptIndex } from '@velmora/core/conversation/last-turn';
import { textOrNull } from '@velmora/core/text/text-or-null';
import { eventStream, type EventStream } from '../../kit/event-stream';
import { invalid, refusal } from '../../kit/refusal';
import { serve, type RequestOf } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { metadataOf } from '../conversation/rows';
import {
  conversationRecord,
  messageIn,
  messageRecord,
  messagesOf,
  ownConversation,
} from './conversations/records';
import {
  createConversation,
  requireAgent,
  requireOwnPlaces,
  takesTasks,
  taskColumnsOf,
} from './conversations/save-conversation';
import { checkedPrompt, savePrompt, type Prompt } from './conversations/save-message';
import { lostQuestionJob } from './orders/lost-question-job';
import type { AiConversationRow } from './rows';
import { closeQuestion, openQuestionOf } from './work/questions';
import type { ReplyStream } from './work/reply';
import type { JobRequest } from './work/run';

type SendForm = RequestOf<typeof endpoints.reply>['form'];
type StreamForm = Pick<SendForm, 'draws_tool_approval' | 'model' | 'thinking_level' | 'time_zone'>;

/** The requests of Chat Mode. A prompt is refused before anything is written, or else answered with a stream. */
export const replyRoutes = [
  serve(endpoints.firstMessage, ({ person, form }, site) => {
    const agent = requireAgent(site, person.id, form.custom_agent_id);
    // Checked before `createConversation`, so that a refused prompt leaves no empty conversation
    // behind.
    const prompt = checkedSend(site, person.id, form);
    return answerPrompt(site, createConversation(site, person.id, agent), prompt, form, { isNew: true });
  }),

  serve(endpoints.reply, ({ person, params, form }, site) => {
    const conversation = ownChat(site, person.id, params.conversationId);
    return answerPrompt(site, conversation, checkedSend(site, person.id, form), form, { isNew: false });
  }),

  serve(endpoints.askAgain, ({ person, params, form }, site) => {
    const { tables, services } = site;
    const conversation = ownChat(site, person.id, params.conversationId);
    const asked = messageIn(tables, conversation.id, params.messageId);
    // A function, because the list is read twice: for the check below, and again after
    // `endLastTurn`, so that the deletion works on the messages as they are then.
    const listed = () => messagesOf(tables, conversation.id).map(messageRecord);
    const before = listed();
    // Only the newest prompt can be repeated, since later turns build on the earlier ones.
    if (before[lastPromptIndex(before)]?.id !== asked.id) return refusal(422, '只能重新產生最後一輪的回覆。');
    requireFreeId(site, form.ai_client_id);
    const { client_id, asset_ids } = form;
    // A `client_id` means that the prompt was edited and is saved as a new message. Without one,
    // the stored prompt is asked again and `form.message` is ignored.
    const edit = client_id
      ? checkedPrompt(site, person.id, form.message ?? '', { client_id, asset_ids })
      : null;

    // Everything that can refuse the request stands above, because from here on jobs are stopped
    // and messages are marked as deleted.
    endLastTurn(site, conversation.id);
    for (const id of deletedByRepeatingTurn(listed(), asked.id, edit !== null))
      tables.ai_messages.patch(id, { deleted_at: site.time() });
    const prompt = edit ? savePrompt(site, conversation.id, person.id, edit) : asked;

    return replyStream(form.ai_client_id, (stream) => {
      // Sent only for an edited prompt; a repeated one keeps its existing message.
      if (edit) stream.events.send('user_message', messageRecord(prompt));
      const job = services.agent.jobFor(prompt.content ?? '', conversation);
      services.agent.start(job, jobRequestOf(conversation, form), stream);
    });
  }),

  serve(endpoints.toolApproval, ({ person, params, form }, site) => {
    const { tables, services } = site;
    const conversation = ownChat(site, person.id, params.conversationId);
    const paused = messageIn(tables, conversation.id, params.messageId);
    const isApproved = form.decision === 'approve';
    // Read before the question is answered below, while it is still open. A rejection never
    // switches the conversation.
    const switches = asksForTheTaskSwitch(openQuestionOf(site, paused)) && isApproved;
    requireFreeId(site, form.ai_client_id);
    const { model, thinking_level } = metadataOf(paused);
    // The spread comes first, so the model and thinking level of the paused message win over any
    // in the form.
    const ask = { ...form, model: textOrNull(model), thinking_level: textOrNull(thinking_level) };
    // Must happen before `answer` lets the waiting job go on: that job may at once start the real
    // one, which needs a conversation that is already a task.
    if (switches) tables.ai_conversations.patch(conversation.id, taskColumnsOf(site, conversation, ask));

    return replyStream(form.ai_client_id, (stream) => {
      if (switches) stream.events.send('conversation', conversationRecord(tables, conversation.id));
      // `answer` is false when no job waits for this question. The stream then still needs a job
      // to reply on it, which `lostQuestionJob` provides.
      if (!services.agent.questions.answer(paused.id, { isApproved, stream }))
        services.agent.start(lostQuestionJob, jobRequestOf(conversation, ask), stream);
    });
  }),

  serve(endpoints.stop, ({ person, params }, { services }) =>
    services.agent.stopReply(person.id, params.aiClientId),
  ),
];

function answerPrompt(
  site: Site,
  conversation: AiConversationRow,
  prompt: Prompt,
  form: SendForm,
  { isNew }: { isNew: boolean },
): EventStream {
  const { tables, services } = site;
  const { id } = conversation;
  // Must run before `savePrompt`. It closes the question of the last message, and once the new
  // prompt is saved that would be the prompt itself.
  endLastTurn(site, id);
  const message = messageRecord(savePrompt(site, id, conversation.creator_id!, prompt));
  const job = services.agent.jobFor(prompt.words, conversation);
  const request = jobRequestOf(conversation, form);

  return replyStream(form.ai_client_id, (stream) => {
    const { events } = stream;
    if (isNew) events.send('conversation', conversationRecord(tables, id));
    // Answers in the chat unless all three hold: the form is on auto, the job needs a task, and
    // the conversation can take one. A job that needs a task may thus still get here, for example
    // when the mode is not auto.
    if (form.mode !== 'auto' || !job.needsTask || !takesTasks(site, conversation)) {
      events.send('user_message', message);
      return services.agent.start(job, request, stream);
    }

    // The conversation becomes a task before its job starts, so that the job finds the task's mode
    // and places.
    tables.ai_conversations.patch(id, taskColumnsOf(site, conversation, form));
    services.agent.start(job, request);
    events.send('conversation', conversationRecord(tables, id));
    events.send('task_started', { conversation_id: id, message });
    // The job was started without this stream, so nothing else would close it, and the response
    // would stay open.
    stream.close();
  });
}

/**
 * Must be called when a new prompt arrives. Stops the jobs of the last one, except Scheduled Replies, and cancels its
 * open question.
 */
export function endLastTurn(site: Site, conversationId: string): void {
  // The callback picks the requests to stop: one whose metadata holds `scheduled_work` gives false
  // and goes on.
  site.services.agent.stopJobs(conversationId, (request) => !request.metadata?.scheduled_work);
  const last = messagesOf(site.tables, conversationId).at(-1);
  if (last) closeQuestion(site, last.id, 'abandoned');
}

/** A response that stays open until its reply ends. The reply goes on if the client leaves. */
const replyStream = (id: string, begin: (stream: ReplyStream) => void) =>
  eventStream((events) => new Promise((close) => begin({ id, events, close })));

/**
 * `mayAsk` is true only for the exact string '1', so a client that does not say it can draw
 * approval questions counts as one that cannot.
 */
const jobRequestOf = ({ id }: AiConversationRow, form: StreamForm): JobRequest => ({
  conversationId: id,
  model: form.model,
  thinking_level: form.thinking_level,
  time_zone: form.time_zone,
  mayAsk: form.draws_tool_approval === '1',
});

function ownChat({ tables }: Site, personId: string, conversationId: string): AiConversationRow {
  const conversation = ownConversation(tables, personId, conversationId);
  // The mode can change between two requests, for example after an approved switch, so each
  // handler that loads a conversation checks it here.
  if (conversation.mode === 'task') throw refusal(422, '這段對話已經改用任務模式，請再送一次。');
  return conversation;
}

function checkedSend(site: Site, personId: string, form: SendForm): Prompt {
  requireFreeId(site, form.ai_client_id);
  requireOwnPlaces(site, personId, form);
  return checkedPrompt(site, personId, form.message, form);
}

/**
 * The client chooses the id of the reply. One that already belongs to a message is refused, so
 * that a request sent twice does not start a second reply under it.
 */
function requireFreeId({ tables }: Site, aiClientId: string): void {
  if (tables.ai_messages.get(aiClientId)) throw invalid({ ai_client_id: ['這則回覆已經存在。'] });
}
