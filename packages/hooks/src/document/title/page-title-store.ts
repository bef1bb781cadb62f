import { parsePageTime } from '@velmora/core/document/page-time';
import { logError } from '@velmora/core/http/log-error';
import { ALWAYS_ONLINE } from '@velmora/core/platform/always-online';
import { createDebouncedSave } from '@velmora/core/save/debounced-save';
import type { Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { BackgroundSender } from '../../live-body/background-sender';

const RENAME_WAIT_MS = 600;

export type OnRenamed = (title: string, pageId: string, editedAt: string | null) => void;

/**
 * The titles that are shown or still being saved, by the page's id. A page that is opened again while its title is being
 * saved goes on with the same store.
 */
export type PageTitles = Map<string, PageTitleStore>;

export interface PageTitleState {
  draft: string;
  /** The last rename if it has failed. Unless the site has refused it, it is repeated. */
  renameFailure: { title: string; error: unknown } | null;
  edited(text: string): void;
  /** Sets text from an unfinished composition of an input method. It is shown, but not sent. */
  composing(text: string): void;
  dropComposition(): void;
  /**
   * Must be called when the input loses the focus. An empty title is never sent, so the site's title is shown again, once
   * the earlier ones have been saved.
   */
  left(): void;
  /** Changes the title without planning a save. */
  setDraft(text: string): void;
  schedule(): void;
  sendWaitingRename(): Promise<void>;
  /**
   * Whether the typed title may be lost if the window is closed now, because its request has failed or must wait for
   * another one.
   */
  renameMayBeLost(): boolean;
  /** Whether the site may lack a title that was typed. */
  renameIsUnsent(): boolean;
  showRestored(title: string): void;
  /** Shows a colleague's title if the person has not typed anything else. Must be called with each row of the page. */
  followRow(title: string, updatedAt: string | null): void;
  /** Must be called when the page is shown. The store may have been created with the parts of an earlier opening. */
  opened(parts: PageTitleParts): void;
  /** Sends the waiting title, and repeats that until the site has accepted or refused it. */
  closed(): void;
}

export type PageTitleStore = StoreApi<PageTitleState>;

export interface PageTitleParts {
  pageId: string;
  savedTitle(): string;
  /** Returns the time at which the page was changed. */
  rename(pageId: string, title: string): Promise<string | null>;
  onRenamed: OnRenamed;
  titles: PageTitles;
  /** Sends renames that could not be sent before the page was closed. */
  backgroundSender: BackgroundSender;
  /** Called if the site refuses the title for good after the page was closed. */
  onTitleLost?(error: unknown, title: string): void;
  timers?: Pick<Timers, 'after'>;
}

/**
 * The title input of the open page. The typed title is compared with the one that was last sent, and not with the row,
 * which may contain a colleague's title or not yet the newest one.
 */
export function pageTitleOf(firstParts: PageTitleParts): PageTitleStore {
  const { pageId, titles, backgroundSender, timers } = firstParts;
  const held = titles.get(pageId);
  if (held) return held;

  let parts = firstParts;
  let isOpen = false;
  /** Null if the title of the site is unknown, because a request has failed or may overwrite a restored title. */
  let lastSent: string | null = parts.savedTitle().trim();
  let beforeComposition: string | null = null;
  /** The time of the newest row, and the titles that were replaced from here. Older rows may arrive late. */
  let newestRowAt = -Infinity;
  const replaced = new Set<string>();
  // The site only stores whole seconds.
  const secondOf = (time: string | null) => Math.floor((parsePageTime(time) ?? 0) / 1000) * 1000;

  async function rename(title: string): Promise<string> {
    const editedAt = await parts.rename(pageId, title);
    // If the response was slow, a colleague may have renamed the page since. If both titles were saved in the same
    // second, theirs may also be the older one. The row with our title then arrives later.
    const rowTitle = parts.savedTitle();
    const isRowNewer = editedAt !== null && newestRowAt >= secondOf(editedAt) && !replaced.has(rowTitle);
    const titleNow = isRowNewer ? rowTitle : title;
    if (titleNow === title) parts.onRenamed(title, pageId, editedAt);
    else if (store.getState().draft.trim() === title) setDraft(titleNow);
    return titleNow;
  }

  const saves = createDebouncedSave<{ title: string }>({
    async send({ title: words = '' }) {
      // An empty title is never sent. If an earlier title could not be saved, that is sent again instead.
      const title = words.trim() || store.getState().renameFailure?.title;
      if (!title || title === lastSent) return;
      lastSent = title;
      replaced.add(parts.savedTitle()).delete(title);
      try {
        const titleNow = await rename(title);
        if (lastSent === title) lastSent = titleNow;
        store.setState({ renameFailure: null });
      } catch (error) {
        logError('Failed to rename the page', error);
        // Another title was restored meanwhile.
        if (lastSent !== title) return;
        lastSent = null;
        store.setState({ renameFailure: { title, error } });
        throw error;
      }
    },
    mayStart: () => !backgroundSender.hasSignedOut(),
    connection: ALWAYS_ONLINE,
    timers,
    unsavedWork: null,
  });
  const isSending = () => saves.store.getState().state === 'saving';

  async function sendRest(): Promise<void> {
    await saves.flush();
    const { renameFailure } = store.getState();
    if (renameFailure) throw renameFailure.error;
    if (!isOpen && !saves.isUnsent()) titles.delete(pageId);
  }

  function refused(error: unknown): void {
    // An open page says so itself.
    if (isOpen) return;
    titles.delete(pageId);
    parts.onTitleLost?.(error, store.getState().renameFailure!.title);
  }

  const typedTitle = () => (beforeComposition ?? store.getState().draft).trim();

  function setDraft(draft: string): void {
    beforeComposition = null;
    store.setState({ draft });
  }

  const store: PageTitleStore = createStore<PageTitleState>()((set, get) => ({
    draft: parts.savedTitle(),
    renameFailure: null,

    edited(text) {
      setDraft(text);
      get().schedule();
    },

    composing(text) {
      beforeComposition ??= get().draft;
      set({ draft: text });
      saves.queue({}, RENAME_WAIT_MS);
    },

    dropComposition() {
      if (beforeComposition !== null) setDraft(beforeComposition);
    },

    left() {
      if (get().draft.trim()) return;
      void saves.flush().then(() => {
        const { draft, renameFailure, showRestored } = get();
        if (!draft.trim() && !renameFailure && !saves.isUnsent()) showRestored(parts.savedTitle());
      });
    },

    setDraft,
    schedule: () => saves.queue({ title: get().draft }, RENAME_WAIT_MS),
    sendWaitingRename: saves.flush,
    renameMayBeLost: () => get().renameFailure !== null || (isSending() && typedTitle() !== lastSent),
    renameIsUnsent: saves.isUnsent,

    showRestored(title) {
      saves.forget();
      set({ renameFailure: null });
      lastSent = isSending() ? null : title.trim();
      // The running request may overwrite this title, so it must be sent again afterwards.
      if (isSending()) saves.queue({ title }, 0);
      replaced.add(parts.savedTitle()).delete(title);
      setDraft(title);
    },

    followRow(title, updatedAt) {
      const at = secondOf(updatedAt);
      const isOld = at < newestRowAt || (at === newestRowAt && replaced.has(title));
      newestRowAt = Math.max(newestRowAt, at);
      // Only the response tells whether this title or the one that is being sent is the newer one.
      if (isOld || isSending()) return;

      if (title.trim() === get().draft.trim()) return;
      const isTyped = beforeComposition !== null || saves.isUnsent() || typedTitle() !== lastSent;
      // The person may be typing the title again that was sent last. Now it must be sent once more.
      if (isTyped) return void (lastSent = null);
      lastSent = title.trim();
      setDraft(title);
    },

    opened(newParts) {
      parts = newParts;
      isOpen = true;
      titles.set(pageId, store);
    },

    closed() {
      isOpen = false;
      const queueName = `page-title:${pageId}`;
      backgroundSender.sendLater({ queueName, send: sendRest, onRefused: refused, replaceable: true });
    },
  }));

  return store;
}
