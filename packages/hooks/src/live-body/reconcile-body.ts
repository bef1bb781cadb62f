import type { BodyDoc, BodyNode } from '@velmora/core/document/body-doc';
import {
  claimOutsideBody,
  type OutsideBodyClaim,
  type SeedClaimAnswer,
  seedClaimOf,
} from '@velmora/core/document/seed-claim';
import { shouldClaimSeed, shouldSeed } from '@velmora/core/document/seed-rules';
import { typedMeanwhile } from '@velmora/core/document/typed-meanwhile';
import type { Timers } from '@velmora/core/time/timers';
import type { LiveDocument } from '@velmora/editor/collab/live-document';
import type { CachedCopy } from './cached-copy';

export interface ReadBody {
  /** The Cached Copy. */
  content: BodyDoc | null;
  logWasEmpty: boolean;
  bodyWrittenOutside: boolean;
  bodyWrittenAt?: string | null;
  document: Pick<LiveDocument, 'isEmpty' | 'seed' | 'show'>;
  cachedCopy: Pick<CachedCopy, 'markSaved' | 'queueSave'>;
  openedOffline(): boolean;
  isReadOnly(): boolean;
  mayEdit(): boolean;
  /** The host's own steps, between the seed and the claim. */
  hostSteps(): void;
  readBody(): BodyDoc | undefined;
  /** What the editor held just before the log went in. */
  typed: BodyDoc | undefined;
  claimSeed(): Promise<SeedClaimAnswer>;
  land(body: BodyDoc, typed: BodyNode[], writtenAt?: string | null): void;
  timers?: Pick<Timers, 'after'>;
}

/**
 * Brings the editor in line with the log that was just read: fills it from the Cached Copy if the log is empty, and
 * claims a body that was written outside the editor. Returns null when there is none to claim.
 */
export function reconcileBody(read: ReadBody): OutsideBodyClaim | null {
  const { content, logWasEmpty, bodyWrittenOutside, bodyWrittenAt } = read;
  read.cachedCopy.markSaved(content);
  if (content && shouldSeed({ logWasEmpty, content })) fillEmptyLog(read, content);
  read.hostSteps();

  const facts = {
    bodyWrittenOutside,
    content,
    mayEdit: read.mayEdit(),
    writesNothing: read.isReadOnly(),
  };
  if (!content || !shouldClaimSeed(facts)) return null;

  const shown = read.readBody();
  const land = () =>
    read.land(
      content,
      typedMeanwhile(content, { typed: read.typed, loaded: shown, now: read.readBody() }),
      bodyWrittenAt,
    );
  // The seed has put this body into an empty log already. Only the save that takes the mark off is left to do.
  const saveSeeded = () => {
    read.cachedCopy.markSaved();
    read.cachedCopy.queueSave(read.readBody());
  };
  return claimOutsideBody(
    async () => seedClaimOf(await read.claimSeed()),
    logWasEmpty ? saveSeeded : land,
    read.timers,
  );
}

function fillEmptyLog({ openedOffline, document, bodyWrittenAt }: ReadBody, content: BodyDoc): void {
  // A reader's window and a locked page are seeded too, and the sync holds the seed back. Left blank, such a page
  // could be unlocked, and its first letter would then become its whole body.
  if (!openedOffline()) document.seed(content, bodyWrittenAt);
  else if (document.isEmpty()) document.show(content);
}
