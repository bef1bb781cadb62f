/*
 * Lets a person start a long-running command by message: the order's pattern picks out the
 * command, and a one-step task starts it through inFolder and reports whether it is still running,
 * with what it has printed so far.
 */
import * as v from 'valibot';
import { taskTitle } from '../ai-agent/orders/folder-orders';
import { inFolder } from '../ai-agent/orders/in-folder';
import { codeBlock } from '../ai-agent/orders/markdown';
import { matching, oneStepTask, type Order } from '../ai-agent/orders/order';
import { resultOf } from '../ai-agent/orders/result-of';
import type { Work } from '../ai-agent/work/work';

const startShape = v.object({ running: v.boolean(), exit_code: v.nullish(v.number()), output: v.string() });

export const backgroundOrder: Order = {
  example: '背景執行 npm run dev',
  does: '啟動一個指令，讓它繼續跑',
  read: matching(/^背景執行[\s:：]+(?:`([^`]+)`|(.+))$/s, (quoted, bare) =>
    oneStepTask(taskTitle('背景執行', quoted || bare), (work) => startInBackground(work, quoted || bare)),
  ),
};

async function startInBackground(work: Work, command: string): Promise<void> {
  await work.say('我來啟動這個指令。');
  const answer = await inFolder(
    work,
    { kind: 'start_background', arguments: { conversation_id: work.conversationId, command } },
    {
      label: '啟動背景指令',
      subject: command,
      needs: { allowance: 'commands', reason: `在背景執行：${command}` },
    },
  );
  const { running, exit_code: exitCode, output } = resultOf(answer, startShape);
  // A command that exits at once is reported with its exit code, or as 未知 when the code is null or
  // absent. Blank output gets no message.
  await work.say(running ? '指令在背景執行中。' : `指令馬上就結束了，結束代碼是 ${exitCode ?? '未知'}。`);
  if (output.trim()) await work.say(codeBlock(output));
}
