/*
 * Turns the pieces of a reply into a reading in the read-aloud store. The reply shows as loading
 * at once, while the voice catalogue and the kept setting come through the query cache. Together
 * they give the voice and the rate with which `start` plays the pieces.
 */
import type { QueryClient } from '@tanstack/react-query';
import { AI_TOOLBAR_WORDS } from '@velmora/core/ai-agent/reply/ai-toolbar-words';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { speakText } from '@velmora/core/speech/speech-requests';
import { usableSetting, rateOf } from '@velmora/core/speech/voice-setting';
import { voiceCatalogueQuery, voiceSettingQuery } from '../../../speech/voice-queries';
import type { ReadAloudStore } from './read-aloud-store';

export interface ReadAloudStart {
  readAloud: ReadAloudStore;
  http: HttpClient;
  queryClient: QueryClient;
  localMemory: LocalMemory;
  /** The reply's id. */
  key: string;
  pieces: readonly string[];
  /** The conversation to which the site charges the points. */
  aiConversationId: string | null;
}

/** Reads one reply aloud with the person's voice setting. Resolves when the reading has ended or failed. */
export async function startReadAloud({
  readAloud,
  http,
  queryClient,
  localMemory,
  key,
  pieces,
  aiConversationId,
}: ReadAloudStart): Promise<void> {
  const { prepare, start, fail } = readAloud.getState();
  // The number ties the later `start` or `fail` to this reading: if it is stopped or replaced
  // while the queries run, both calls do nothing.
  const prepared = prepare(key);
  const setting = await Promise.all([
    queryClient.ensureQueryData(voiceCatalogueQuery(http)),
    queryClient.ensureQueryData(voiceSettingQuery(http, localMemory)),
  ]).then(
    ([{ sources }, kept]) => usableSetting(sources, kept),
    () => null,
  );
  // A rejected query has become null by now, so it ends as a failure in the store and not as a
  // rejection.
  if (!setting) return fail(AI_TOOLBAR_WORDS.readingFailed, prepared);

  const speak = (piece: string) => speakText(http, piece, setting, aiConversationId);
  await start({ key, pieces, rate: rateOf(setting.speed), speak }, prepared);
}
