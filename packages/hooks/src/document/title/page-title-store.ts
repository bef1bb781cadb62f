import { parsePageTime } from '@velmora/core/document/page-time';
import type { Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { BackgroundSender } from '../../live-body/background-sender';
import { isRetryable } from '@velmora/core/http/is-retryable';
import { createPageRename, type FailedRename, type OnRenamed } from './page-rename';
import type { PendingRenames } from './pending-renames';

export interface PageTitleState {
  draft: string;
  /** The last rename if it has failed. Unless the site has refused it, it is repeated. */
  renameFailure: FailedRename | null;
  edited(text: string): void;
  /** Sets text from an unfinished composition of an input method. It is shown, but not sent. */
  composing(text: string): void;
  dropComposition(): void;
  /** Must be called when the input loses the focus. An empty title is never sent, so the site's title is shown again. */
  left(): void;
  /** Changes the title without planning a save. */
  setDraft(text: string): void;
  schedule(): void;
  sendWaitingRename(): Promise<void>;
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

/** The title input of the open page. */
export function createPageTitle(parts: PageTitleParts): PageTitleStore {
  const { pageId, pendingRenames, backgroundSender } = parts;
  const queueName = `page-title:${pageId}`;
  const firstDraft =
    pendingRenames.titleOf(pageId) ?? backgroundSender.textsOf(queueName).at(-1) ?? parts.savedTitle();
  /** Whether the page was opened again and has sent another rename while ours was running. */
  let wasReplaced = false;
  let beforeComposition: string | null = null;
  /** The time of the newest row, and the titles that were replaced from here. Older rows may arrive late. */
  let newestRowAt = -Infinity;
  const replaced = new Set<string>();
  // The site only stores whole seconds.
  const secondOf = (time: string | null) => Math.floor((parsePageTime(time) ?? 0) / 1000) * 1000;

  async function send(title: string): Promise<string> {
    const editedAt = await parts.rename(pageId, title);
    // If the response was slow, a colleague may have renamed the page since. In the same second, their row may also be the
    // older one. Ours then follows it.
    const rowTitle = parts.savedTitle();
    const isRowNewer = editedAt !== null && newestRowAt >= secondOf(editedAt) && !replaced.has(rowTitle);
    const titleNow = isRowNewer ? rowTitle : title;
    if (titleNow === title) parts.onRenamed(title, pageId, editedAt);
    else if (store.getState().draft.trim() === title) setDraft(titleNow);
    pendingRenames.ended(pageId, title);
    return titleNow;
  }

  const renames = createPageRename({
    savedTitle: firstDraft,
    draft: () => beforeComposition ?? store.getState().draft,
    async rename(title) {
      pendingRenames.started(pageId, title);
      replaced.add(parts.savedTitle()).delete(title);
      try {
        if (backgroundSender.textsOf(queueName).length > 0) await backgroundSender.supersede(queueName);
        return await send(title);
      } catch (error) {
        wasReplaced = pendingRenames.titleOf(pageId) !== title;
        pendingRenames.ended(pageId, title);
        throw error;
      }
    },
    onFailedChanged: (renameFailure) => store.setState({ renameFailure }),
    timers: parts.timers,
  });

  function handOver(failure: FailedRename | null): void {
    if (failure === null || wasReplaced) return;
    const { title } = failure;
    const onRefused = (error: unknown) => parts.onTitleLost?.(error, title);
    if (!isRetryable(failure.error)) return onRefused(failure.error);
    const sendAgain = () => send(title);
    backgroundSender.sendLater({ queueName, send: sendAgain, onRefused, text: title, replaceable: true });
  }

  function setDraft(draft: string): void {
    beforeComposition = null;
    store.setState({ draft });
  }

  const store: PageTitleStore = createStore<PageTitleState>()((set, get) => ({
    draft: firstDraft,
    renameFailure: null,

    edited(text) {
      setDraft(text);
      renames.schedule();
    },

    composing(text) {
      beforeComposition ??= get().draft;
      set({ draft: text });
      renames.schedule();
    },

    dropComposition() {
      if (beforeComposition !== null) setDraft(beforeComposition);
    },

    left() {
      const isUnsent =
        pendingRenames.titleOf(pageId) !== null || backgroundSender.holdsReplaceable(queueName);
      if (!get().draft.trim() && !get().renameFailure && !isUnsent) get().showRestored(parts.savedTitle());
    },

    setDraft,
    schedule: renames.schedule,
    sendWaitingRename: renames.sendNow,
    renameMayBeLost: renames.mayBeLost,
    renameIsUnsent: () => renames.waiting() || backgroundSender.holdsReplaceable(queueName),

    showRestored(title) {
      renames.cancel(title);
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
      if (isOld || renames.isSending()) return;

      const { draft } = get();
      const isShown = title.trim() === draft.trim();
      const isUnsent =
        pendingRenames.titleOf(pageId) !== null || backgroundSender.holdsReplaceable(queueName);
      const stays = isShown || isUnsent || beforeComposition !== null || !renames.follow(title);
      if (!stays) setDraft(title);
    },

    dispose() {
      const ended = renames.dispose().then(handOver);
      // The last request may take long and then fail. Until then, the window asks before it is closed.
      if (renames.waiting())
        backgroundSender.sendLater({ queueName: `${queueName}:closing`, send: () => ended });
    },
  }));

  return store;
}
