import type { NoteSize } from '@velmora/core/workflow/graph/sticky-notes';
import { createContext, use, type MouseEvent } from 'react';
import type { EdgeCrossingsStore } from './edges/edge-crossings';

/** The actions of the cards and lines of a canvas. */
export interface CanvasActs {
  editable: boolean;
  /** Saves the workflow and runs only this node. */
  onRunNode(name: string): void;
  onToggleDisabled(name: string): void;
  /** Asks for confirmation before the node is deleted. */
  onAskDelete(name: string): void;
  onResizeNote(name: string, size: NoteSize): void;
  onRemoveEdge(edgeId: string): void;
  onEdgeMenu(event: MouseEvent, edgeId: string): void;
}

export const CanvasContext = createContext<CanvasActs | null>(null);

export const useCanvasContext = (): CanvasActs => use(CanvasContext)!;

export const EdgeCrossingsContext = createContext<EdgeCrossingsStore | null>(null);

export const useEdgeCrossings = (): EdgeCrossingsStore => use(EdgeCrossingsContext)!;
