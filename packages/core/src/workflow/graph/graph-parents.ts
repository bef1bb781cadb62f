import { connectionsOf } from './graph-connections';
import { MAIN, type WorkflowGraph } from './workflow-graph';

/** A connection to a node, seen from that node. */
export interface Feeder {
  from: string;
  fromOutput: number;
}

export interface ParentNode {
  name: string;
  /** 1 for a directly connected node, 2 for one before that, and so on by the shortest path. */
  depth: number;
  /** The outputs from which a path leads to the node. */
  outputs: number[];
}

/** The connections to each node, by its name. Some may refer to missing nodes. */
export function feedersOf(graph: WorkflowGraph): Map<string, Feeder[]> {
  const feeders = new Map<string, Feeder[]>();
  for (const { from, fromOutput, end } of mainConnectionsOf(graph)) {
    const feeder = { from, fromOutput };
    const held = feeders.get(end.node);
    if (held) held.push(feeder);
    else feeders.set(end.node, [feeder]);
  }
  return feeders;
}

/** All nodes whose items can reach this one, the nearest first. */
export function parentNodesByDepth(graph: WorkflowGraph, nodeName: string): ParentNode[] {
  const feeders = feedersOf(graph);
  const names = new Set(graph.nodes.map(({ name }) => name));
  const visited = new Map<string, ParentNode>();

  let wave: ParentNode[] = [{ name: nodeName, depth: 0, outputs: [] }];
  while (wave.length > 0) {
    const next: ParentNode[] = [];
    for (const entry of wave) {
      const seen = visited.get(entry.name);
      if (seen) {
        // There is another, longer path from this node. It may begin at a different output.
        seen.outputs.push(...entry.outputs.filter((output) => !seen.outputs.includes(output)));
        continue;
      }
      visited.set(entry.name, entry);
      for (const { from, fromOutput } of feeders.get(entry.name) ?? [])
        if (names.has(from)) next.push({ name: from, depth: entry.depth + 1, outputs: [fromOutput] });
    }
    wave = next;
  }
  visited.delete(nodeName);
  return [...visited.values()];
}

/**
 * The numbers of the inputs to which each node before this one is connected, counted from 1. Empty if only the first
 * input is used.
 */
export function inputNumbersOf(graph: WorkflowGraph, nodeName: string): Map<string, number[]> {
  const numbers = new Map<string, number[]>();
  for (const { from, end } of mainConnectionsOf(graph)) {
    if (end.node !== nodeName) continue;
    const held = numbers.get(from) ?? [];
    if (!held.includes(end.index + 1)) numbers.set(from, [...held, end.index + 1]);
  }
  return [...numbers.values()].some((held) => held.some((number) => number > 1)) ? numbers : new Map();
}

const mainConnectionsOf = (graph: WorkflowGraph) => connectionsOf(graph).filter(({ type }) => type === MAIN);
