import { DRAFT_CONVERSATION_ID } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { stopReply } from '@velmora/core/ai-agent/requests/reply-stream-requests';
import { systemTimers } from '@velmora/core/time/timers';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import type { AiChatParts } from '../ai-chat-parts';
import { stopWorkHere } from '../task/stop-work-here';

/** Whether the id is that of a draft for which the site has not created a conversation yet. */
export const isUnnamed = (id: string) => id.startsWith(DRAFT_CONVERSATION_ID);

/** How long a stream stays open while waiting for the site to confirm a stop. */
export const REPLY_STOP_WAIT_MS = 3000;
const REPLY_GOES_ON_WORDS = '無法中止回覆，AI 可能還在繼續。';

export interface RunningStream {
  /** The id of the draft, until the site has sent that of the conversation. */
  conversationId: string;
  readonly controller: AbortController;
  readonly aiClientId: string | undefined;
  stopping: boolean;
  /** Whether the request has been sent. */
  posted: boolean;
}

/** The replies that are being streamed in one chat, at most one for each conversation. */
export function createRunningStreams({
  http,
  thisComputer,
  timers = systemTimers,
}: Pick<AiChatParts, 'http' | 'thisComputer' | 'timers'>) {
  const streams = new Set<RunningStream>();
  const streamsOf = (conversationId: string | null) =>
    [...streams].filter((stream) => stream.conversationId === conversationId);

  // If a stream were only closed, the site would still write the whole reply, so the stop is sent first. If the request
  // has not been sent yet, stopping prevents it.
  const stopThenClose = (stream: RunningStream, onRefused = () => {}) => {
    if (stream.stopping) return;
    stream.stopping = true;
    const close = () => stream.controller.abort();
    if (!stream.aiClientId || !stream.posted) return close();

    const cancelTimer = timers.after(REPLY_STOP_WAIT_MS, close);
    void stopReply(http, stream.aiClientId).then((isStopped) => {
      cancelTimer();
      close();
      if (!isStopped) onRefused();
    });
    void stopWorkHere(thisComputer, stream.conversationId);
  };

  return {
    /** Stops the current stream of the same conversation, and takes its place. */
    start(conversationId: string, aiClientId?: string): RunningStream {
      for (const older of streamsOf(conversationId)) {
        stopThenClose(older);
        streams.delete(older);
      }
      const stream: RunningStream = {
        conversationId,
        aiClientId,
        controller: new AbortController(),
        stopping: false,
        posted: false,
      };
      streams.add(stream);
      return stream;
    },
    /** Returns false if a newer stream has replaced this one. */
    end: (stream: RunningStream) => streams.delete(stream),
    all: () => [...streams],
    isStreamingIn: (conversationId: string | null) => streamsOf(conversationId).length > 0,
    namedConversationIds: () =>
      [...streams].map((stream) => stream.conversationId).filter((id) => !isUnnamed(id)),
    stopIn(conversationId: string | null): void {
      const tell = () => pageUnsavedWork.offerTypedText('', REPLY_GOES_ON_WORDS);
      for (const stream of streamsOf(conversationId)) stopThenClose(stream, tell);
    },
  };
}
