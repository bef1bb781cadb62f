import type { BodyDoc, BodyNode } from '@velmora/core/document/body-doc';
import type { LoadedBody } from '@velmora/core/document/loaded-body';
import { sameBody } from '@velmora/core/document/same-body';
import { type SeedClaimAnswer, seedClaimOf } from '@velmora/core/document/seed-claim';
import { type LoadingBodies, typedMeanwhile } from '@velmora/core/document/typed-meanwhile';

export interface LateClaimParts {
  claimSeed(): Promise<SeedClaimAnswer>;
  readSite(): Promise<LoadedBody>;
  readBody(): BodyDoc | undefined;
  land(body: BodyDoc, typed: BodyNode[], writtenAt?: string | null): void;
}

export interface BodyAtLoad extends Omit<LoadingBodies, 'now'> {
  /** The copy from which an empty log was seeded. */
  seeded: BodyDoc | null;
}

export interface LateClaim {
  owe(atLoad: BodyAtLoad): void;
  isOwed(): boolean;
  drop(): void;
  /** Never rejects. After a failure the claim stays owed. */
  make(): Promise<void>;
}

/**
 * An agent may rewrite a body outside the editor. The site then marks the body, and one window claims it and puts the
 * rewrite into the log. A window that could not claim it as it opened does so here, before it saves its first copy:
 * that save removes the mark, and the rewrite would be lost.
 */
export function createLateClaim({ claimSeed, readSite, readBody, land }: LateClaimParts): LateClaim {
  let owed: BodyAtLoad | null = null;

  return {
    owe: (atLoad) => void (owed = atLoad),
    isOwed: () => owed !== null,
    drop: () => void (owed = null),

    async make() {
      try {
        const { claimed } = seedClaimOf(await claimSeed());
        // The body may have been rewritten again since the page opened.
        const { content, bodyWrittenAt } = claimed ? await readSite() : { content: null };
        if (owed && content && !(owed.seeded && sameBody(owed.seeded, content)))
          land(content, typedMeanwhile(content, { ...owed, now: readBody() }), bodyWrittenAt);
        owed = null;
      } catch (error) {
        console.error('Failed to claim the seed of the body', error);
      }
    },
  };
}
