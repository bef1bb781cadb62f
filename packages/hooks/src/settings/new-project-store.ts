import { errorMessage } from '@velmora/core/http/failure-lines';
import { newProjectTabOf, type NewProjectTab } from '@velmora/core/settings/new-project-dialog';
import type { NewProjectOutcome, ProjectSearchHit } from '@velmora/core/settings/new-project-requests';
import { BUILD_PROJECT_FAILED, JOIN_PROJECT_FAILED } from '@velmora/core/settings/new-project-words';
import { createStore } from 'zustand/vanilla';

export interface NewProjectState {
  tab: NewProjectTab;
  /** The name of the new project, as it was typed. */
  name: string;
  typedQuery: string;
  /** The text of the last search. */
  query: string;
  /** True once the tab 加入專案 was opened. */
  searchEnabled: boolean;
  /** Stays true after a success, which closes the dialog. */
  busy: boolean;
  error: string;
  /** The name of the project that the person last wanted to create or join. */
  askedFor: string;
  /** The time of the search error that was shown when the person selected a tab. It is then no longer shown. */
  dismissedFailureAt: number;
}

export interface NewProjectStore extends NewProjectState {
  pickTab(word: string, searchFailedAt: number): void;
  typeName(words: string): void;
  typeQuery(words: string): void;
  /** Starts the search for the typed text. Called when the person pauses while typing. */
  settleQuery(words: string): void;
  /** Both functions return null if the request has failed. */
  buildProject(): Promise<NewProjectOutcome | null>;
  joinProject(hit: Pick<ProjectSearchHit, 'id' | 'name'>): Promise<NewProjectOutcome | null>;
}

export interface NewProjectStoreParts {
  build(name: string): Promise<NewProjectOutcome>;
  join(id: string): Promise<NewProjectOutcome>;
}

/** The state of an open 新增專案 dialog. */
export function createNewProjectStore({ build, join }: NewProjectStoreParts) {
  return createStore<NewProjectStore>((set, get) => {
    async function send(askedFor: string, act: () => Promise<NewProjectOutcome>, failure: string) {
      if (get().busy) return null;
      set({ busy: true, error: '', askedFor });
      try {
        return await act();
      } catch (error) {
        set({ busy: false, error: errorMessage(error, failure) });
        return null;
      }
    }

    return {
      tab: 'build',
      name: '',
      typedQuery: '',
      query: '',
      searchEnabled: false,
      busy: false,
      error: '',
      askedFor: '',
      dismissedFailureAt: 0,

      pickTab(word, dismissedFailureAt) {
        const tab = newProjectTabOf(word);
        set({ tab, error: '', dismissedFailureAt, searchEnabled: get().searchEnabled || tab === 'join' });
      },
      typeName: (name) => set({ name }),
      typeQuery: (typedQuery) => set({ typedQuery }),
      settleQuery: (query) => set({ query }),
      async buildProject() {
        const name = get().name.trim();
        return name === '' ? null : send(name, () => build(name), BUILD_PROJECT_FAILED);
      },
      joinProject: ({ id, name }) => send(name, () => join(id), JOIN_PROJECT_FAILED),
    };
  });
}
