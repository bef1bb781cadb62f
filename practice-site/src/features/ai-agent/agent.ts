import { isFromAI } from '@velmora/core/conversation/sender-types';
import type { Site } from '../../kit/site';
import { messagesOf } from './conversations/records';
import { agentOfConversation } from './conversations/save-conversation';
import { modelRunOf } from './agent-directory/models';
import { BUILT_IN_ORDERS } from './orders/built-in-orders';
import { helpJob } from './orders/help-job';
import type { Job, Order } from './orders/order';
import { afterTaskSwitch } from './orders/task-switch';
import type { AiConversationRow } from './rows';
import { createScript, type ScriptControls, type ScriptOptions } from './script/script';
import type { ScriptStep } from './script/script-step';
import { createBusyMarks } from './work/busy-marks';
import { JobFailure } from './work/job-failure';
import { perform } from './work/perform';
import { createQuestions, type Questions } from './work/questions';
import type { ReplyStream } from './work/reply';
import type { JobRequest, Run } from './work/run';
import type { Work } from './work/work';

/** The site's agent, which follows a script: `site.services.agent`. */
export interface Agent {
  /** For tests: the next prompt gets these steps, whatever it says. Several scripts are used in turn. */
  script(steps: ScriptStep[], options?: ScriptOptions): ScriptControls;
  /** Teaches it an order, which is tried before those that it knew. Call it in a feature's `start`. */
  addOrder(order: Order): void;
  orders(): readonly Order[];
  /** Does `prepare` before the first Subtask of each conversation. Call it in a feature's `start`. */
  beforeFirstSubtask(prepare: (work: Work) => Promise<void>): void;

  jobFor(words: string, conversation: AiConversationRow): Job;
  /** Runs a job in the background. Without a stream, its messages reach the clients by the sync alone. */
  start(job: Job, request: JobRequest, stream?: ReplyStream): void;
  /** Stops the job that streams this reply. The stop may arrive before the request that starts the job. */
  stopReply(personId: string, aiClientId: string): void;
  /** Stops a conversation's jobs, or those that `which` picks. Returns how many there were. */
  stopJobs(conversationId: string, which?: (request: JobRequest) => boolean): number;
  questions: Questions;
}

const OPENING = '我是練習用網站的助理，只會照著腳本回答。\n\n';

export function createAgent(site: Site): Agent {
  const { tables } = site;
  const added: Order[] = [];
  const scripts: Job[] = [];
  const runs = new Set<Run>();
  const stoppedEarly = new Set<string>();
  const questions = createQuestions(site);
  const markBusy = createBusyMarks(site);
  let prepare: (work: Work) => Promise<void> = async () => {};
  const orders = () => [...BUILT_IN_ORDERS, ...added];

  function jobFor(typed: string, conversation: AiConversationRow): Job {
    const words = orders().find(({ skill }) => skill && typed === `/${skill.key}`)?.example ?? typed;
    const script = scripts.shift();
    if (script) return script;
    for (const order of [...added.toReversed(), ...BUILT_IN_ORDERS]) {
      const job = order.read(words, conversation);
      if (job) return job;
    }
    return helpJob(words, orders());
  }

  function runOf(job: Job, request: JobRequest): Run {
    const conversation = tables.ai_conversations.get(request.conversationId)!;
    const isTask = conversation.mode === 'task';
    const stopping = new AbortController();
    const hasSpoken = messagesOf(tables, conversation.id).some(isFromAI);
    const subtasks = tables.ai_task_subtasks.where({ conversation_id: conversation.id });
    let prepared = subtasks.length > 0 ? Promise.resolve() : null;
    const openings = job.skipsOpening || hasSpoken ? [] : [OPENING];
    return {
      site,
      request,
      personId: conversation.creator_id!,
      title: job.title,
      isTask,
      modelRun: modelRunOf(agentOfConversation(site, conversation), isTask ? conversation : request),
      signal: AbortSignal.any([stopping.signal, site.closing]),
      stop: () => stopping.abort(),
      questions,
      streamIds: new Set(),
      markBusy: () => markBusy(conversation.id),
      prepare: (work) => (prepared ??= prepare(work)),
      takeOpening: () => openings.pop() ?? '',
    };
  }

  async function carryOut(job: Job, run: Run, stream: ReplyStream | undefined): Promise<void> {
    const { conversationId } = run.request;
    const row = tables.aiRuns.add({ conversationId });
    runs.add(run);
    try {
      if (run.isTask && !stream) {
        tables.ai_conversations.patch(conversationId, {
          task_wake_at: site.time(),
          task_paused_reason: null,
        });
        await site.pause(600, run.signal);
      }
      const { run: body } = job.needsTask && !run.isTask ? afterTaskSwitch(job) : job;
      await perform(
        run,
        async (work) => {
          await work.pause(run.isTask ? 1200 : 300);
          await body(work);
        },
        { stream },
      );
    } catch (error) {
      if (!(error instanceof JobFailure)) throw error;
    } finally {
      runs.delete(run);
      // When the site closes, the row stays, so that the next start can clean up after the job.
      if (!site.closing.aborted) tables.aiRuns.remove(row.id);
    }
  }

  return {
    script(steps, options) {
      const { job, controls } = createScript(steps, options);
      scripts.push(job);
      return controls;
    },
    addOrder: (order) => void added.push(order),
    orders,
    beforeFirstSubtask: (does) => void (prepare = does),
    jobFor,
    questions,

    start(job, request, stream) {
      const run = runOf(job, request);
      if (stream && stoppedEarly.delete(`${run.personId} ${stream.id}`)) run.stop();
      site.run(() => carryOut(job, run, stream));
    },

    stopReply(personId, aiClientId) {
      if (tables.ai_messages.get(aiClientId)) return;
      const run = [...runs].find((each) => each.personId === personId && each.streamIds.has(aiClientId));
      if (run) run.stop();
      else stoppedEarly.add(`${personId} ${aiClientId}`);
    },

    stopJobs(conversationId, which = () => true) {
      const stopped = [...runs].filter(
        ({ request }) => request.conversationId === conversationId && which(request),
      );
      for (const run of stopped) run.stop();
      return stopped.length;
    },
  };
}
