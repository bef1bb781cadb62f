import { once } from 'node:events';
import { saveEarlierSummary } from '../conversations/earlier-summary';
import { messagesOf } from '../conversations/records';
import type { Job } from '../orders/order';
import { JobFailure } from '../work/job-failure';
import { wasRejected, type Work } from '../work/work';
import type { ScriptStep, TaskStep } from './script-step';

export interface ScriptOptions {
  /** The title for a conversation that has none yet. */
  title?: string;
  /** If it is not given, the steps decide. */
  needsTask?: boolean;
}

export interface ScriptControls {
  /** Resolves when the script has reached this `hold` step. */
  reached(hold: string): Promise<void>;
  /** Lets the script go on after this `hold` step. It may be called before the script gets there. */
  release(hold: string): void;
}

const TASK_STEP_KEYS = ['goal', 'subtask', 'writing', 'thing', 'context'];

/** A job that plays a test's steps, and the controls with which the test waits for a `hold` and releases it. */
export function createScript(
  steps: ScriptStep[],
  { title = '測試的對話', needsTask = steps.some(isTaskStep) }: ScriptOptions = {},
): { job: Job; controls: ScriptControls } {
  const [arrivals, releases] = [createGates(), createGates()];
  const goalIds = new Map<string, string>();
  const subtaskIds = new Map<string, string>();
  let goalId: string | undefined;

  async function hold(name: string, { signal }: Work): Promise<void> {
    arrivals.open(name);
    // Uses a separate signal, so that a script with many holds does not add a listener to the job's signal for each.
    if (!signal.aborted)
      await Promise.race([releases.passed(name), once(AbortSignal.any([signal]), 'abort')]);
    signal.throwIfAborted();
  }

  async function play(list: ScriptStep[], work: Work): Promise<void> {
    for (const step of list) {
      if (isTaskStep(step)) await playTaskStep(step, work);
      else if ('hold' in step) await hold(step.hold, work);
      else if ('tool' in step) {
        const answer = await work.useTool(step.tool, async () => {
          if (step.holdAt) await hold(step.holdAt, work);
          return { outcome: step.fails ? 'failed' : 'done', result: step.result ?? {} };
        });
        if (wasRejected(answer)) return play(step.ifRejected ?? [], work);
      } else playAtOnce(step, work);
    }
  }

  async function playTaskStep(step: TaskStep, work: Work): Promise<void> {
    const { board } = work;
    if ('goal' in step) {
      goalId = goalIds.get(step.goal) ?? board.addGoal(step.goal);
      goalIds.set(step.goal, goalId);
      if (step.state) board.endGoal(goalId, step.state);
    } else if ('subtask' in step) {
      const id = subtaskIds.get(step.subtask) ?? board.plan({ ...step.plan, title: step.subtask, goalId });
      subtaskIds.set(step.subtask, id);
      if (step.steps) await work.carryOut(id, (inner) => play(step.steps!, inner));
    } else if ('writing' in step) board.addWriting({ ...step, title: step.writing, goalId });
    else if ('thing' in step) board.addThing({ ...step, title: step.thing, goalId });
    else board.note(step.kind ?? 'fact', step.context);
  }

  return {
    job: { title, needsTask, skipsOpening: true, run: (work) => play(steps, work) },
    controls: { reached: arrivals.passed, release: releases.open },
  };
}

function playAtOnce(
  step: Exclude<ScriptStep, TaskStep | { hold: string } | { tool: object }>,
  work: Work,
): void {
  const { site, conversationId } = work;
  const reply = work.reply();
  if ('say' in step) reply.emit('text', { text: step.say });
  else if ('think' in step) {
    reply.emit('reasoning', { type: 'start' });
    reply.emit('reasoning', { type: 'delta', content: step.think });
    reply.emit('reasoning', { type: 'end' });
  } else if ('event' in step) reply.emit(step.event, step.data);
  else if ('write' in step) reply.events?.write(step.write);
  else if ('cut' in step) reply.events?.cut();
  else if ('metadata' in step) reply.addMetadata(step.metadata);
  else if ('fail' in step) throw new JobFailure(step.fail);
  else
    saveEarlierSummary(
      site,
      conversationId,
      step.earlierSummary,
      messagesOf(site.tables, conversationId).at(-1),
    );
}

const isTaskStep = (step: ScriptStep): step is TaskStep => TASK_STEP_KEYS.some((key) => key in step);

/** `passed` waits until the gate of that name is opened. An open gate stays open. */
function createGates() {
  const gates = new Map<string, { passed: Promise<void>; open(): void }>();
  const gateOf = (name: string) => {
    let open = () => {};
    const gate = gates.get(name) ?? { passed: new Promise<void>((resolve) => (open = resolve)), open };
    gates.set(name, gate);
    return gate;
  };
  return { passed: (name: string) => gateOf(name).passed, open: (name: string) => gateOf(name).open() };
}
