import { ownValue } from '../../value/own-value';
import type { NodeType, NodeTypeLookup } from '../node-form/node-type';
import { connectionIdOf, handleId } from './canvas-handles';
import type { Point } from './canvas-view';
import { ensureIds } from './node-ids';
import { positionOf } from './node-position';
import { noteLocked } from './sticky-notes';
import { connectionsOf } from './graph-connections';
import { STICKY_NOTE, type GraphNode, type WorkflowGraph } from './workflow-graph';

/** "unknown" is a node whose type is not known, or not loaded yet. */
export type CardKind = 'sticky' | 'unknown' | 'trigger' | 'node';

/** A node in the form that the canvas library needs. */
export interface CanvasCard {
  id: string;
  type: CardKind;
  position: Point;
  data: CardData;
  zIndex: number;
  /** Only set for a sticky note. If undefined, the setting of the canvas applies. */
  draggable?: false | undefined;
}

/** A type and not an interface, because React Flow requires that for the data of a card. */
export type CardData = {
  /** The same object as in the graph. */
  node: GraphNode;
  type: NodeType | undefined;
  /** The pinned data of the node. An empty list counts as pinned. */
  pinned: unknown;
};

/** A connection in the form that the canvas library needs. */
export interface CanvasEdge {
  id: string;
  type: 'graph';
  source: string;
  sourceHandle: string;
  target: string;
  targetHandle: string;
  data: EdgeData;
  zIndex: number;
  /** The accessible name of the connection. */
  ariaLabel: string;
}

export type EdgeData = {
  fromOutput: number;
  toInput: number;
  /** The names of the two nodes. */
  from: string;
  to: string;
};

// The layers from back to front: notes, connections, the connection under the pointer (2), and nodes. Elements that are
// being dragged are above them.
const STICKY_LAYER = 0;
export const CONNECTION_LAYER = 1;
export const NODE_LAYER = 3;

const none = () => undefined;

export function toCanvasNodes(graph: WorkflowGraph, typeOf: NodeTypeLookup = none): CanvasCard[] {
  ensureIds(graph);
  return graph.nodes.map((node) => {
    const type = typeOf(node.type);
    const kind = cardKindOf(node, type);
    const isNote = kind === 'sticky';
    return {
      id: node.id,
      type: kind,
      position: positionOf(node),
      data: { node, type, pinned: ownValue(graph.pinData, node.name) },
      zIndex: isNote ? STICKY_LAYER : NODE_LAYER,
      ...(isNote && { draggable: noteLocked(node) ? false : undefined }),
    };
  });
}

export const connectionName = ({ from, to }: Pick<EdgeData, 'from' | 'to'>) =>
  `從「${from}」到「${to}」的連線`;

/** Leaves out connections to missing nodes, and duplicates. */
export function toCanvasEdges(graph: WorkflowGraph): CanvasEdge[] {
  ensureIds(graph);
  const idOf = new Map(graph.nodes.map(({ name, id }) => [name, id]));
  const edges = new Map<string, CanvasEdge>();
  for (const { from, fromOutput, type, end } of connectionsOf(graph)) {
    const [source, target] = [idOf.get(from), idOf.get(end.node)];
    if (source === undefined || target === undefined) continue;

    const sourceHandle = handleId('outputs', fromOutput, type);
    const targetHandle = handleId('inputs', end.index, type);
    const id = connectionIdOf(source, sourceHandle, target, targetHandle);
    edges.set(id, {
      id,
      type: 'graph',
      source,
      sourceHandle,
      target,
      targetHandle,
      data: { fromOutput, toInput: end.index, from, to: end.node },
      zIndex: CONNECTION_LAYER,
      ariaLabel: connectionName({ from, to: end.node }),
    });
  }
  return [...edges.values()];
}

/** Whether nothing has changed in the card. */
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
 * Updates the cards of the canvas. An unchanged card stays the same object, so that it is not drawn again. A changed
 * one keeps the data that the canvas has added, such as its selection and its measured size.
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
  // Recognised by its name, so that notes are shown correctly before the node types are loaded.
  if (name === STICKY_NOTE) return 'sticky';
  if (!type) return 'unknown';
  return type.group === 'trigger' ? 'trigger' : 'node';
}
