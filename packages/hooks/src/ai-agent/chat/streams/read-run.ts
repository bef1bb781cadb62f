import { readSseStream } from '@velmora/core/ai-agent/reply/read-sse-stream';
import type { StreamHandlers } from '@velmora/core/ai-agent/reply/reply-events';
import { logError } from '@velmora/core/http/log-error';
import { mayHaveBeenDone, NoResponseError, siteMessageOf } from '@velmora/core/http/request-failures';
import type { Timers } from '@velmora/core/time/timers';
import type { AiChatStore } from '../store/ai-chat-state';
import { endSilentStream } from './end-silent-stream';
import { failReply } from './run-clean-up';
import { streamFailureContent } from './stream-failure-words';
import type { StreamRun } from './stream-run';

export interface RunReading {
  signal: AbortSignal;
  isComplete(): boolean;
  /** Called just before the request is sent. */
  onPost(): void;
  /** Called if the stream has died, but its reply has synced. */
  onSynced(): void;
  timers: Pick<Timers, 'after'> | undefined;
}

/** Sends the request of a run and reads its events to the end. If it fails, the error is shown as the reply. */
export async function readRun(
  chat: AiChatStore,
  run: StreamRun,
  handlers: StreamHandlers,
  { signal, isComplete, onPost, onSynced, timers }: RunReading,
): Promise<{ opened: boolean; refused: boolean; refusal: string | null }> {
  let opened = false;
  let refused = false;
  let refusal: string | null = null;
  try {
    // Stopping ends the run at once, even while `prepare` is still waiting.
    if (run.prepare) await Promise.race([run.prepare(), abortOf(signal)]);
    signal.throwIfAborted();
    onPost();
    const response = await run.open(signal);
    opened = response.body !== null;
    const silence = new AbortController();
    const endLost = (hasSynced: boolean) => {
      if (hasSynced) onSynced();
      silence.abort(new NoResponseError('The stream of a reply has died without an error.'));
    };
    const stopWatching = endSilentStream(chat, run.overlay.ai.id, endLost, timers);
    await readSseStream(response, handlers, AbortSignal.any([signal, silence.signal])).finally(stopWatching);
  } catch (error) {
    refused = !opened && !signal.aborted && !mayHaveBeenDone(error);
    if (refused) refusal = siteMessageOf(error) ?? null;
    // If the connection breaks after the last event, nothing is missing.
    if (!signal.aborted && !isComplete()) {
      logError('Error in AI stream:', error);
      failReply(chat, run.overlay.ai.id, streamFailureContent(error));
    }
    if (!opened && !isComplete()) run.onError?.(null);
  }
  return { opened, refused, refusal };
}

/** A promise that rejects when the signal aborts. */
function abortOf(signal: AbortSignal): Promise<never> {
  return new Promise((_, reject) => {
    signal.addEventListener('abort', () => reject(new Error('The run was stopped.')), { once: true });
  });
}
