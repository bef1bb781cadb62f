/*
 * Teaches the agent two orders: one sets up scheduled work from a sentence, the other says a
 * reminder. They fit together, since the request inside the first example is itself a reminder
 * that the agent reads when the work is due. Setting up describes the schedule in words, asks for
 * approval with them, and creates the work in the current conversation.
 */
import type { Schedule } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-endpoints';
import { cutText } from '@velmora/core/text/cut-text';
import { Refusal } from '../../kit/refusal';
import { code } from '../ai-agent/orders/markdown';
import { matching, type Order } from '../ai-agent/orders/order';
import { JobFailure } from '../ai-agent/work/job-failure';
import type { Work } from '../ai-agent/work/work';
import { timetableOf } from './schedule';
import { createScheduledWork } from './scheduled-work';

/**
 * Captures either an hour and a minute or a count of minutes, then the request. The request must
 * begin with a non-digit; otherwise "每天 09:00" without a request could match as minute 0 with the
 * request "0".
 */
const SCHEDULING = /^排程[\s:：]+(?:每天\s*(\d+)[:：](\d+)|每\s*(\d+)\s*分鐘)[\s,，]*(\D.*)$/s;

export const scheduledWorkOrders: Order[] = [
  {
    example: '排程：每天 09:00 提醒我看今天的工作',
    does: '問過你之後建立排程工作；也可以說「每 5 分鐘」',
    read: matching(SCHEDULING, (hour, minute, count, request) => {
      // Only the "every" form fills `count`. "09:00" becomes hour 9 and minute 0; the pattern sets
      // no upper limit, so 25:70 also gets this far.
      const schedule = count
        ? { mode: 'every', everyCount: Number(count), everyUnit: 'minutes' }
        : { mode: 'daily', atHour: Number(hour), atMinute: Number(minute) };
      const title = '建立排程工作';
      return { title, run: (work) => work.inOneStep(title, (step) => setUp(step, schedule, request)) };
    }),
  },
  {
    example: '提醒我喝水',
    does: '把那句話說一次，適合用在排程工作',
    read: matching(/^提醒我(.+)$/s, (what) => ({
      title: '提醒',
      run: (work) => work.say(`提醒你：${what}`),
    })),
  },
];

async function setUp(work: Work, schedule: Schedule, request: string): Promise<void> {
  const { site, personId, conversationId } = work;
  const timeZone = work.request.time_zone ?? null;
  // Worked out before anything is said, so a schedule that is refused ends the job before the
  // person is asked.
  const words = scheduleWordsOf(schedule, timeZone);
  const name = cutText(request, 20, '…');
  await work.say('我來建立這個排程工作。');
  const { outcome } = await work.useTool(
    {
      name: 'create_scheduled_work',
      label: '建立排程工作',
      subject: words,
      arguments: { name, request, schedule, time_zone: timeZone },
      approval: { reason: `${words}，在這段對話執行「${request}」。` },
    },
    () => {
      const id = createScheduledWork(site, personId, { name, request, schedule, timeZone, conversationId });
      return { outcome: 'done', result: { workflow_id: id } };
    },
  );
  await work.say(outcome === 'done' ? `排好了：${words} ${code(request)}。` : '好，沒有建立排程工作。');
}

function scheduleWordsOf(schedule: Schedule, timeZone: string | null): string {
  try {
    return timetableOf(schedule, timeZone).words;
  } catch (error) {
    // A refusal becomes a job failure with the same message; other errors pass through unchanged.
    throw error instanceof Refusal ? new JobFailure(error.message) : error;
  }
}
