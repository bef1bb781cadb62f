import type { BodyDoc } from '@velmora/core/document/body-doc';
import {
  claimOutsideBody,
  type OutsideBodyClaim,
  type SeedClaimAnswer,
  seedClaimOf,
} from '@velmora/core/document/seed-claim';
import { shouldClaimSeed } from '@velmora/core/document/seed-rules';
import { withTypedMeanwhile } from '@velmora/core/document/typed-meanwhile';
import type { Timers } from '@velmora/core/time/timers';
import type { CachedCopy } from '../../live-body/cached-copy';
import { type LoadedPage, type PageLoad, runPageLoadSteps } from './page-load-steps';

export interface ReconciledPage extends LoadedPage, Omit<PageLoad, 'isLocked'> {
  cachedCopy: Pick<CachedCopy, 'markSaved' | 'queueSave'>;
  writesNothing(): boolean;
  /** What the editor held just before the log went in. */
  typed?: BodyDoc;
  claimPageSeed(): Promise<SeedClaimAnswer>;
  land(body: BodyDoc): void;
  timers?: Pick<Timers, 'after'>;
}

/** Runs the load steps, then claims a body that was written outside the editor. Returns null when there is none to claim. */
export function reconcilePageBody(page: ReconciledPage): OutsideBodyClaim | null {
  runPageLoadSteps({ ...page, isLocked: page.writesNothing }, page);

  const { updates, content, bodyWrittenOutside } = page.loaded;
  const facts = { bodyWrittenOutside, content, mayEdit: page.mayEdit(), writesNothing: page.writesNothing() };
  if (!content || !shouldClaimSeed(facts)) return null;

  const loaded = page.body.readBody();
  const land = () =>
    page.land(withTypedMeanwhile(content, { typed: page.typed, loaded, now: page.body.readBody() }));
  // The seed has put this body into an empty log already. Only the save that takes the mark off is left to do.
  const saveSeeded = () => {
    page.cachedCopy.markSaved();
    page.cachedCopy.queueSave(page.body.readBody());
  };
  return claimOutsideBody(
    async () => seedClaimOf(await page.claimPageSeed()),
    updates.length === 0 ? saveSeeded : land,
    page.timers,
  );
}
