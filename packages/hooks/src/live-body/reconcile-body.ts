import type { BodyDoc, BodyNode } from '@velmora/core/document/body-doc';
import {
  claimOutsideBody,
  type OutsideBodyClaim,
  type SeedClaimAnswer,
  seedClaimOf,
} from '@velmora/core/document/seed-claim';
import { shouldClaimSeed, shouldSeed } from '@velmora/core/document/seed-rules';
import { typedMeanwhile } from '@velmora/core/document/typed-meanwhile';
import { siteNow } from '@velmora/core/time/site-time';
import type { Timers } from '@velmora/core/time/timers';
import type { LiveDocument } from '@velmora/editor/collab/live-document';
import type { CachedCopy } from './cached-copy';

export interface ReadBody {
  /** The Cached Copy. */
  content: BodyDoc | null;
  logWasEmpty: boolean;
  bodyWrittenOutside: boolean;
  document: Pick<LiveDocument, 'isEmpty' | 'seed' | 'show'>;
  cachedCopy: Pick<CachedCopy, 'markSaved' | 'queueSave'>;
  openedOffline(): boolean;
  isReadOnly(): boolean;
  mayEdit(): boolean;
  /**
   * The steps of the page or row with the body. They run after the body was filled and before a rewritten one is
   * claimed.
   */
  hostSteps(): void;
  readBody(): BodyDoc | undefined;
  /** The content of the editor just before the updates were applied. */
  typed: BodyDoc | undefined;
  claimSeed(): Promise<SeedClaimAnswer>;
  apply(body: BodyDoc, typed: BodyNode[], readAt: string): void;
  timers?: Pick<Timers, 'after'>;
}

/**
 * Completes the editor after the updates were read. If there are none, it is filled from the Cached Copy. If the body
 * was rewritten outside the editor, asks the site whether this window may insert it into the updates, and returns that
 * claim. Otherwise returns null.
 */
export function reconcileBody(read: ReadBody): OutsideBodyClaim | null {
  const { content, logWasEmpty, bodyWrittenOutside } = read;
  const readAt = siteNow().toISOString();
  read.cachedCopy.markSaved(content);
  if (content && shouldSeed({ logWasEmpty, content })) fillEmptyLog(read, content, readAt);
  read.hostSteps();

  const facts = {
    bodyWrittenOutside,
    content,
    mayEdit: read.mayEdit(),
    writesNothing: read.isReadOnly(),
  };
  if (!content || !shouldClaimSeed(facts)) return null;

  const shown = read.readBody();
  const apply = () =>
    read.apply(
      content,
      typedMeanwhile(content, { typed: read.typed, loaded: shown, now: read.readBody() }),
      readAt,
    );
  // The new body is already in the editor, because it was filled from the copy. It only has to be saved, so that the
  // site no longer marks it as written outside the editor.
  const saveSeeded = () => {
    read.cachedCopy.markSaved();
    read.cachedCopy.queueSave(read.readBody());
  };
  return claimOutsideBody(
    async () => seedClaimOf(await read.claimSeed()),
    logWasEmpty ? saveSeeded : apply,
    read.timers,
  );
}

function fillEmptyLog(
  { openedOffline, document, bodyWrittenOutside }: ReadBody,
  content: BodyDoc,
  readAt: string,
): void {
  // The editor is also filled if the person may not edit, but the updates are not sent then. If it were left empty and
  // the page was unlocked, the first typed letter would become the whole body.
  if (!openedOffline()) document.seed(content, bodyWrittenOutside ? readAt : undefined);
  else if (document.isEmpty()) document.show(content);
}
