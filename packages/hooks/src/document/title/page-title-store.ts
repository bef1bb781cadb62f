import { parsePageTime } from '@velmora/core/document/page-time';
import { isRetryable } from '@velmora/core/http/is-retryable';
import { logError } from '@velmora/core/http/log-error';
import { ALWAYS_ONLINE } from '@velmora/core/platform/always-online';
import { createDebouncedSave } from '@velmora/core/save/debounced-save';
import type { Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { BackgroundSender } from '../../live-body/background-sender';

const RENAME_WAIT_MS = 600;

export type OnRenamed = (title: string, pageId: string, editedAt: string | null) => void;

/**
 * The titles that are being saved, by the page's id. If a page is opened again before its row has the new title, it
 * starts with that.
 */
export type PendingRenames = Map<string, { title: string }>;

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
  /** Whether the site may lack a title that was typed now or before the page was opened again. */
  renameIsUnsent(): boolean;
  showRestored(title: string): void;
  /** Shows a colleague's title if the person has not typed anything else. Must be called with each row of the page. */
  followRow(title: string, updatedAt: string | null): void;
  dispose(): void;
}

export type PageTitleStore = StoreApi<PageTitleState>;

export interface PageTitleParts {
  pageId: string;
  savedTitle(): string;
  /** Returns the time at which the page was changed. */
  rename(pageId: string, title: string): Promise<string | null>;
  onRenamed: OnRenamed;
  pendingRenames: PendingRenames;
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
export function createPageTitle(parts: PageTitleParts): PageTitleStore {
  const { pageId, pendingRenames, backgroundSender, timers } = parts;
  const queueName = `page-title:${pageId}`;
  const firstDraft =
    pendingRenames.get(pageId)?.title ?? backgroundSender.textsOf(queueName).at(-1) ?? parts.savedTitle();
  /** Null if the title of the site is unknown, because a request has failed or may overwrite a restored title. */
  let lastSent: string | null = firstDraft.trim();
  /** The title that was not saved yet when the page was closed. */
  let lastTyped: { title: string } | null = null;
  let beforeComposition: string | null = null;
  let wasLeft = false;
  /** The time of the newest row, and the titles that were replaced from here. Older rows may arrive late. */
  let newestRowAt = -Infinity;
  const replaced = new Set<string>();
  // The site only stores whole seconds.
  const secondOf = (time: string | null) => Math.floor((parsePageTime(time) ?? 0) / 1000) * 1000;

  const isBeingSaved = () => pendingRenames.has(pageId) || backgroundSender.holdsReplaceable(queueName);
  /** Forgets the pending rename, unless a newer one of the same page has started since. */
  const endPending = (pending: { title: string } | null) =>
    pendingRenames.get(pageId) === pending && pendingRenames.delete(pageId);

  async function rename(title: string, pending: { title: string } | null = null): Promise<string> {
    const editedAt = await parts.rename(pageId, title);
    // If the response was slow, a colleague may have renamed the page since. If both titles were saved in the same
    // second, theirs may also be the older one. The row with our title then arrives later.
    const rowTitle = parts.savedTitle();
    const isRowNewer = editedAt !== null && newestRowAt >= secondOf(editedAt) && !replaced.has(rowTitle);
    const titleNow = isRowNewer ? rowTitle : title;
    if (titleNow === title) parts.onRenamed(title, pageId, editedAt);
    else if (store.getState().draft.trim() === title) setDraft(titleNow);
    endPending(pending);
    return titleNow;
  }

  const saves = createDebouncedSave<{ title: string }>({
    async send({ title: words = '' }) {
      // An empty title is never sent. If an earlier title could not be saved, that is sent again instead.
      const title = words.trim() || store.getState().renameFailure?.title;
      if (!title || title === lastSent) return;
      const pending = { title };
      if (lastTyped === null) pendingRenames.set(pageId, pending);
      else if (wasReplaced()) return;
      lastSent = title;
      replaced.add(parts.savedTitle()).delete(title);
      try {
        if (backgroundSender.textsOf(queueName).length > 0) await backgroundSender.supersede(queueName);
        const titleNow = await rename(title, pending);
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
    connection: ALWAYS_ONLINE,
    timers,
    unsavedWork: null,
  });
  const isSending = () => saves.store.getState().state === 'saving';

  function refillIfLeftEmpty(): void {
    const { draft, renameFailure, showRestored } = store.getState();
    if (wasLeft && !draft.trim() && !renameFailure && !isBeingSaved()) showRestored(parts.savedTitle());
  }

  /** Whether the page was closed, opened again and renamed there since. */
  const wasReplaced = () => pendingRenames.get(pageId) !== lastTyped;

  /** Sends the waiting title. If that fails, it is repeated after the page was closed. */
  async function end(): Promise<void> {
    // An earlier opening of the page that still has a title to send leaves that to this one, even if it is the same.
    if (pendingRenames.has(pageId)) lastSent = null;
    if (typedTitle()) pendingRenames.set(pageId, { title: typedTitle() });
    lastTyped = pendingRenames.get(pageId) ?? null;
    await saves.end();
    const failure = store.getState().renameFailure;
    const hasFailed = failure !== null && !wasReplaced();
    endPending(lastTyped);
    if (!hasFailed) return;
    const { title } = failure;
    const onRefused = (error: unknown) => parts.onTitleLost?.(error, title);
    if (!isRetryable(failure.error)) return onRefused(failure.error);
    const sendAgain = () => rename(title);
    backgroundSender.sendLater({ queueName, send: sendAgain, onRefused, text: title, replaceable: true });
  }

  const typedTitle = () => (beforeComposition ?? store.getState().draft).trim();

  function setDraft(draft: string): void {
    beforeComposition = null;
    store.setState({ draft });
  }

  const store: PageTitleStore = createStore<PageTitleState>()((set, get) => ({
    draft: firstDraft,
    renameFailure: null,

    edited(text) {
      wasLeft = false;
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
      wasLeft = true;
      if (!get().draft.trim()) void saves.flush().then(refillIfLeftEmpty);
    },

    setDraft,
    schedule: () => saves.queue({ title: get().draft }, RENAME_WAIT_MS),
    sendWaitingRename: saves.flush,
    renameMayBeLost: () => get().renameFailure !== null || (isSending() && typedTitle() !== lastSent),
    renameIsUnsent: () => saves.isUnsent() || backgroundSender.holdsReplaceable(queueName),

    showRestored(title) {
      saves.forget();
      pendingRenames.delete(pageId);
      set({ renameFailure: null });
      lastSent = isSending() ? null : title.trim();
      // The running request may overwrite this title, so it must be sent again afterwards.
      if (isSending()) saves.queue({ title }, 0);
      replaced.add(parts.savedTitle()).delete(title);
      // A rename that is still being sent for a closed page must not replace the restored title.
      void backgroundSender.supersede(queueName);
      setDraft(title);
    },

    followRow(title, updatedAt) {
      const at = secondOf(updatedAt);
      const isOld = at < newestRowAt || (at === newestRowAt && replaced.has(title));
      newestRowAt = Math.max(newestRowAt, at);
      // Only the response tells whether this title or the one that is being sent is the newer one.
      if (isOld || isSending()) return;
      refillIfLeftEmpty();

      const isShown = title.trim() === get().draft.trim();
      const isTyped = beforeComposition !== null || saves.isUnsent() || typedTitle() !== lastSent;
      if (isShown || isBeingSaved()) return;
      // The person may be typing the title again that was sent last. Now it must be sent once more.
      if (isTyped) return void (lastSent = null);
      lastSent = title.trim();
      setDraft(title);
    },

    dispose() {
      if (!saves.isUnsent()) return;
      const ended = end();
      // The last request may take long and then fail. Until then, the window asks before it is closed.
      backgroundSender.sendLater({ queueName: `${queueName}:closing`, send: () => ended });
    },
  }));

  return store;
}
