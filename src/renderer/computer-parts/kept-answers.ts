import { parsedJson } from '@velmora/core/json/parsed-json';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import { isRecord } from '@velmora/core/value/is-record';

const KEY = 'unsent-answer:';

/** Stores answers that the site may not have received yet, so that the next page can send them. */
export interface KeptAnswers {
  keep(id: string, answer: RequestAnswer): void;
  forget(id: string): void;
  all(): [id: string, answer: RequestAnswer][];
}

/** `owner` returns the person and the kind of request, or null if nobody is signed in. Nothing is stored then. */
export function createKeptAnswers(memory: LocalMemory, owner: () => string | null): KeptAnswers {
  const start = () => `${KEY}${owner()}:`;
  return {
    keep(id, answer) {
      if (owner() === null) return;
      try {
        memory.write(start() + id, JSON.stringify(answer));
      } catch (error) {
        console.warn('[computer] an answer for the site was not stored:', error);
      }
    },
    forget: (id) => memory.forget(start() + id),
    all: () =>
      memory.keys().flatMap((key) => {
        const answer = key.startsWith(start()) ? parsedJson(memory.read(key) ?? '') : null;
        return isRecord(answer) ? [[key.slice(start().length), answer as RequestAnswer]] : [];
      }),
  };
}

export function clearKeptAnswers(memory: Pick<LocalMemory, 'keys' | 'forget'>): void {
  for (const key of memory.keys()) if (key.startsWith(KEY)) memory.forget(key);
}
