/*
 * Loads the Command Records of a conversation as cursor pages and flattens them into one list with
 * a single state. Two things cause new reads besides the caller: an interval while work is
 * running, and an effect that compares the joined Subtask states with those it saw last. The key
 * is exported so that other code can invalidate the same query.
 */
import { useInfiniteQuery } from '@tanstack/react-query';
import { hasRunningSubtask } from '@velmora/core/ai-agent/task/subtask-groups';
import { type CommandRecord, isRefused, readCommandRecords } from '@velmora/core/coding/command-records';
import { useEffect, useRef } from 'react';
import { useAiChat, useAiChatStores } from '../../ai-agent/chat/ai-chat-context';
import { useTaskPanel } from '../../ai-agent/chat/visit/visit-store-hooks';

export const COMMAND_RECORDS_READ_SECONDS = 5;

export interface CommandRecordsRead {
  /** "none" means that the person may not read the records. */
  state: 'none' | 'needs_connection' | 'loading' | 'failed' | 'read';
  records: CommandRecord[];
  total: number;
  hasMore: boolean;
  /** Whether the newest `readMore` has failed. */
  moreFailed: boolean;
  readMore(): void;
  readAgain(): void;
}

export const commandRecordsKey = (conversationId: string) =>
  ['coding', 'command-records', conversationId] as const;

/**
 * The Command Records of a conversation, read page by page. They are read repeatedly while a command or a Subtask runs.
 */
export function useCommandRecords(
  conversationId: string,
  { enabled }: { enabled: boolean },
): CommandRecordsRead {
  const { http } = useAiChatStores().parts;
  const online = useAiChat((state) => state.online);
  const isWorking = useTaskPanel((state) => hasRunningSubtask(state.subtasksByGoal));
  // This also changes for a short Subtask that began and ended between two reads.
  const subtaskStates = useTaskPanel((state) =>
    state.subtasksByGoal.flatMap(({ subtasks }) => subtasks.map((subtask) => subtask.state)).join(),
  );
  const reads = enabled && online;

  const query = useInfiniteQuery({
    queryKey: commandRecordsKey(conversationId),
    queryFn: ({ pageParam }) => readCommandRecords(http, conversationId, pageParam),
    initialPageParam: null as string | null,
    getNextPageParam: (last) => last.nextCursor,
    enabled: reads,
    // One running record on any loaded page is enough to poll every 5 × 1000 ms. `false` ends the
    // polling.
    refetchInterval: ({ state }) =>
      (isWorking || (state.data?.pages.some((page) => page.records.some(runs)) ?? false)) &&
      COMMAND_RECORDS_READ_SECONDS * 1000,
  });

  const { data, error, isFetching, hasNextPage, isFetchingNextPage, fetchNextPage, refetch } = query;

  // Starts with the current states, so mounting causes no second read beside the query's own.
  const seenStates = useRef(subtaskStates);
  useEffect(() => {
    // `refetch` ignores `enabled`, so `reads` has to be checked here. The states are noted even
    // when nothing is read.
    if (seenStates.current !== subtaskStates && reads) void refetch();
    seenStates.current = subtaskStates;
  }, [subtaskStates, reads, refetch]);

  const readAgain = () => void refetch();
  // The order matters: a refusal hides even pages that were read before, and being offline hides
  // them too. After that, existing data wins over a later error.
  if (isRefused(error)) return { ...NOTHING, state: 'none' };
  if (!online) return { ...NOTHING, state: 'needs_connection' };
  // A new try after an error shows as `loading`, because `failed` needs the fetch to have ended.
  if (!data) return { ...NOTHING, state: error && !isFetching ? 'failed' : 'loading', readAgain };
  return {
    state: 'read',
    readAgain,
    records: data.pages.flatMap((page) => page.records),
    total: data.pages[0]?.total ?? 0,
    hasMore: hasNextPage,
    moreFailed: query.isFetchNextPageError && !isFetching,
    readMore() {
      if (hasNextPage && !isFetchingNextPage) void fetchNextPage();
    },
  };
}

const NOTHING = { records: [], total: 0, hasMore: false, moreFailed: false, readMore() {}, readAgain() {} };

const runs = (record: CommandRecord) => record.state === 'running';
