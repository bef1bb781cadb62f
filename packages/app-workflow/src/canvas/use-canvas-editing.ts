/*
 * Turns gestures on the canvas into edits of the graph store. The functions are created once and
 * read `editable` and the pending deletion through `latest` at each call, so an old reference
 * still acts on current values. The store is edited by node name, but React Flow reports ids, so
 * drags and new connections are translated first. Deleting takes two steps, with the name held in
 * state between them.
 */
import { readHandle } from '@velmora/core/workflow/graph/canvas-handles';
import { moveNodes } from '@velmora/core/workflow/graph/graph-edits';
import type { NoteSize } from '@velmora/core/workflow/graph/sticky-notes';
import type { GraphNode } from '@velmora/core/workflow/graph/workflow-graph';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import type { GraphStore } from '@velmora/hooks/workflow/graph/graph-store';
import type { Connection } from '@xyflow/react';
import { useState } from 'react';
import { pickCards, type ShownCard, type ShownCardsStore } from './shown-cards';

export interface CanvasEditingParts {
  graph: GraphStore;
  editable: boolean;
  shown: ShownCardsStore;
}

/** Returns the edits of the graph by pointer, keyboard, toolbars and menu. The functions never change. */
export function useCanvasEditing({ graph, editable, shown }: CanvasEditingParts) {
  const [deleting, setDeleting] = useState<string | null>(null);
  const latest = useLatest({ editable, deleting });
  // `graph` and `shown` are captured at the first render, so the caller must pass the same stores
  // for as long as the component is mounted.
  const [acts] = useState(() => {
    // Also serves as the check for editing: a read-only canvas and a missing node both give
    // undefined.
    const nodeOf = (name: string): GraphNode | undefined =>
      latest.read().editable ? graph.getState().graph.nodes.find((node) => node.name === name) : undefined;
    // Merges into the saved parameters, so resizing a note keeps its text and colour.
    const setParameters = (name: string, changes: Readonly<Record<string, unknown>>) => {
      const node = nodeOf(name);
      if (node) graph.getState().update(name, { parameters: { ...node.parameters, ...changes } });
    };

    return {
      selectAll: () => pickCards(shown, () => true),
      setParameters,
      resizeNote: (name: string, { width, height }: NoteSize) => setParameters(name, { width, height }),

      toggleDisabled(name: string) {
        const node = nodeOf(name);
        // A node without the field counts as enabled, so the first toggle gives true.
        if (node) graph.getState().update(name, { disabled: node.disabled !== true });
      },

      removeConnection(connectionId: string) {
        const edge = latest.read().editable && graph.getState().edges.find(({ id }) => id === connectionId);
        if (edge) graph.getState().disconnect({ ...edge.data, type: readHandle(edge.sourceHandle).type });
      },

      askDelete: (name: string) => setDeleting(name),
      cancelDelete: () => setDeleting(null),
      confirmDelete() {
        const name = latest.read().deleting;
        setDeleting(null);
        // The node may have gone, or editing may have ended, since the question was asked.
        if (name !== null && nodeOf(name)) graph.getState().remove([name]);
      },

      /** The position is saved once at the end of a drag, so that one undo reverts the whole drag. */
      onNodeDragStop(_event: unknown, card: ShownCard, cards: readonly ShownCard[]) {
        if (!latest.read().editable) return;
        const { graph: held, edit } = graph.getState();
        const nameOf = new Map(held.nodes.map(({ id, name }) => [id, name]));
        // An empty list means that just `card` moved. Cards whose id has left the graph are
        // skipped.
        const moves = (cards.length > 0 ? cards : [card]).flatMap(({ id, position: { x, y } }) => {
          const name = nameOf.get(id);
          return name === undefined ? [] : [{ name, position: [x, y] as const }];
        });
        if (moves.length > 0) edit(moveNodes(held, moves));
      },

      onConnect({ source, sourceHandle, target, targetHandle }: Connection) {
        if (!latest.read().editable) return;
        const { nodes } = graph.getState().graph;
        const from = nodes.find(({ id }) => id === source)?.name;
        const to = nodes.find(({ id }) => id === target)?.name;
        if (from === undefined || to === undefined) return;
        const [fromOutput, toInput] = [readHandle(sourceHandle).index, readHandle(targetHandle).index];
        graph.getState().connect({ from, fromOutput, to, toInput });
      },
    };
  });
  return { ...acts, deleting };
}
