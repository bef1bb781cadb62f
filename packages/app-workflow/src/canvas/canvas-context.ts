import type { NoteSize } from '@velmora/core/workflow/graph/sticky-notes';
import { createContext, use, type MouseEvent } from 'react';
import type { ConnectionCrossingsStore } from './connections/connection-crossings';

/** The actions of the cards and connections of a canvas. */
export interface CanvasActs {
  editable: boolean;
  /** Saves the workflow and runs only this node. */
  onRunNode(name: string): void;
  onToggleDisabled(name: string): void;
  /** Asks for confirmation before the node is deleted. */
  onAskDelete(name: string): void;
  onResizeNote(name: string, size: NoteSize): void;
  onRemoveConnection(connectionId: string): void;
  onConnectionMenu(event: MouseEvent, connectionId: string): void;
}

export const CanvasContext = createContext<CanvasActs | null>(null);

export const useCanvasContext = (): CanvasActs => use(CanvasContext)!;

export const ConnectionCrossingsContext = createContext<ConnectionCrossingsStore | null>(null);

export const useConnectionCrossings = (): ConnectionCrossingsStore => use(ConnectionCrossingsContext)!;
