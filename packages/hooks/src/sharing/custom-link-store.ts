import { errorMessage } from '@velmora/core/http/failure-lines';
import { CUSTOM_LINK_FAILED } from '@velmora/core/sharing/share-words';
import type { Timers } from '@velmora/core/time/timers';
import { createTypingPause } from '@velmora/core/workspace/typing-pause';
import { createStore, type StoreApi } from 'zustand/vanilla';

const PAUSE_MS = 500;

/** Saves a trimmed link, or takes the link away for the empty text. Returns what the site stored. */
export type PersistCustomLink = (slug: string) => Promise<string | null>;

export interface CustomLinkState {
  /** The box's text as typed. */
  draft: string;
  /** The link that the site holds, as last known; empty for none. */
  saved: string;
  error: string | null;
}

export interface CustomLink {
  store: StoreApi<CustomLinkState>;
  setDraft(text: string): void;
  /** Starts the pause after which the draft is saved. */
  onInput(): void;
  type(text: string): void;
  save(): void;
  /** Takes a link that was saved outside this box. */
  follow(link: string | null): void;
  /**
   * What a box awaits before it closes: sends what was typed last, and waits for the newest save. Returns false, once
   * for each text, when that save was refused, so that the box can stay open and show why. With nothing typed and
   * nothing out it returns true at once, whatever the draft holds.
   */
  settle(): Promise<boolean>;
}

/** A thing's Custom Link, saved as it is typed. Saves may overlap; the newest that landed wins. */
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
  /** Saves are numbered from 1. `followedAt` is the count of those sent when a link last came from outside. */
  const newest = { sent: 0, landed: 0, refused: 0, followedAt: 0 };
  let lastSent: string | null = (initial ?? '').trim();
  let newestOut: Promise<boolean> | null = null;
  let refusedAtClose: string | null = null;

  function save() {
    pause.stop();
    const text = store.getState().draft.trim();
    if (text === lastSent) return;
    lastSent = text;
    store.setState({ error: null });
    const out = send(text, ++newest.sent).finally(() => {
      if (newestOut === out) newestOut = null;
    });
    newestOut = out;
  }

  async function send(text: string, number: number): Promise<boolean> {
    let saved: string | null;
    try {
      saved = await persist(text);
    } catch (failure) {
      if (number < newest.landed || number < newest.refused) return false;
      newest.refused = number;
      if (lastSent === text) lastSent = null;
      store.setState({ error: errorMessage(failure, CUSTOM_LINK_FAILED) });
      return false;
    }
    if (number < newest.landed) return true;
    newest.landed = number;
    if (number > newest.followedAt) store.setState({ saved: saved ?? '' });
    if (number > newest.refused) store.setState({ error: null });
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
      newest.followedAt = newest.sent;
      lastSent = link.trim();
      // The response to the newest save was lost, but the site has it.
      const isDone = link !== '' && draft.trim() === link;
      store.setState({
        saved: link,
        draft: draft.trim() === saved.trim() ? link : draft,
        ...(isDone && { error: null }),
      });
    },
    async settle() {
      let landed = true;
      pause.flush();
      while (newestOut) {
        landed = await newestOut;
        // The person may have typed on while the save was out.
        pause.flush();
      }
      const { draft } = store.getState();
      // A press on 關閉 leaves the input, which sends a refused text again. That must not keep the box open again.
      if (landed || refusedAtClose === draft) return true;
      refusedAtClose = draft;
      return false;
    },
  };
}
