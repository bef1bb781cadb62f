/*
 * Creates the stores that live for one visit and returns them as one object, without calling
 * `start` on them. The conversation list comes first because the content search is built on the
 * same instance. The task panel, the earlier summary and the Environments come from `watches`, so
 * a caller can supply its own. The chat store is only an input here, for the messages.
 */
import type { AiChatAppName } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { LocalMessageStore } from '../../../chat/local-message-store';
import type { EnvironmentListStore } from '../../environments/environment-list-store';
import type { AiChatParts } from '../ai-chat-parts';
import { type AiContentSearchStore, createAiContentSearchStore } from '../list/ai-content-search-store';
import {
  type AiConversationListStore,
  createAiConversationListStore,
} from '../list/ai-conversation-list-store';
import { createAiMessageStore } from '../messages/ai-message-store';
import { createReadAloudStore, type ReadAloudStore } from '../messages/read-aloud-store';
import { createToolCallDetailStore, type ToolCallDetailStore } from '../messages/tool-call-detail-store';
import type { EarlierSummaryStore } from '../side-panel/earlier-summary-store';
import { createPointUsageStore, type PointUsageStore } from '../side-panel/point-usage-store';
import { createScheduledWorkStore, type ScheduledWorkStore } from '../side-panel/scheduled-work-store';
import type { AiChatStore } from '../store/ai-chat-state';
import { createStopWorkStore, type StopWorkStore } from '../task/stop-work-store';
import type { TaskPanelStore } from '../task/task-panel-store';
import type { AiChatSessionWatches } from './ai-chat-session-watches';

/** The stores that are created for one visit. The chat store is not included, because it is kept between visits. */
export interface AiChatVisitStores {
  /**
   * The session starts and disposes it. The followers of the open conversation compare its synced
   * rows with the chat store.
   */
  list: AiConversationListStore;
  contentSearch: AiContentSearchStore;
  messages: LocalMessageStore;
  /**
   * Started in `followVisitConversations` and disposed in `endVisitFollowers`, as is
   * `earlierSummary`.
   */
  taskPanel: TaskPanelStore;
  stopWork: StopWorkStore;
  /**
   * The session does not call `start` on this store, `scheduledWork` or `toolCallDetail`. It hands
   * them to the read retries, so they must offer `needsRetry` and `retryRead`.
   */
  pointUsage: PointUsageStore;
  scheduledWork: ScheduledWorkStore;
  toolCallDetail: ToolCallDetailStore;
  earlierSummary: EarlierSummaryStore;
  /**
   * Also consulted before a kept Environment pick is forgotten: a picked Environment must be in
   * this list first.
   */
  environmentList: EnvironmentListStore;
  /** Null if the client cannot play sound. */
  readAloud: ReadAloudStore | null;
}

export function createAiChatVisitStores(
  parts: AiChatParts,
  chat: AiChatStore,
  watches: AiChatSessionWatches,
  app: AiChatAppName,
): AiChatVisitStores {
  const list = createAiConversationListStore(parts, app);
  return {
    list,
    contentSearch: createAiContentSearchStore(parts, list),
    messages: createAiMessageStore(parts, chat),
    taskPanel: watches.taskPanel(),
    stopWork: createStopWorkStore(parts),
    pointUsage: createPointUsageStore(parts),
    scheduledWork: createScheduledWorkStore(parts),
    toolCallDetail: createToolCallDetailStore(parts),
    earlierSummary: watches.earlierSummary(),
    environmentList: watches.environmentList(parts),
    readAloud: parts.soundPlaying ? createReadAloudStore(parts.soundPlaying) : null,
  };
}
