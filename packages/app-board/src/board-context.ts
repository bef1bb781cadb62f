/*
 * Carries the visit with its board stores to components. The context starts as null, so useBoard
 * needs a provider above it.
 */
import type { Visit } from '@velmora/app-shared/table-view/addressed-page';
import type { BoardStores } from '@velmora/hooks/board/board-stores';
import { useRequiredContext } from '@velmora/hooks/shared/use-required-context';
import { createContext } from 'react';

export const BoardContext = createContext<Visit<BoardStores> | null>(null);

export const useBoard = () => useRequiredContext(BoardContext, 'BoardApp');
