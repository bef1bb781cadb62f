import { useQueryClient } from '@tanstack/react-query';

import type { ListQueryKeeper } from '@velmora/core/list-table/list-query';
import type { ListAddress } from '@velmora/core/list-table/list-requests';

import { listTableControls, type ListTableControls, type OnRowAct } from './list-table-controls';
import { refreshListTable, reloadListTable } from './reload-list-table';
import { useHttpClient } from '../http/http-client-context';
import { type ListTableView, useListAnswer } from './use-list-answer';
import { type RowActQuestion, useRowAct } from './use-row-act';

export interface ListTableState {
  answer: ListTableView;
  controls: ListTableControls;
  act: RowActQuestion;
  retry(): void;
  /** Reads the list again while its rows stay on the screen. */
  refresh(): Promise<void>;
}

/** The state of a mounted List Table. `onAct` is called for actions that the screen handles itself. */
export function useListTable(
  address: ListAddress,
  keeper: ListQueryKeeper,
  onAct?: OnRowAct,
): ListTableState {
  const cache = useQueryClient();
  const http = useHttpClient();
  const answer = useListAnswer(address, keeper.query);
  const act = useRowAct(address);

  return {
    answer,
    controls: listTableControls({ view: answer, keeper, ask: act.ask, onAct }),
    act,
    retry: () => void reloadListTable(cache, address),
    refresh: () => refreshListTable(cache, http, address, keeper.query),
  };
}
