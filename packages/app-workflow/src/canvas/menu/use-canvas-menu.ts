/*
 * Remembers which right-click menu is open and builds the actions that its items run. openMenu
 * stores what was clicked, with its point in the window and on the canvas. A chosen item then
 * reads that stored menu, closes it, and acts on the graph, the clipboard or one of the given
 * callbacks. The actions are created once, so they must read the current values through useLatest
 * and not from the first render.
 */
import {
  menuTargets,
  type CanvasMenuHandlers,
  type CanvasMenuTarget,
} from '@velmora/core/workflow/canvas/canvas-menu-rows';
import { dropPosition, newStickyNote } from '@velmora/core/workflow/canvas/new-node';
import type { Point } from '@velmora/core/workflow/graph/canvas-view';
import { positionOf } from '@velmora/core/workflow/graph/node-position';
import { noteLocked } from '@velmora/core/workflow/graph/sticky-notes';
import type { GraphNode } from '@velmora/core/workflow/graph/workflow-graph';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import type { CanvasClipboard } from '@velmora/hooks/workflow/graph/canvas-clipboard';
import type { GraphStore } from '@velmora/hooks/workflow/graph/graph-store';
import type { PinnedData } from '@velmora/hooks/workflow/graph/pinned-data';
import type { TextQuestion } from '@velmora/app-shared/question/use-text-question';
import { useState, type MouseEvent as ReactMouseEvent } from 'react';
import type { CanvasPoints } from '../use-canvas-points';

export interface CanvasMenu {
  on: CanvasMenuTarget;
  /** The point of the window at which it opens. */
  at: Point;
  /** The same point on the canvas. */
  flowAt: Point;
  /** The name of the node or the id of the connection. Empty for the canvas itself. */
  target: string;
}

export interface CanvasMenuParts {
  graph: GraphStore;
  points: CanvasPoints;
  clipboard: CanvasClipboard;
  pins: PinnedData;
  picked: () => string[];
  /** Selects only these nodes. */
  pick: (names: readonly string[]) => void;
  selectAll: () => void;
  toggleDisabled: (name: string) => void;
  setParameters: (name: string, changes: Readonly<Record<string, unknown>>) => void;
  removeConnection: (connectionId: string) => void;
  /** Opens 「新增節點」 for a point of the canvas. */
  openAt: (point: Point) => void;
  tidy: () => void;
  askForText: (question: TextQuestion) => Promise<string | null>;
  onOpenNode: (node: GraphNode) => void;
  showError: (words: string) => void;
}

/**
 * How far a copy is moved right and down from the clicked node. For a node at (100, 200),
 * dropPosition is asked for (164, 264).
 */
const COPY_OFFSET = 64;
/**
 * The canvas counts y downwards, so this is subtracted to put a note above its node: for a node at
 * y 300, the note is at y 140.
 */
const NOTE_ABOVE = 160;

