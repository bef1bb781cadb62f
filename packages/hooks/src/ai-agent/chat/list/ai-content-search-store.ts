/*
 * Keeps the hits of a content search in step with the search box and the status filter of the
 * conversation list. A change in the list replaces `newest`, clears the hits and starts the typing
 * pause, after which the first page is requested. `showMore` adds further pages to the same
 * search. Each response is compared with `newest` by identity, so one that belongs to a replaced
 * search has no effect. `start` has to be called before the list is followed, and `dispose` ends
 * that.
 */
import {
  type ContentSearchResult,
  type ContentSearchState,
  contentSearchWords,
  firstPageResult,
  isUnanswered,
  nextPageResult,
  NO_HITS,
} from '@velmora/core/ai-agent/conversation/content-search';
import { searchAiConversationContents } from '@velmora/core/ai-agent/requests/ai-conversation-requests';
import { readWhenOnline } from '@velmora/core/platform/read-when-online';
import { createTypingPause } from '@velmora/core/workspace/typing-pause';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { AiChatParts } from '../ai-chat-parts';
import type { RetryableReader } from '../visit/read-retries';
import type { AiConversationListState } from './ai-conversation-list-store';

export interface AiContentSearchState extends ContentSearchResult, RetryableReader {
  /** The words for which the hits were found. */
  words: string | null;
  state: ContentSearchState;
  start(): void;
  showMore(): Promise<void>;
  dispose(): void;
}

export type AiContentSearchStore = StoreApi<AiContentSearchState>;

type ContentSearchParts = Pick<AiChatParts, 'http' | 'connectivity' | 'timers'>;

interface Search {
  query: string;
  archived: boolean;
}

/** Searches the messages on the site for the words in the list's search box, after a pause in the typing. */
export function createAiContentSearchStore(
  parts: ContentSearchParts,
  list: Pick<StoreApi<Pick<AiConversationListState, 'search' | 'status'>>, 'getState' | 'subscribe'>,
): AiContentSearchStore {
  /** The search whose response is accepted. Responses of other searches are ignored. */
  let newest: Search | null = null;
  // Also tells whether the store is started: while this is null, `needsRetry` returns false.
  let unsubscribe: (() => void) | null = null;

  return createStore<AiContentSearchState>()((set, get) => {
    // Stops the pause first, so that a direct call from `searchNow` is not followed by a second,
    // timed request for the same words.
    const askFirstPage = async () => {
      pause.stop();
      const search = newest;
      if (!search) return;
      const answer = await readSearchPage(parts, search, 1);
      if (search === newest) set(firstPageResult(answer));
    };
    const pause = createTypingPause<void>(() => void askFirstPage(), { timers: parts.timers });

    const followList = () => {
      const query = contentSearchWords(list.getState().search);
      const archived = list.getState().status === 'archived';
      // Typing a space after "abc" gives the same words, so the hits are kept. A search that got
      // no answer passes this check and is tried again even with the same words.
      if (query === newest?.query && archived === newest.archived && !isUnanswered(get().state)) return;
      newest = query === null ? null : { query, archived };
      // "searching" is set before the request, so that the list never says that nothing was found too early.
      set({ ...NO_HITS, words: query, state: newest ? 'searching' : 'idle' });
      if (newest) pause.typed();
      else pause.stop();
    };

    // Clearing `newest` gets `followList` past its check for unchanged words. The pause that it
    // then starts is stopped at once by `askFirstPage`.
    const searchNow = () => {
      newest = null;
      followList();
      return askFirstPage();
    };

    return {
      ...NO_HITS,
      words: null,
      state: 'idle',

      start() {
        unsubscribe?.();
        // The list store also changes when conversations are synced, which must not start a
        // search.
        unsubscribe = list.subscribe(({ search, status }, before) => {
          if (search !== before.search || status !== before.status) followList();
        });
        void searchNow();
      },

      async showMore() {
        const search = newest;
        const { state, hasMore, more, page } = get();
        // Setting "loading" before the request makes this check stop a second call, so that no
        // page is requested twice.
        if (!search || state !== 'answered' || !hasMore || more === 'loading') return;
        set({ more: 'loading' });
        const answer = await readSearchPage(parts, search, page + 1);
        if (search === newest) set(nextPageResult(get().hits, answer));
      },

      needsRetry: () => unsubscribe !== null && (isUnanswered(get().state) || isUnanswered(get().more)),

      async retryRead() {
        // If the first page has no answer, the whole search is repeated. Otherwise `page` still
        // names the last page received, so `showMore` asks for the failed one again.
        if (get().needsRetry()) await (isUnanswered(get().state) ? searchNow() : get().showMore());
      },

      dispose() {
        unsubscribe?.();
        unsubscribe = null;
        // Responses that are still on their way no longer match and are ignored.
        newest = null;
        pause.stop();
      },
    };
  });
}

function readSearchPage({ http, connectivity }: ContentSearchParts, search: Search, page: number) {
  return readWhenOnline(connectivity, () => searchAiConversationContents(http, { ...search, page }));
}
