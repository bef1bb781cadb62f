import { useQueryClient } from '@tanstack/react-query';
import { readBoardAddress } from '@velmora/core/board/board-address';
import { createBoardStores } from '@velmora/hooks/board/board-stores';
import { rowWritesInTurnOf } from '@velmora/hooks/custom-data/row-saves/row-writes-in-turn';
import { useTableList } from '@velmora/hooks/custom-table/use-table-list';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { useLocalMemory } from '@velmora/hooks/platform/platform-context';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useState } from 'react';
import { Navigate, useLocation } from 'react-router';
import { BoardContext, type Board } from './board-context';
import { BoardFrame } from './frame/board-frame';

/** The app's entry. It sends an address that it does not know on to one that it knows. */
export default function BoardApp() {
  const { pathname, search, hash } = useLocation();
  const [visit, setVisit] = useState(0);
  const path = readBoardAddress(pathname);
  if (path.kind === 'none') return null;

  return (
    <>
      {path.kind === 'redirect' && <Navigate replace to={{ pathname: path.to, search, hash }} />}
      {/* Drawn during a redirect too, which would start the visit anew otherwise. */}
      <BoardVisit key={visit} startAnew={() => setVisit(visit + 1)} />
    </>
  );
}

function BoardVisit({ startAnew }: Pick<Board, 'startAnew'>) {
  const services = useWorkspaceServices();
  const environment = {
    http: useHttpClient(),
    queryClient: useQueryClient(),
    tableList: useTableList(),
    memory: useLocalMemory(),
    writesInTurn: rowWritesInTurnOf(usePageServices()),
    currentUser: useWorkspacePage().pageData.currentUser,
    toast: services?.toast,
    isOnline: () => services?.connectivity?.isOnline() ?? true,
  };
  const [board] = useState(() => ({ stores: createBoardStores(environment), startAnew }));
  return (
    <BoardContext value={board}>
      <BoardFrame />
    </BoardContext>
  );
}
