import { readSseStream } from '@velmora/core/ai-agent/reply/read-sse-stream';
import type { StreamHandlers } from '@velmora/core/ai-agent/reply/reply-events';
import { HttpError } from '@velmora/core/http/http-client';
import type { AiChatStore } from '../store/ai-chat-state';
import { failedReply, streamFailureContent } from './stream-failure-words';
import type { StreamRun } from './stream-run';

/** Opens a run's request and reads its events to the end. A failure is written in place of the reply. */
export async function readRun(
  chat: AiChatStore,
  run: StreamRun,
  handlers: StreamHandlers,
  { signal, isComplete }: { signal: AbortSignal; isComplete(): boolean },
): Promise<{ opened: boolean }> {
  let opened = false;
  try {
    const response = await run.open(signal);
    opened = response.body !== null;
    await readSseStream(response, handlers, signal);
  } catch (error) {
    // A connection that breaks after the last event has lost nothing.
    if (!signal.aborted && !isComplete()) {
      console.error('Error in AI stream:', error);
      chat.getState().patchOverlay(run.overlay.ai.id, failedReply(streamFailureContent(error)));
      if (error instanceof HttpError) run.onRefused?.(error);
    }
    if (!opened) run.onError?.(null);
  }
  return { opened };
}
