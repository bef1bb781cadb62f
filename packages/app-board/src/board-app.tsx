/*
 * Wraps the board frame in the addressed page, which receives the context and the function that
 * creates the board's stores.
 */
import { AddressedPage } from '@velmora/app-shared/table-view/addressed-page';
import { createBoardStores } from '@velmora/hooks/board/board-stores';
import { BoardContext } from './board-context';
import { BoardFrame } from './frame/board-frame';

const BoardApp = () => (
  <AddressedPage page="board" context={BoardContext} createStores={createBoardStores}>
    <BoardFrame />
  </AddressedPage>
);

export default BoardApp;
