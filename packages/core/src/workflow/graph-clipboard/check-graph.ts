import { isDeeperThan } from '../../json/is-deeper-than';
import { isFilledText } from '../../text/is-filled-text';
import { isPlainRecord } from '../../value/is-plain-record';
import { isRecord } from '../../value/is-record';
import { parseExactJson } from '../../json/long-number';
import { endIndexOf } from '../graph/read-graph';
import type {
  ConnectionEnd,
  Connections,
  GraphNode,
  EndsOfOutput,
  EndsByOutput,
  WorkflowGraph,
} from '../graph/workflow-graph';

/** `reason` is a message for the person. */
export type GraphCheck = { ok: true; graph: WorkflowGraph; name?: string } | { ok: false; reason: string };

export const MOST_NODES = 500;

/** The canvas draws all connections, even those outside of the visible area. */
export const MOST_CONNECTIONS = 5000;

/** In UTF-16 code units. */
export const LONGEST_GRAPH_TEXT = 20 * 1024 * 1024;
export const GRAPH_TEXT_TOO_LONG = '這個檔案太大了，最多 20 MB。';

/** Deeper values could neither be compared nor saved, because that would overflow the stack. */
export const DEEPEST_GRAPH = 500;

/** Checks a text that should be a workflow, from a file or the clipboard. */
export function checkGraphText(text: string): GraphCheck {
  if (text.length > LONGEST_GRAPH_TEXT) return refused(GRAPH_TEXT_TOO_LONG);
  let value: unknown;
  try {
    value = parseExactJson(text);
  } catch {
    return refused('這個檔案不是 JSON，讀不出工作流。');
  }
  return checkGraphValue(value);
}

/** Returns a graph that can be shown, edited and saved, or a message with the error. */
export function checkGraphValue(value: unknown): GraphCheck {
  if (!isPlainRecord(value)) return refused('這不是一個工作流，最外層要是一個物件。');
  const { nodes, connections, pinData, name } = value;
  if (!Array.isArray(nodes)) return refused('這個檔案沒有 nodes，看起來不是工作流。');
  if (nodes.length > MOST_NODES) return refused(`節點太多了，一個工作流最多 ${MOST_NODES} 個。`);

  const names = new Set<string>();
  for (const node of nodes as GraphNode[]) {
    const wrong = whatIsWrongWith(node);
    if (wrong !== null) return refused(wrong);
    if (names.has(node.name)) return refused(`節點名稱「${node.name}」重複了，每個節點的名稱要不一樣。`);
    names.add(node.name);
  }

  const read = checkConnections(connections, names);
  if (typeof read === 'string') return refused(read);
  if (connectionCount(read) > MOST_CONNECTIONS)
    return refused(`連線太多了，一個工作流最多 ${MOST_CONNECTIONS} 條。`);
  if (isDeeperThan(DEEPEST_GRAPH, [nodes, connections, pinData]))
    return refused('這個檔案的資料包了太多層，放不進工作流。');

  const graph = {
    nodes: nodes as GraphNode[],
    connections: read,
    ...(isPlainRecord(pinData) && { pinData }),
  };
  return { ok: true, graph, ...(isFilledText(name) && { name }) };
}

/** Why a value is not a valid node, as a message for the person. Null if it is valid. */
function whatIsWrongWith(node: unknown): string | null {
  if (!isPlainRecord(node)) return '這個檔案裡有一個節點不是物件。';
  const { name, type, position, parameters } = node;
  if (!isFilledText(name)) return '這個檔案裡有沒有名稱的節點。每個節點都要有名稱，連線才找得到它。';
  if (!isFilledText(type)) return `節點「${name}」沒有型別（type）。`;
  if (!Array.isArray(position) || position.length !== 2 || !position.every(Number.isFinite))
    return `節點「${name}」沒有位置（position）。`;
  // A workflow with such a node could be saved, but not opened again.
  if ((parameters ?? null) !== null && !isRecord(parameters))
    return `節點「${name}」的設定（parameters）壞了。`;
  return null;
}

/** Sites may write an empty record as an empty list. */
const isEmptyList = (value: unknown) => Array.isArray(value) && value.length === 0;

/** Returns the connections with numeric indexes, or a message with the error. */
export function checkConnections(value: unknown, names: ReadonlySet<string>): Connections | string {
  if ((value ?? null) === null || isEmptyList(value)) return {};
  if (!isPlainRecord(value)) return '這個檔案的 connections 壞了，它要是一個物件。';

  const sources: [string, Connections[string]][] = [];
  for (const [source, byType] of Object.entries(value)) {
    if (!names.has(source)) return `有一條連線是從「${source}」出來的，但檔案裡沒有這個節點。`;
    if (isEmptyList(byType)) continue;
    if (!isPlainRecord(byType)) return brokenConnections(source);
    const types: [string, EndsByOutput][] = [];
    for (const [type, held] of Object.entries(byType)) {
      const outputs = checkOutputs(source, held, names);
      if (typeof outputs === 'string') return outputs;
      types.push([type, outputs]);
    }
    sources.push([source, Object.fromEntries(types)]);
  }
  // Unlike an assignment, this also works for a node with the name "__proto__".
  return Object.fromEntries(sources);
}

/** Returns the outputs of one node with numeric indexes, or a message with the error. */
export function checkOutputs(
  source: string,
  value: unknown,
  names: ReadonlySet<string>,
): EndsByOutput | string {
  if (!Array.isArray(value)) return brokenConnections(source);
  const outputs: (EndsOfOutput | null)[] = [];
  for (const output of value as unknown[]) {
    if (output !== null && !Array.isArray(output)) return brokenConnections(source);
    const ends: ConnectionEnd[] = [];
    for (const end of (output ?? []) as unknown[]) {
      if (!isPlainRecord(end) || typeof end.node !== 'string') return brokenConnections(source);
      const index = endIndexOf(end.index);
      if (index === null || index < 0) return brokenConnections(source);
      if (!names.has(end.node)) return `有一條連線指向「${end.node}」，但檔案裡沒有這個節點。`;
      ends.push({ ...end, index } as ConnectionEnd);
    }
    outputs.push(output && ends);
  }
  return outputs;
}

const connectionCount = (connections: Connections) =>
  Object.values(connections)
    .flatMap((byType) => Object.values(byType).flat())
    .reduce((sum, output) => sum + (output?.length ?? 0), 0);

const refused = (reason: string): GraphCheck => ({ ok: false, reason });

const brokenConnections = (source: string) => `節點「${source}」的連線壞了。`;
