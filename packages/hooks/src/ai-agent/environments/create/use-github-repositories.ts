import { skipToken, useInfiniteQuery } from '@tanstack/react-query';
import { readGitHubRepositories } from '@velmora/core/ai-agent/environments/github-accounts';
import { serverMessage } from '@velmora/core/http/failure-lines';
import { mapRead, readOf } from '@velmora/core/async/read';
import { useHttpClient } from '../../../http/http-client-context';

/** The repositories of one of the person's GitHub accounts, read page by page. */
export function useGitHubRepositories(credentialId: string | null, refusedWords: string, online = true) {
  const http = useHttpClient();
  const query = useInfiniteQuery({
    queryKey: ['ai-agent', 'github-repositories', credentialId],
    queryFn:
      credentialId === null
        ? skipToken
        : ({ pageParam }) => readGitHubRepositories(http, credentialId, pageParam),
    initialPageParam: 1,
    getNextPageParam: (last, pages) => (last.more ? pages.length + 1 : undefined),
    enabled: credentialId !== null && online,
  });

  // If only a later page could not be read, the next try reads that one.
  const { data, error, isFetching, isFetchNextPageError } = query;
  const refetch = isFetchNextPageError ? query.fetchNextPage : query.refetch;
  return {
    repositories: mapRead(
      readOf({ data, error, isFetching, refetch }, (reason) => serverMessage(reason, refusedWords)),
      ({ pages }) => pages.flatMap((page) => page.repositories),
    ),
    readMore(): void {
      // If a read is already running, its result is used instead of starting another.
      if (online && query.hasNextPage) void query.fetchNextPage({ cancelRefetch: false });
    },
  };
}
