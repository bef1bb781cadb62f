import type { BodyDoc, BodyNode } from '@velmora/core/document/body-doc';
import type { LoadedBody } from '@velmora/core/document/loaded-body';
import { sameBody } from '@velmora/core/document/same-body';
import { type SeedClaimAnswer, seedClaimOf } from '@velmora/core/document/seed-claim';
import { logError } from '@velmora/core/http/log-error';
import { siteNow } from '@velmora/core/time/site-time';
import { type LoadingBodies, typedMeanwhile } from '@velmora/core/document/typed-meanwhile';

export interface LateClaimParts {
  claimSeed(): Promise<SeedClaimAnswer>;
  readSite(): Promise<LoadedBody>;
  readBody(): BodyDoc | undefined;
  apply(body: BodyDoc, typed: BodyNode[], readAt: string): void;
}

export interface BodyAtLoad extends Omit<LoadingBodies, 'now'> {
  /** The Cached Copy with which the body was filled, because it had no updates. */
  seeded: BodyDoc | null;
}

export interface LateClaim {
  plan(atLoad: BodyAtLoad): void;
  isPlanned(): boolean;
  drop(): void;
  /** Never rejects. After a failure, it is tried again later. */
  make(): Promise<void>;
}

/**
 * An agent may rewrite a body outside the editor. The site then marks the body, and one window "claims" it and turns
 * the new text into updates. If a window could not do that when it opened the body, it does so here, before it saves
 * its first copy. That save removes the mark, and the new text would be lost.
 */
export function createLateClaim({ claimSeed, readSite, readBody, apply }: LateClaimParts): LateClaim {
  let planned: BodyAtLoad | null = null;

  return {
    plan: (atLoad) => void (planned = atLoad),
    isPlanned: () => planned !== null,
    drop: () => void (planned = null),

    async make() {
      try {
        const { claimed } = seedClaimOf(await claimSeed());
        // The body may have been rewritten again since it was opened.
        const { content } = claimed ? await readSite() : { content: null };
        const readAt = siteNow().toISOString();
        if (planned && content && !(planned.seeded && sameBody(planned.seeded, content)))
          apply(content, typedMeanwhile(content, { ...planned, now: readBody() }), readAt);
        planned = null;
      } catch (error) {
        logError('Failed to claim the seed of the body', error);
      }
    },
  };
}
