/*
 * Lists the workflows that can be added to one conversation, as a store built on the shared typed
 * search. `load` runs that search with an empty text, and typed words go through the same read,
 * always for the conversation given at creation.
 */
import {
  readWorkflowCandidates,
  type WorkflowCandidate,
} from '@velmora/core/conversation/requests/conversation-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createTypedSearch, type TypedSearchState } from '../../form/typed-search';

export interface WorkflowCandidatePickerState extends TypedSearchState<readonly WorkflowCandidate[]> {
  load: () => Promise<void>;
}

export type WorkflowCandidatePicker = StoreApi<WorkflowCandidatePickerState>;

/** The workflows that the admin of a group can add to it. */
export function createWorkflowCandidatePicker(
  http: HttpClient,
  conversationId: string,
): WorkflowCandidatePicker {
  return createStore<WorkflowCandidatePickerState>()((set) => {
    const { state, search } = createTypedSearch({
      // The rows are in the `data` of the response, and nothing else of it is kept.
      read: async (words) => (await readWorkflowCandidates(http, conversationId, words)).data,
      failedWords: '讀不到可以加入的工作流，請再試一次。',
      set,
    });
    return { ...state, load: () => search('') };
  });
}
