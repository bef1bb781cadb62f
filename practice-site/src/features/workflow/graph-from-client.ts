import { isDeeperThan } from '@velmora/core/json/is-deeper-than';
import {
  DEEPEST_GRAPH,
  LONGEST_GRAPH_TEXT,
  MOST_NODES,
} from '@velmora/core/workflow/graph-clipboard/check-graph';
import { connectionsOf } from '@velmora/core/workflow/graph/graph-connections';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { refusal } from '../../kit/refusal';

const MOST_CONNECTIONS = 5000;

/** A graph may come out of any file. Ends the request with a 422 for one that is too large or nested too deep. */
export function requireBounded(graph: WorkflowGraph): WorkflowGraph {
  if (graph.nodes.length > MOST_NODES) throw refusal(422, `節點太多了，一個工作流最多 ${MOST_NODES} 個。`);
  if (connectionsOf(graph).length > MOST_CONNECTIONS)
    throw refusal(422, `連線太多了，一個工作流最多 ${MOST_CONNECTIONS} 條。`);
  if (isDeeperThan(DEEPEST_GRAPH, graph)) throw refusal(422, '這個工作流的資料包了太多層，不能儲存。');
  if (JSON.stringify(graph).length > LONGEST_GRAPH_TEXT) throw refusal(422, '這個工作流太大了，最多 20 MB。');
  return graph;
}

/** Deeper values could be neither stored nor sent: writing them as JSON would overflow the stack. */
export const DEEPEST_DATA = 1000;

/** Ends the request with a 422 for data from outside that is nested too deep. */
export function requireShallow(data: unknown): void {
  if (isDeeperThan(DEEPEST_DATA, data)) throw refusal(422, '資料包了太多層。');
}
