import { ownValue } from '../../value/own-value';
import type { NodeType, NodeTypeLookup } from '../node-form/node-type';
import { edgeIdOf, handleId } from './canvas-handles';
import type { Point } from './canvas-view';
import { ensureIds } from './node-ids';
import { positionOf } from './node-position';
import {
  edgeRunStateOf,
  nodeRunData,
  type EdgeRunState,
  type NodeRunData,
  type RunStateLookup,
} from './node-run-state';
import { noteLocked } from './sticky-notes';
import { wiresOf } from './wires';
import { STICKY_NOTE, type GraphNode, type WorkflowGraph } from './workflow-graph';

/** "unknown" stands for a node whose type is not known, or not yet. */
export type CardKind = 'sticky' | 'unknown' | 'trigger' | 'node';

/** What the canvas draws for a node. Its keys are those that the canvas library reads. */
export interface CanvasCard {
  id: string;
  type: CardKind;
  position: Point;
  data: CardData;
  zIndex: number;
  /** Only a sticky note has the key. Undefined leaves the answer to the canvas. */
  draggable?: false | undefined;
}

export type CardData = {
  /** The very object that the graph holds. */
  node: GraphNode;
  type: NodeType | undefined;
  /** What is pinned on the node. An empty list counts as pinned. */
  pinned: unknown;
} & NodeRunData;

/** What the canvas draws for a wire. */
export interface CanvasEdge {
  id: string;
  type: 'graph';
  source: string;
  sourceHandle: string;
  target: string;
  targetHandle: string;
  data: EdgeData;
  zIndex: number;
  /** What a screen reader calls the line. */
  ariaLabel: string;
}

export type EdgeData = {
  fromLine: number;
  toInput: number;
  /** The names of the two nodes. */
  from: string;
  to: string;
  state?: EdgeRunState;
};

// From back to front: notes, lines, the line under the pointer (2), cards, and what the pointer lifts above them.
export const STICKY_LAYER = 0;
export const EDGE_LAYER = 1;
export const NODE_LAYER = 3;

const none = () => undefined;

export function toCanvasNodes(
  graph: WorkflowGraph,
  typeOf: NodeTypeLookup = none,
  stateOf: RunStateLookup = none,
): CanvasCard[] {
  ensureIds(graph);
  return graph.nodes.map((node) => {
    const type = typeOf(node.type);
    const kind = cardKindOf(node, type);
    const isNote = kind === 'sticky';
    return {
      id: node.id,
      type: kind,
      position: positionOf(node),
      data: { node, type, pinned: ownValue(graph.pinData, node.name), ...nodeRunData(stateOf(node.name)) },
      zIndex: isNote ? STICKY_LAYER : NODE_LAYER,
      ...(isNote && { draggable: noteLocked(node) ? false : undefined }),
    };
  });
}

/** Leaves out a wire of which an end is missing, and the second of two equal ones. */
export function toCanvasEdges(graph: WorkflowGraph, stateOf: RunStateLookup = none): CanvasEdge[] {
  ensureIds(graph);
  const idOf = new Map(graph.nodes.map(({ name, id }) => [name, id]));
  const edges = new Map<string, CanvasEdge>();
  for (const { from, fromLine, type, end } of wiresOf(graph)) {
    const [source, target] = [idOf.get(from), idOf.get(end.node)];
    if (source === undefined || target === undefined) continue;

    const sourceHandle = handleId('outputs', fromLine, type);
    const targetHandle = handleId('inputs', end.index, type);
    const id = edgeIdOf(source, sourceHandle, target, targetHandle);
    const state = edgeRunStateOf(stateOf(from), stateOf(end.node));
    const data = { fromLine, toInput: end.index, from, to: end.node, ...(state && { state }) };
    edges.set(id, {
      id,
      type: 'graph',
      source,
      sourceHandle,
      target,
      targetHandle,
      data,
      zIndex: EDGE_LAYER,
      ariaLabel: `從「${from}」到「${end.node}」的連線`,
    });
  }
  return [...edges.values()];
}

/** Whether the graph gives the card just as it is shown. */
export function sameCard(shown: CanvasCard, fresh: CanvasCard): boolean {
  return (
    shown.type === fresh.type &&
    shown.position.x === fresh.position.x &&
    shown.position.y === fresh.position.y &&
    shown.zIndex === fresh.zIndex &&
    shown.draggable === fresh.draggable &&
    shown.data.node === fresh.data.node &&
    shown.data.type === fresh.data.type &&
    shown.data.pinned === fresh.data.pinned
  );
}

/**
 * Brings the cards of a canvas in line with those of the graph. An unchanged card stays the same object, so that it is
 * not drawn again. A changed one keeps what the canvas itself added, such as its pick and its measured size.
 */
export function showNodes<Shown extends CanvasCard>(
  shown: readonly Shown[],
  fresh: readonly CanvasCard[],
): (Shown | CanvasCard)[] {
  const shownById = new Map(shown.map((card) => [card.id, card]));
  return fresh.map((card) => {
    const before = shownById.get(card.id);
    if (!before) return card;
    if (sameCard(before, card)) return before;
    const { draggable: _draggable, ...kept } = before;
    return { ...kept, ...card };
  });
}

function cardKindOf({ type: name }: GraphNode, type: NodeType | undefined): CardKind {
  // By its name alone, so that notes are drawn as notes while the node types are being read.
  if (name === STICKY_NOTE) return 'sticky';
  if (!type) return 'unknown';
  return type.group === 'trigger' ? 'trigger' : 'node';
}
