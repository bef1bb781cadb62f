import { wiresOf } from './wires';
import { MAIN, type WorkflowGraph } from './workflow-graph';

/** A connection to a node, seen from that node. */
export interface FeederWire {
  from: string;
  fromLine: number;
}

export interface ParentNode {
  name: string;
  /** 1 for a directly connected node, 2 for one before that, and so on by the shortest path. */
  depth: number;
  /** The output lines from which a path leads to the node. */
  lines: number[];
}

/** The connections to each node, by its name. Some may refer to missing nodes. */
export function feedersOf(graph: WorkflowGraph): Map<string, FeederWire[]> {
  const feeders = new Map<string, FeederWire[]>();
  for (const { from, fromLine, end } of mainWiresOf(graph)) {
    const wire = { from, fromLine };
    const held = feeders.get(end.node);
    if (held) held.push(wire);
    else feeders.set(end.node, [wire]);
  }
  return feeders;
}

/** All nodes whose items can reach this one, the nearest first. */
export function parentNodesByDepth(graph: WorkflowGraph, nodeName: string): ParentNode[] {
  const feeders = feedersOf(graph);
  const names = new Set(graph.nodes.map(({ name }) => name));
  const visited = new Map<string, ParentNode>();

  let wave: ParentNode[] = [{ name: nodeName, depth: 0, lines: [] }];
  while (wave.length > 0) {
    const next: ParentNode[] = [];
    for (const entry of wave) {
      const seen = visited.get(entry.name);
      if (seen) {
        // There is another, longer path from this node. It may begin at a different output line.
        seen.lines.push(...entry.lines.filter((line) => !seen.lines.includes(line)));
        continue;
      }
      visited.set(entry.name, entry);
      for (const { from, fromLine } of feeders.get(entry.name) ?? [])
        if (names.has(from)) next.push({ name: from, depth: entry.depth + 1, lines: [fromLine] });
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
  for (const { from, end } of mainWiresOf(graph)) {
    if (end.node !== nodeName) continue;
    const held = numbers.get(from) ?? [];
    if (!held.includes(end.index + 1)) numbers.set(from, [...held, end.index + 1]);
  }
  return [...numbers.values()].some((held) => held.some((number) => number > 1)) ? numbers : new Map();
}

const mainWiresOf = (graph: WorkflowGraph) => wiresOf(graph).filter(({ type }) => type === MAIN);
