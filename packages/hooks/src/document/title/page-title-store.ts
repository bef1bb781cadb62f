import { parsePageTime } from '@velmora/core/document/page-time';
import type { Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { OwedSends } from '../../live-body/owed-sends';
import { passesLater } from '@velmora/core/http/passes-later';
import { watchForOvertaken } from '../../shared/overtaken-text';
import { createPageRename, type FailedRename, type OnRenamed } from './page-rename';
import type { RenamesOnTheirWay } from './renames-on-their-way';

export interface PageTitleState {
  draft: string;
  /** The last rename did not reach the site. It stays owed until one does. */
  renameFailure: FailedRename | null;
  edited(text: string): void;
  /** A change in the middle of an input method's composition. It shows, but is not sent. */
  composing(text: string): void;
  dropComposition(): void;
  /** Rewrites the title without starting the wait. */
  setDraft(text: string): void;
  schedule(): void;
  sendWaitingRename(): Promise<void>;
  renameMayBeLost(): boolean;
  /** Whether the site may lack a title that was typed, in this drawing or an earlier one. */
  renameIsUnsent(): boolean;
  showRestored(title: string): void;
  /** Shows a colleague's rename in a box in which nothing else was typed. Call it with each row of the page. */
  followRow(title: string, updatedAt: string | null): void;
  dispose(): void;
}

export type PageTitleStore = StoreApi<PageTitleState>;

export interface PageTitleParts {
  pageId: string;
  savedTitle(): string;
  rename(pageId: string, title: string): Promise<string | null>;
  onRenamed: OnRenamed;
  onTheirWay: RenamesOnTheirWay;
  /** The window's sender, which takes over a rename that the closed page could not deliver. */
  owedSends: OwedSends;
  /** The page has closed, and the site refused its title for good. */
  onTitleLost?(error: unknown, title: string): void;
  /** Two people typed in the title at once. It is one short text, so only the words of one of them can stay. */
  onTitleOvertaken?(lost: string, kept: string): void;
  timers?: Pick<Timers, 'after'>;
}

/** The text of the open page's title box. */
export function createPageTitle(parts: PageTitleParts): PageTitleStore {
  const { pageId, onTheirWay, owedSends } = parts;
  const lane = `page-title:${pageId}`;
  const firstDraft = onTheirWay.titleOf(pageId) ?? owedSends.textsOf(lane).at(-1) ?? parts.savedTitle();
  /** A newer drawing of the page sent a rename while ours was out. */
  let wasOvertaken = false;
  let beforeComposition: string | null = null;
  /** The time of the newest row so far, and the titles that renames from here replaced. Older rows may come late. */
  let newestRowAt = -Infinity;
  const replaced = new Set<string>();
  const overtaken = watchForOvertaken(parts.savedTitle(), (...titles) => parts.onTitleOvertaken?.(...titles));
  // The site keeps whole seconds.
  const secondOf = (time: string | null) => Math.floor((parsePageTime(time) ?? 0) / 1000) * 1000;

  function renamed(title: string, id: string, editedAt: string | null): void {
    overtaken.saved(title, Math.max(newestRowAt, secondOf(editedAt)));
    try {
      parts.onRenamed(title, id, editedAt);
    } finally {
      onTheirWay.answered(id, title);
    }
  }

  const renames = createPageRename({
    pageId: () => pageId,
    savedTitle: () => firstDraft,
    draft: () => beforeComposition ?? store.getState().draft,
    async rename(id, title) {
      onTheirWay.sent(id, title);
      replaced.add(parts.savedTitle());
      replaced.delete(title);
      overtaken.sending(title);
      try {
        if (owedSends.textsOf(lane).length > 0) await owedSends.supersede(lane);
        return await parts.rename(id, title);
      } catch (error) {
        wasOvertaken = onTheirWay.titleOf(id) !== title;
        onTheirWay.answered(id, title);
        throw error;
      }
    },
    onRenamed: renamed,
    onFailedChanged: (renameFailure) => store.setState({ renameFailure }),
    timers: parts.timers,
  });

  function handOver(failure: FailedRename | null): void {
    if (failure === null || wasOvertaken) return;
    const { title } = failure;
    const onRefused = (error: unknown) => parts.onTitleLost?.(error, title);
    if (!passesLater(failure.error)) return onRefused(failure.error);
    const send = async () => parts.onRenamed(title, pageId, await parts.rename(pageId, title));
    owedSends.owe({ lane, send, onRefused, text: title, replaceable: true });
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

    setDraft,
    schedule: renames.schedule,
    sendWaitingRename: renames.sendNow,
    renameMayBeLost: renames.mayBeLost,
    renameIsUnsent: () => renames.waiting() || owedSends.holdsReplaceable(lane),

    showRestored(title) {
      renames.cancel(title);
      // A rename that an earlier drawing handed over must not land on top of the restored title.
      void owedSends.supersede(lane);
      setDraft(title);
    },

    followRow(title, updatedAt) {
      const at = secondOf(updatedAt);
      const isOld = at < newestRowAt || (at === newestRowAt && replaced.has(title));
      newestRowAt = Math.max(newestRowAt, at);
      if (isOld) return;

      const { draft } = get();
      const isShown = title.trim() === draft.trim();
      const isOwed = onTheirWay.titleOf(pageId) !== null || owedSends.holdsReplaceable(lane);
      const stays = isShown || isOwed || beforeComposition !== null || !renames.follow(title);
      overtaken.arrived(title, at, stays ? draft : null);
      if (!stays) setDraft(title);
    },

    dispose() {
      const ended = renames.dispose().then(handOver);
      // The last send may hang and then fail. Counted as owed, it holds the window's unload until then.
      if (renames.waiting()) owedSends.owe({ lane: `${lane}:closing`, send: () => ended });
    },
  }));

  return store;
}
