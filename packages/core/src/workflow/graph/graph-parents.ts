import { wiresOf } from './wires';
import { MAIN, type WorkflowGraph } from './workflow-graph';

/** A wire as the node that it reaches sees it. */
export interface FeederWire {
  from: string;
  fromLine: number;
}

export interface ParentNode {
  name: string;
  /** 1 for a node that is wired straight in, 2 for one that feeds it, and so on by the shortest way. */
  depth: number;
  /** The output lines from which some way leads here. */
  lines: number[];
}

/** The wires that reach each node, by its name. Either end may name a node that the graph lacks. */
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

/** Every node from which items may reach this one, nearest first. */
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
        // A longer way to the same node: it adds the line by which that way leaves.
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
 * The inputs, counted from 1, that each direct feeder reaches. Empty when only the first input is wired: then nobody
 * needs to tell them apart.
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
