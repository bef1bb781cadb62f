/*
 * Reads one list for the current query through the query cache, and passes the state of that read
 * to `listAnswerView`, together with the last answer from the same address. Another query has its
 * own cache entry, so its data may be missing at first.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';

import type { ListAnswer, ListPage, ListPlan } from '@velmora/core/list-table/list-answer';
import type { ListQuery } from '@velmora/core/list-table/list-query';
import { type ListAddress, readList } from '@velmora/core/list-table/list-requests';

import { useHttpClient } from '../http/http-client-context';
import { listAnswerView, type ListAnswerView } from '../shared/list-answer-view';
import { listTableKey } from './reload-list-table';

export type ListTableView = ListAnswerView<ListPlan, ListPage>;

/**
 * Keeps the last response, so that the filters stay visible while the list is read with another query, or if that has
 * failed.
 */
export function useListAnswer(address: ListAddress, query: ListQuery): ListTableView {
  const http = useHttpClient();
  const { data, error, isFetching } = useQuery({
    queryKey: [...listTableKey(address), query],
    queryFn: ({ signal }) => readList(http, address, query, signal),
  });

  // The address is stored too, so that an answer is not shown for another list when `address`
  // changes.
  const [last, setLast] = useState<{ address: ListAddress; answer: ListAnswer } | null>(null);
  // Set during the render, so React renders again at once. The identity check ends this, because
  // `data` is then `last.answer`.
  if (data && data !== last?.answer) setLast({ address, answer: data });

  return listAnswerView<ListPlan, ListPage>(
    { data, error, isFetching },
    last?.address === address ? last.answer : null,
  );
}
