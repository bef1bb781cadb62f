import { TASK_SWITCH_TOOL } from '@velmora/core/ai-agent/approval/tool-approval-request';
import type { Work } from '../work/work';
import { matching, type Job, type Order } from './order';

/** In Chat Mode, a job that needs a task first asks to switch to one, and then runs in it. */
export const afterTaskSwitch = (job: Job): Job => ({
  ...job,
  async run(work) {
    if (await askForTaskSwitch(work))
      work.site.services.agent.start({ ...job, skipsOpening: true }, work.request);
  },
});

export const taskSwitchOrder: Order = {
  example: '改用任務模式',
  does: '先問過你，再把這段對話改成任務',
  read: matching(/^改用任務模式。?$/, () => ({
    title: '改用任務模式',
    async run(work) {
      if (work.conversation().mode === 'task') await work.say('這段對話已經是任務模式了。');
      else await askForTaskSwitch(work);
    },
  })),
};

/**
 * Asks whether the conversation may become a task. The route that takes the person's answer makes the change, because
 * the answer also names the folder and the browser that the task works in.
 */
async function askForTaskSwitch(work: Work): Promise<boolean> {
  await work.say('這件事要在任務模式裡做。');
  const { outcome } = await work.useTool(
    {
      name: TASK_SWITCH_TOOL,
      label: '改用任務模式',
      arguments: {},
      approval: { reason: '任務模式可以使用環境和瀏覽器，並在背景繼續工作。' },
    },
    () => ({ outcome: 'done', result: { mode: 'task' } }),
  );
  await work.say(outcome === 'done' ? '已經改用任務模式。' : '沒有改用任務模式，這件事就先不做。');
  return outcome === 'done';
}
