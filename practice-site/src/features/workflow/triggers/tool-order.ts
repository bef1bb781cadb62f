/*
 * Lets an order in the chat run one of the person's workflows as a tool. The words after the
 * order's prefix are compared with the tool names in the workflows the person may edit. The name
 * that fits picks the trigger to start, and whatever follows it becomes the first input. The order
 * then waits for the run to end and says the items of its last turn as JSON.
 */
import { collectionRows } from '@velmora/core/workflow/node-form/rows/collection-rows';
import { textOf } from '@velmora/core/workflow/node-form/held-values';
import type { Site } from '../../../kit/site';
import { JobFailure } from '../../ai-agent/work/job-failure';
import { matching, type Order } from '../../ai-agent/orders/order';
import type { Work } from '../../ai-agent/work/work';
import { AI_TOOL_TRIGGER, TOOL_INPUTS } from '../node-types/trigger-types';
import { startByItself } from '../runs/start-by-itself';
import { outputsOfTurn } from '../runs/stored-outputs';
import { workflowRights } from '../workflow-kind';
import { triggersOf, triggerValues } from './trigger-addresses';

/** The agent uses a workflow of the person as its tool. The words after its name go into its first input. */
export const toolOrder: Order = {
  example: '使用工具：查庫存 潮間帶',
  does: '執行你的工作流裡叫這個名字的「AI 工具」，再說出結果',
  read: matching(/^使用工具[\s:：]+((\S+).*)$/s, (asked, firstWord) => ({
    title: `使用${firstWord}`,
    run: (work) => callTool(work, asked!, firstWord!),
  })),
};

async function callTool(work: Work, asked: string, firstWord: string): Promise<void> {
  const { site } = work;
  const tool = toolNamedIn(site, work.personId, asked);
  // Without a match nobody knows where the name ends, so the message can only quote the first
  // word.
  if (!tool) throw new JobFailure(`你的工作流裡沒有叫「${firstWord}」的 AI 工具。`);
  const { workflow, node, values, toolName } = tool;
  const [input] = collectionRows(values.toolInputs, TOOL_INPUTS);
  // For the tool 查 庫存 and the words 查 庫存 潮間帶, the first 4 characters are cut off and 潮間帶 is left
  // after trimming. A tool without a named first input gets the words under the key input.
  const given = { [textOf(input?.row.name) || 'input']: asked.slice(toolName.length).trim() };

  const use = { name: 'run_workflow', label: toolName, subject: workflow.name, arguments: given };
  const answer = await work.useTool(use, async () => {
    const run = startByItself(site, workflow, node.name, 'ai_tool', given);
    if (!run) return { outcome: 'failed', error: '這一小時的執行次數已經用完了。' };
    await site.services.workflowRuns.ended(run.id);
    // The status is read from the table again, because the run had only just started when
    // startByItself returned it.
    const { status, error } = site.tables.workflowRuns.get(run.id)!;
    if (status !== 'success') return { outcome: 'failed', error: error ?? '工作流停止了。' };
    const last = site.tables.workflowRunTurns.where({ runId: run.id }).at(-1);
    return {
      outcome: 'done',
      result: {
        items: outputsOfTurn(last)
          .flat()
          .map(({ json }) => json),
      },
    };
  });
  await work.say(answer.outcome === 'done' ? JSON.stringify(answer.result.items) : '這個工具沒有做完。');
}

/** The tool with whose name the words begin. Names may contain blanks, so the longest one that fits counts. */
function toolNamedIn(site: Site, personId: string, asked: string) {
  // The blank added on both sides lets a name fit whole words only: 查 fits 查 庫存 but not 查詢. Each
  // whitespace character is replaced by exactly one blank, so the length of the name still tells
  // callTool where to cut the original words.
  return site.tables.workflows
    .all()
    .filter(({ id }) => workflowRights.may(site, personId, id, 'edit'))
    .flatMap((workflow) =>
      triggersOf(workflow, AI_TOOL_TRIGGER).map((node) => {
        const values = triggerValues(node);
        return { workflow, node, values, toolName: textOf(values.toolName).trim() };
      }),
    )
    .filter(({ toolName }) => toolName !== '' && `${asked} `.replace(/\s/g, ' ').startsWith(`${toolName} `))
    .toSorted((one, other) => other.toolName.length - one.toolName.length)
    .at(0);
}
