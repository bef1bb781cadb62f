import type { Employee } from '@velmora/core/conversation/conversation';
import { readEmployees } from '@velmora/core/conversation/requests/conversation-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createTypedSearch, type TypedSearchState } from '../../form/typed-search';

export interface ParticipantPickerState extends TypedSearchState<readonly Employee[]> {
  /** Reads the first people, including the selected ones. */
  load: (selectedIds: readonly string[]) => Promise<void>;
  /** Later reads include these people, whatever is typed, so that selected people stay visible. */
  keepSelected: (selectedIds: readonly string[]) => void;
}

export type ParticipantPicker = StoreApi<ParticipantPickerState>;

/** The people that a dialog shows. The dialog itself stores which of them are selected. */
export function createParticipantPicker(http: HttpClient, timers?: Pick<Timers, 'after'>): ParticipantPicker {
  let includeIds: readonly string[] = [];

  return createStore<ParticipantPickerState>()((set) => {
    const { state, search } = createTypedSearch({
      read: (words) => readEmployees(http, { search: words, includeIds }),
      failedWords: '讀不到員工，請再試一次。',
      set,
      timers,
    });
    return {
      ...state,
      load(selectedIds) {
        includeIds = selectedIds;
        return search('');
      },
      keepSelected(selectedIds) {
        includeIds = selectedIds;
      },
    };
  });
}