/** The right-click menu of the canvas, and the actions of its items. */
export function useCanvasMenu(parts: CanvasMenuParts) {
  const [menu, setMenu] = useState<CanvasMenu | null>(null);
  const latest = useLatest({ ...parts, menu });
  const [acts] = useState(() => {
    const close = () => setMenu(null);
    /** Returns the handler for an action on the menu's node. It does nothing if the node was deleted since. */
    const onNode = (act: (node: GraphNode, now: CanvasMenuParts) => void) => () => {
      // The menu is split off from the other parts and read before it is closed, because its
      // target is still needed. If no menu is open, the target is undefined and matches no node.
      const { menu: open, ...now } = latest.read();
      close();
      const node = now.graph.getState().graph.nodes.find(({ name }) => name === open?.target);
      if (node) act(node, now);
    };
    // The counterpart of onNode for connections and the empty canvas, where there is no node to
    // look up. The action gets the stored menu itself, for its target or its canvas point, and is
    // skipped if no menu is open.
    const onPlace = (act: (open: CanvasMenu, now: CanvasMenuParts) => void) => () => {
      const { menu: open, ...now } = latest.read();
      close();
      if (open) act(open, now);
    };
    // Duplicate, copy and cut use this to work on the names that menuTargets chooses from the
    // selection and the clicked node.
    const targetsOf = ({ name }: GraphNode, { picked }: CanvasMenuParts) => menuTargets(picked(), name);

    const handlers: CanvasMenuHandlers = {
      node: {
        open: onNode((node, { onOpenNode }) => onOpenNode(node)),
        rename: onNode((node, { graph, askForText }) => void renameNode(node, graph, askForText)),
        duplicate: onNode((node, now) => {
          // The new position is based on the clicked node, even if several nodes are duplicated.
          // What duplicate returns is passed to pick, so the selection moves to the copies.
          const { x, y } = positionOf(node);
          const usedPositions = now.graph.getState().graph.nodes.map(({ position }) => position);
          const at = dropPosition({ x: x + COPY_OFFSET, y: y + COPY_OFFSET }, usedPositions);
          now.pick(now.clipboard.duplicate(targetsOf(node, now), at));
        }),
        copy: onNode((node, now) => void now.clipboard.copy(targetsOf(node, now)).then(now.showError)),
        cut: onNode((node, now) => void now.clipboard.cut(targetsOf(node, now)).then(now.showError)),
        pin: onNode((node, { pins, onOpenNode }) => {
          // Items are pinned in the node's window, where they are visible.
          if (pins.isPinned(node.name)) pins.unpin(node.name);
          else onOpenNode(node);
        }),
        lock: onNode((node, { setParameters }) => setParameters(node.name, { locked: !noteLocked(node) })),
        disable: onNode((node, { toggleDisabled }) => toggleDisabled(node.name)),
        note: onNode((node, { graph }) => {
          const { x, y } = positionOf(node);
          graph.getState().add(newStickyNote({ x, y: y - NOTE_ABOVE }));
        }),
        remove: onNode((node, { graph }) => graph.getState().remove([node.name])),
      },
      connection: {
        insert: onPlace(({ flowAt }, { openAt }) => openAt(flowAt)),
        remove: onPlace(({ target }, { removeConnection }) => removeConnection(target)),
      },
      pane: {
        add: onPlace(({ flowAt }, { openAt }) => openAt(flowAt)),
        note: onPlace(({ flowAt }, { graph }) => void graph.getState().add(newStickyNote(flowAt))),
        selectAll: onPlace((_open, { selectAll }) => selectAll()),
        tidy: onPlace((_open, { tidy }) => tidy()),
      },
    };

    return {
      close,
      handlers,
      openMenu(on: CanvasMenuTarget, event: MouseEvent | ReactMouseEvent, target = '') {
        // Without this, the browser would open its own menu as well.
        event.preventDefault();
        const at = { x: event.clientX, y: event.clientY };
        // The canvas point is calculated now and stored. If it were calculated when an item is
        // chosen, moving or zooming the view in between would give a different place.
        setMenu({ on, at, flowAt: latest.read().points.at(at), target });
      },
    };
  });
  return { ...acts, menu };
}

/**
 * Asks for a new name and applies it if the node is still the same one. The id and the old name
 * must both match, because rename finds the node by its old name. If this node had become B and
 * another one had taken the name A, a check of the name alone would rename the wrong node.
 */
async function renameNode(
  { id, name }: GraphNode,
  graph: GraphStore,
  askForText: CanvasMenuParts['askForText'],
): Promise<void> {
  const answer = await askForText({
    title: '重新命名',
    value: name,
    placeholder: '新的名稱',
    testId: 'node-rename',
  });
  // A null answer or an unchanged name ends here, so the store is not called for nothing.
  if (answer === null || answer === name) return;
  // The node may have been deleted or renamed while the question was open.
  const isThere = graph.getState().graph.nodes.some((node) => node.id === id && node.name === name);
  if (isThere) graph.getState().rename(name, answer);
}
