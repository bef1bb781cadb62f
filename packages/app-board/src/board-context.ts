import { createVisitContext, useVisit, type Visit } from '@velmora/app-shared/table-view/visit-context';
import type { BoardStores } from '@velmora/hooks/board/board-stores';

export const BoardContext = createVisitContext<BoardStores>();

export const useBoard = (): Visit<BoardStores> => useVisit(BoardContext);
