/**
 * A workflow as it is saved, exported and copied. Treat it as frozen: every edit returns a new graph that shares what
 * it did not touch, and the canvas draws only the cards whose node is another object. Keys that are not listed here
 * may stand at every level, and every edit and save carries them along.
 */
export interface WorkflowGraph {
  /** In the order in which they were added, sticky notes included. */
  nodes: readonly GraphNode[];
  /** The wires, by the name of the node that they leave. Names come from people: read them with `ownValue`. */
  connections?: Connections;
  /** Pinned items by the name of their node. */
  pinData?: Readonly<Record<string, unknown>>;
}

export interface GraphNode {
  /** The canvas knows a card by it. A node that was saved without one gets one when it is first drawn. */
  id: string;
  /** Unique in the graph: wires, pins, Expressions and the site know the node by it. Only `renameNode` changes it. */
  name: string;
  /** The name of its `NodeType`. */
  type: string;
  typeVersion?: number;
  /** The top left corner of the card, on the grid of `snap`. */
  position: readonly [x: number, y: number];
  /** The values of the node's form by field key. */
  parameters?: Readonly<Record<string, unknown>>;
  notes?: string;
  disabled?: boolean;
  retryOnFail?: boolean;
  maxTries?: number;
  /** In milliseconds. */
  waitBetweenTries?: number;
  /** What a failure does. Without one, it stops the workflow. */
  onError?: string;
  /** The most passes that the node may make in one run. */
  turnCap?: number;
  executeOnce?: boolean;
  alwaysOutputData?: boolean;
  /** Only in a file: what the credentials of the node are called and of which kind they are. */
  credentials?: Readonly<Record<string, unknown>>;
}

/** Source node, then connection type, then one list of ends for each output line. */
export type Connections = Readonly<Record<string, OutputsByType>>;
export type OutputsByType = Readonly<Record<string, OutputLines>>;
export type OutputLines = readonly (OutputLine | null)[];
export type OutputLine = readonly ConnectionEnd[];

export interface ConnectionEnd {
  /** The name of the node that the wire reaches. */
  node: string;
  type: string;
  /** The input line of that node, counted from 0. */
  index: number;
}

/** The only connection type that this program writes. Wires of other types are drawn as they are. */
export const MAIN = 'main';

/** The node type of a sticky note. */
export const STICKY_NOTE = 'stickyNote';

export const EMPTY_GRAPH: WorkflowGraph = Object.freeze({ nodes: [], connections: {} });

const GRID = 16;

/** Puts a coordinate on the grid. A value halfway between two lines goes to the greater one. */
export function snap(value: number): number {
  // Adding 0 turns -0 into 0, which a saved graph would show as a difference.
  return Math.round(value / GRID) * GRID + 0;
}
