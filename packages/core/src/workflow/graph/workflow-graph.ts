/**
 * A workflow in the form in which it is saved, exported and copied. Never change it in place: each edit returns a new
 * graph that shares the unchanged parts, and the canvas only draws nodes again that are different objects. There may be
 * additional keys at every level, which edits and saves keep.
 */
export interface WorkflowGraph {
  /** In the order in which they were added, including sticky notes. */
  nodes: readonly GraphNode[];
  /**
   * The connections by the name of the node from which they come. Read them with `ownValue`, because names come from
   * people.
   */
  connections?: Connections;
  /** The pinned data by the name of the node. */
  pinData?: Readonly<Record<string, unknown>>;
}

export interface GraphNode {
  /** Identifies the card on the canvas. If it is missing, the node gets one when it is first shown. */
  id: string;
  /**
   * Unique within the graph, because connections, pinned data, expressions and the site refer to the node by it. Use
   * `renameNode` to change it.
   */
  name: string;
  /** The name of the node's type. */
  type: string;
  typeVersion?: number;
  /** The top left corner of the card, on the grid. */
  position: readonly [x: number, y: number];
  /** The values of the node's form by the keys of their fields. */
  parameters?: Readonly<Record<string, unknown>>;
  notes?: string;
  disabled?: boolean;
  retryOnFail?: boolean;
  maxTries?: number;
  /** In milliseconds. */
  waitBetweenTries?: number;
  /** What happens if the node fails. If missing, the workflow stops. */
  onError?: string;
  /** The highest number of passes in one run. */
  turnCap?: number;
  executeOnce?: boolean;
  alwaysOutputData?: boolean;
  /** Only in exported files: the names and types of the node's credentials. */
  credentials?: Readonly<Record<string, unknown>>;
}

/** By the name of the node, then by the type of connection. Each output has a list of targets. */
export type Connections = Readonly<Record<string, OutputsByType>>;
export type OutputsByType = Readonly<Record<string, EndsByOutput>>;
export type EndsByOutput = readonly (EndsOfOutput | null)[];
export type EndsOfOutput = readonly ConnectionEnd[];

export interface ConnectionEnd {
  /** The name of the target node. */
  node: string;
  type: string;
  /** The index of its input. */
  index: number;
}

/** The only type of connection that this program creates. Others are shown too. */
export const MAIN = 'main';

/** The node type of a sticky note. */
export const STICKY_NOTE = 'stickyNote';

export const EMPTY_GRAPH: WorkflowGraph = Object.freeze({ nodes: [], connections: {} });

const GRID = 16;

/** Rounds a coordinate to the grid. In the middle between two lines, it is rounded up. */
export function snap(value: number): number {
  // Adding 0 turns -0 into 0, which would otherwise count as a difference.
  return Math.round(value / GRID) * GRID + 0;
}
