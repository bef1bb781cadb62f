/*
 * Turns the number of agents that may call a tool into one line of text, or into a hint on how to
 * add one if there are none.
 */
import { noneWords, loadedRead } from '@velmora/core/async/read';
import { useAiToolUsage } from '@velmora/hooks/workflow/node-form/use-ai-tool-usage';
import { StatusText } from '@velmora/ui/form/status-text';
import { ReadLine } from '@velmora/ui/status/read-line';

const NO_AGENTS = noneWords(
  '還沒有 AI Agent 可以呼叫這個工具。先在 ⋯「更多」的「權限」加上 AI Agent，再到那個 AI Agent 的「工具」分頁加入這個工具。',
);

/** Says how many AI Agents may call the tool that the trigger offers. */
export function AiToolUsageLine({ workflowId, nodeId }: { workflowId: string; nodeId: string }) {
  const count = useAiToolUsage(workflowId, nodeId);
  // Undefined is kept apart from 0, so the hint does not appear while there is no count.
  if (count === undefined) return null;
  if (count === 0) return <ReadLine read={loadedRead([])} none={NO_AGENTS} size="xs" />;
  return <StatusText size="xs">{`目前有 ${count} 個 AI Agent 可以呼叫這個工具。`}</StatusText>;
}
