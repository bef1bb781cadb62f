import { errorMessage } from '@velmora/core/http/failure-lines';
import { CUSTOM_LINK_FAILED } from '@velmora/core/sharing/share-words';
import type { Timers } from '@velmora/core/time/timers';
import { createTypingPause } from '@velmora/core/workspace/typing-pause';
import { createStore, type StoreApi } from 'zustand/vanilla';

const PAUSE_MS = 500;

/** Saves a trimmed link. An empty text removes the link. Returns what the site has stored. */
export type PersistCustomLink = (slug: string) => Promise<string | null>;

export interface CustomLinkState {
  /** The text in the input, as it was typed. */
  draft: string;
  /** The last known link on the site. Empty if there is none. */
  saved: string;
  error: string | null;
}

export interface CustomLink {
  store: StoreApi<CustomLinkState>;
  setDraft(text: string): void;
  /** Saves the draft after a pause. */
  onInput(): void;
  type(text: string): void;
  save(): void;
  /** Applies a link that was saved elsewhere. */
  follow(link: string | null): void;
  /**
   * Must be awaited before the dialog closes. Saves the typed text and waits for the newest save. If that was refused,
   * returns false once for each text, so that the dialog can stay open and show why. If nothing is unsaved, returns
   * true at once.
   */
  settle(): Promise<boolean>;
}

/** The Custom Link of an item, which is saved while the person is typing. */
export function createCustomLinkStore(
  initial: string | null,
  persist: PersistCustomLink,
  onSaved: (saved: string | null) => void,
  timers?: Timers,
): CustomLink {
  const store = createStore<CustomLinkState>(() => ({
    draft: initial ?? '',
    saved: initial ?? '',
    error: null,
  }));
  const pause = createTypingPause<void>(save, { waitMs: PAUSE_MS, timers });
  /** How often a link from elsewhere was applied. The response to a save that was sent before must not replace it. */
  let follows = 0;
  let lastSent: string | null = (initial ?? '').trim();
  let newestSave: Promise<boolean> | null = null;
  let refusedAtClose: string | null = null;

  function save() {
    pause.stop();
    const text = store.getState().draft.trim();
    if (text === lastSent) return;
    lastSent = text;
    store.setState({ error: null });
    const sending = send(text).finally(() => {
      if (newestSave === sending) newestSave = null;
    });
    newestSave = sending;
  }

  async function send(text: string): Promise<boolean> {
    const followsBefore = follows;
    let saved: string | null;
    try {
      saved = await persist(text);
    } catch (failure) {
      if (lastSent === text) lastSent = null;
      store.setState({ error: errorMessage(failure, CUSTOM_LINK_FAILED) });
      return false;
    }
    if (follows === followsBefore) store.setState({ saved: saved ?? '' });
    store.setState({ error: null });
    onSaved(saved);
    return true;
  }

  const setDraft = (draft: string) => store.setState({ draft });
  const onInput = () => pause.typed();

  return {
    store,
    setDraft,
    onInput,
    type(text) {
      setDraft(text);
      onInput();
    },
    save,
    follow(given) {
      const link = given ?? '';
      const { draft, saved } = store.getState();
      if (link === saved) return;
      follows += 1;
      const isUntouched = !newestSave && draft.trim() === lastSent;
      lastSent = link.trim();
      // The response to the newest save was lost, but the site has stored it.
      const isDone = link !== '' && draft.trim() === link;
      store.setState({
        saved: link,
        draft: isUntouched ? link : draft,
        ...(isDone && { error: null }),
      });
    },
    async settle() {
      let isSaved = true;
      pause.flush();
      while (newestSave) {
        isSaved = await newestSave;
        // The person may have continued typing during the save.
        pause.flush();
      }
      const { draft } = store.getState();
      // Clicking 關閉 takes the focus from the input, which sends a refused text again. The dialog must not stay open a
      // second time because of that.
      if (isSaved || refusedAtClose === draft) return true;
      refusedAtClose = draft;
      return false;
    },
  };
}
