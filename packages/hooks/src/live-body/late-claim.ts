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
 * The claim of a body that could not make one as it opened. It is made before the first copy is saved, because that
 * save takes the mark off an agent's rewrite, which would then never land.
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
