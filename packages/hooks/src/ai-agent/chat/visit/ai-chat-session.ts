/*
 * Builds what one visit to an AI chat needs and ties the lifetimes together: the stores of the
 * visit, message alerts, read retries and the subscriptions that follow the open conversation. The
 * chat store is passed in and outlives the visit. `begin` chooses the entry and notes which chat
 * is shown. `start` clears an earlier run, connects everything to the reader and finishes the
 * entry if `begin` left it null. `dispose` ends a run, and the gate it shares with `start` lets a
 * step after an `await` notice that it has been overtaken.
 */
import type { AiChatAppName } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { LookOutcome } from '@velmora/core/ai-agent/conversation/ai-conversation-list';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { watchBackOnline } from '@velmora/core/platform/watch-back-online';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { AiChatParts } from '../ai-chat-parts';
import {
  type AiChatEntry,
  type AiChatOpening,
  beginAiChatEntry,
  defaultAiChatOpening,
  finishAiChatEntry,
} from '../entry/ai-chat-entry';
import { type ShownChat, shownChatOf, stillShows } from '../entry/shown-chat';
import type { AiChatStore } from '../store/ai-chat-state';
import { type AiChatSessionWatches, aiChatSessionWatches } from './ai-chat-session-watches';
import { type AiChatVisitStores, createAiChatVisitStores } from './ai-chat-visit-stores';
import { followOpenConversationEnd } from './follow-open-conversation-end';
import { followOpenConversationMarks } from './follow-open-conversation-marks';
import { followOpenConversationMode } from './follow-open-conversation-mode';
import { endVisitFollowers, followVisitConversations } from './follow-visit-conversations';
import { createReadRetries } from './read-retries';

/** One visit to an app with an AI chat. */
export interface AiChatSession {
  stores: AiChatVisitStores;
  /** Does what needs no database, before the first paint. */
  begin(conversationId: string | null, opening?: AiChatOpening): void;
  /** Starts the stores and finishes the entry. Can be called again after `dispose`. */
  start(
    reader: LocalChatReader,
    conversationId: string | null,
    opening?: AiChatOpening,
  ): Promise<LookOutcome>;
  /** The chat store is kept, with its open conversation, streams and picks, for the next visit. */
  dispose(): void;
}

export function createAiChatSession(
  parts: AiChatParts,
  chat: AiChatStore,
  watches: AiChatSessionWatches = aiChatSessionWatches,
  app: AiChatAppName = 'ai-agent',
): AiChatSession {
  const stores = createAiChatVisitStores(parts, chat, watches, app);
  const { list, contentSearch, messages, environmentList, pointUsage, scheduledWork, toolCallDetail } =
    stores;
  const { connectivity, timers } = parts;
  const readRetries = createReadRetries(
    connectivity,
    [pointUsage, scheduledWork, toolCallDetail, contentSearch],
    timers,
  );
  const alerts = watches.alerts(parts, chat, list, app);
  const starts = createLatestGate();
  const stopFollows: (() => void)[] = [];
  // Kept by `dispose`, so a restart with another reader goes on with the entry and the shown chat
  // of the last `begin` instead of choosing again.
  let begun: { entry: AiChatEntry; shown: ShownChat } | null = null;

  function begin(conversationId: string | null, opening = defaultAiChatOpening(parts)) {
    begun = { entry: beginAiChatEntry(chat, conversationId, opening), shown: shownChatOf(chat) };
    return begun;
  }

  function startStores(reader: LocalChatReader) {
    chat.getState().start(reader);
    readRetries.start();
    list.getState().start(reader).catch(logFailure('the conversation list'));
    contentSearch.getState().start();
    messages.getState().start(reader);
    environmentList.getState().start(reader).catch(logFailure('the Environments'));
    stopFollows.push(
      watchBackOnline(connectivity, () => void chat.getState().backOnline()),
      followOpenConversationMode(chat, list),
      followOpenConversationMarks(chat, list),
      followOpenConversationEnd(chat, list),
      followVisitConversations(chat, stores, reader),
      watches.processing(chat, reader),
    );
  }

  function dispose() {
    // Takes a turn without using it, so `isRunning` of a start that is still waiting becomes
    // false.
    starts.begin();
    for (const store of [list, contentSearch, messages, environmentList]) store.getState().dispose();
    // `splice(0)` empties the list while handing over its functions, so a second `dispose` does
    // not stop the same followers again.
    for (const stop of stopFollows.splice(0)) stop();
    endVisitFollowers(stores);
    readRetries.stop();
    alerts.dispose();
    stores.readAloud?.getState().stop();
    // Otherwise an open picture would cover the next visit, even if another conversation is open.
    chat.getState().closeLightbox();
  }

  return {
    stores,
    begin,
    dispose,

    async start(reader, conversationId, opening) {
      dispose();
      // Must come after `dispose`, which takes a turn itself. In the reverse order this start
      // would count as overtaken at once.
      const isRunning = starts.begin();
      const { entry, shown } = begun ?? begin(conversationId, opening);
      // Also fails if the chat store no longer shows what it showed at `begin`, so a slow start
      // does not act on a chat chosen in the meantime.
      const stillWanted = () => isRunning() && stillShows(chat, shown);

      startStores(reader);
      await alerts.start(reader).catch(logFailure('the newest messages'));
      // The conversation was open while the person was away, so its new messages are visible now.
      if (entry === 'opened' && stillWanted()) void chat.getState().markOpenConversationRead();
      // An entry that `begin` has decided is returned as it is. Only null is finished here, and
      // the check is handed on so that it can be asked again later.
      return entry ?? finishAiChatEntry(parts, chat, conversationId, stillWanted);
    },
  };
}

/**
 * Returns nothing, so `catch` turns the rejection into a normal end. If the alerts fail to start,
 * for example, `start` still goes on to finish the entry.
 */
const logFailure = (what: string) => (error: unknown) =>
  console.warn(`[ai-app] ${what} could not be read:`, error);
