/*
 * Exercises Task Mode against a site that runs inside the test, from the requests of a client down
 * to the rows they leave behind. Requests return while jobs are still working, so the tests that
 * follow such work wait with `question`, `jobsEnded` or a poll before they read the tables. Where
 * a test needs particular work, it gives it to `agent.script` before sending the message that sets
 * it off.
 */
import { storedToolApproval } from '@velmora/core/ai-agent/approval/tool-approval';
import { replyStreamEndpoints } from '@velmora/core/ai-agent/requests/reply-stream-endpoints';
import {
  answerTaskToolApproval,
  saveTaskMessage,
  stopTaskWork,
} from '@velmora/core/ai-agent/requests/task-requests';
import { call } from '@velmora/core/http/endpoint';
import { expect, test } from 'vitest';
import { eventsOf, openAgent, streamIds } from './testing/open-agent';

/**
 * The `approval` makes the job pause and ask before it carries out the tool. Its `site` is stored
 * with the question, and that is where the route finds the website to allow.
 */
const ASKING = { tool: { name: 'open', approval: { site: 'news.example' } } };

test('on 自動 a task starts in place of a reply, and fills its panel', async () => {
  const { site, begin, contents, jobsEnded } = await openAgent();
  const { id, events } = await begin('示範一個任務', { mode: 'auto', model: 'auto' });
  const { names, named } = await events();
  // Equal names in a row are listed once, so the two conversation events checked below appear here
  // as one.
  expect(names).toEqual(['conversation', 'task_started']);
  expect(named('conversation')).toMatchObject([{ mode: 'chat' }, { mode: 'task', model: 'practice-swift' }]);

  // The stream ended with the start of the task. The Subtasks are worked on without a stream, so
  // only the end of the jobs shows that the rows are final.
  await jobsEnded();
  const { tables } = site;
  expect(tables.ai_task_goals.all().map(({ state }) => state)).toEqual(['done', 'done']);
  expect(tables.ai_task_subtasks.where({ state: 'done' })).toHaveLength(4);
  expect(tables.ai_task_outputs.all()).toMatchObject([{ kind: 'writing' }, { thing_type: 'asset' }]);
  expect(tables.ai_task_context_items.all()).toHaveLength(4);
  expect(tables.ai_conversations.get(id)).toMatchObject({ task_wake_at: null, task_awake_since: null });
  expect(contents(id).at(-1)).toContain('做完了');
});

test('in Chat Mode, an order that needs a task asks to switch to one, and runs after the approval', async () => {
  const { site, http, begin, question, contents, jobsEnded } = await openAgent();
  const { id } = await begin('示範一個任務');
  const { params } = await question(id);
  // The answer opens a second stream in Chat Mode, which needs a reply id of its own because the
  // first reply ended with the question.
  const form = { ...streamIds(), decision: 'approve' as const };
  const { named } = await eventsOf(await call(http, replyStreamEndpoints.toolApproval, { params, form }));
  expect(named('conversation')).toMatchObject([{ mode: 'task' }]);
  await jobsEnded();
  expect(contents(id).at(-1)).toContain('做完了');
  expect(site.tables.ai_conversations.get(id)!.metadata).toBe('{"is_ai_processing":false}');
});

test('a Subtask’s question stays open after a newer message, and its answer can allow the website for good', async () => {
  const { site, http, agent, startTask, question, contents, messages, jobsEnded } = await openAgent();
  agent.script([{ goal: '讀新聞' }, { subtask: '開啟', steps: [ASKING, { say: '讀完了' }] }]);
  const id = await startTask('開始');
  const { params, subtask_id } = await question(id);
  // The job saves the question and moves the Subtask with no await in between, so this state needs
  // no poll once the question is visible.
  expect(site.tables.ai_task_subtasks.get(subtask_id!)!.state).toBe('awaiting_approval');

  agent.script([{ say: '還在等你' }]);
  await saveTaskMessage(http, id, { content: '如何？', clientId: 'later' });
  // `jobsEnded` cannot be used here, as the first job is still waiting for its answer.
  await expect.poll(() => contents(id)).toContain('還在等你');
  site.disturb({ method: 'POST', loseResponse: true, times: 1 });
  const answer = { decision: 'approve', allowWebsite: true } as const;
  // Reads the stored status, which tells that the answer arrived even if its response was lost.
  // Sending the answer again could not succeed, because a question that is no longer pending is
  // refused with a 422.
  const isAnswered = async () =>
    storedToolApproval(messages(id).find((message) => message.id === params.messageId)!)!.status !==
    'pending';
  const outcome = await answerTaskToolApproval(http, id, params.messageId, answer, isAnswered);
  expect(outcome).toMatchObject({ ok: true });
  await jobsEnded();
  expect(contents(id).at(-1)).toBe('讀完了');
  expect(site.tables.siteAllowances.all()).toMatchObject([{ personId: 'lin', site: 'news.example' }]);
});

test('stopping the work leaves nothing running or asking, and the next message goes on', async () => {
  const { site, http, agent, startTask, question, messages, jobsEnded } = await openAgent();
  agent.script([{ subtask: '之後' }, { subtask: '現在', steps: [ASKING, { say: '不該出現' }] }]);
  const id = await startTask('開始');
  await question(id);
  await stopTaskWork(http, id);
  await jobsEnded();
  // Stopping moves each Subtask that has not ended to failed, whichever state it was in.
  expect(site.tables.ai_task_subtasks.all().map(({ state }) => state)).toEqual(['failed', 'failed']);
  expect(storedToolApproval(messages(id).at(-1)!)!.status).toBe('abandoned');
  expect(site.tables.ai_conversations.get(id)!.task_paused_reason).toBe('stopped');

  agent.script([{ subtask: '再試', steps: [{ fail: '做不到' }] }]);
  await saveTaskMessage(http, id, { content: '繼續', clientId: 'later' });
  await jobsEnded();
  // The stop left its reason on the conversation, and a later message has to clear it.
  expect(site.tables.ai_conversations.get(id)!.task_paused_reason).toBeNull();
  expect(messages(id).at(-1)!.content).toBe('做不到');
});

test('a site that was killed during a job tidies up at its next start', async () => {
  // The row in `aiRuns` is what leads the cleanup to this conversation. Without it, the running
  // Subtask would stay as it is, since the cleanup goes through the recorded runs and not through
  // the conversations.
  const { site } = await openAgent({
    data: {
      aiRuns: [{ id: 'run', conversationId: 'c' }],
      ai_conversations: [{ id: 'c', mode: 'task', task_awake_since: '2026-01-01T00:00:00Z' }],
      ai_task_subtasks: [{ id: 's', conversation_id: 'c', state: 'running' }],
    },
  });
  expect(site.tables.ai_conversations.get('c')!.task_awake_since).toBeNull();
  expect(site.tables.ai_task_subtasks.get('s')!.state).toBe('failed');
});

test('an Agent whose replies come from a workflow cannot run a task', async () => {
  const { site, startTask } = await openAgent();
  site.services.agentDirectory.addSource({
    agentsOf: () => [{ id: 'flow', name: '客服', answeredByWorkflow: true }],
  });
  await expect(startTask('開始', { custom_agent_id: 'flow' })).rejects.toThrow('不能使用任務模式');
});
