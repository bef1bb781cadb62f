import type { BoardStores } from '@velmora/hooks/board/board-stores';
import { createContext, useContext } from 'react';

export interface Board {
  /** All that this visit of the 看板 holds. */
  stores: BoardStores;
  /** Begins the visit again, for one that could not read its lists. */
  startAnew(): void;
}

export const BoardContext = createContext<Board | null>(null);

export function useBoard(): Board {
  const board = useContext(BoardContext);
  if (!board) throw new Error('This is only drawn inside the 看板.');
  return board;
}
