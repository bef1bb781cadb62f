import { AddressedPage } from '@velmora/app-shared/table-view/addressed-page';
import { useViewPageEnvironment } from '@velmora/app-shared/table-view/use-view-page-environment';
import { createBoardStores } from '@velmora/hooks/board/board-stores';
import { useState } from 'react';
import { BoardContext } from './board-context';
import { BoardFrame } from './frame/board-frame';

export default function BoardApp() {
  const [visit, setVisit] = useState(0);
  return (
    <AddressedPage page="board">
      <BoardVisit key={visit} startAnew={() => setVisit(visit + 1)} />
    </AddressedPage>
  );
}

function BoardVisit({ startAnew }: { startAnew: () => void }) {
  const environment = useViewPageEnvironment();
  const [board] = useState(() => ({ stores: createBoardStores(environment), startAnew }));
  return (
    <BoardContext value={board}>
      <BoardFrame />
    </BoardContext>
  );
}
