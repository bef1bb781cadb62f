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
import { type LoadedPage, type PageLoad, runPageLoadSteps } from './page-load-steps';

export interface ReconciledPage extends LoadedPage, Omit<PageLoad, 'isLocked'> {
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

  const { content, bodyWrittenOutside } = page.loaded;
  const facts = { bodyWrittenOutside, content, mayEdit: page.mayEdit(), writesNothing: page.writesNothing() };
  if (!content || !shouldClaimSeed(facts)) return null;

  const loaded = page.body.readBody();
  return claimOutsideBody(
    async () => seedClaimOf(await page.claimPageSeed()),
    () => page.land(withTypedMeanwhile(content, { typed: page.typed, loaded, now: page.body.readBody() })),
    page.timers,
  );
}
