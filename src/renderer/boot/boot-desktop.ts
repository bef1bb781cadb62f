import { call } from '@velmora/core/http/endpoint';
import { HttpError, type HttpClient } from '@velmora/core/http/http-client';
import { createRetryPauses } from '@velmora/core/http/retry-pauses';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import type { TokenSource } from '@velmora/core/sign-in/token-source';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { withinTime } from '@velmora/core/time/within-time';
import { isPhoneVerifyRequired } from '@velmora/core/verification/phone-verify-required';
import { hasSkippedChooseAProject } from '@velmora/core/web/start-up/choose-a-project-skip';
import { loadWithOwnerCopy } from '@velmora/core/web/owner-copy/load-with-owner-copy';
import type { OwnerCopy } from '@velmora/core/web/owner-copy/owner-copy';
import type { SiteReach } from '@velmora/core/web/platform/site-reach';
import { startUpDataEndpoint, type StartUpData } from '@velmora/core/web/start-up/start-up-data';

export type PlainOutcome = 'login' | 'update-required' | 'needs-connection' | 'verify-email' | 'verify-phone';
export type SignedInOutcome = 'choose-a-project' | 'shell';

/** What the window shows when it is known who is signed in. */
export type DesktopBootOutcome = { kind: PlainOutcome } | { kind: SignedInOutcome; startUp: StartUpData };

export type DesktopBootHandlers = Record<PlainOutcome, () => void | Promise<void>> &
  Record<SignedInOutcome, (startUp: StartUpData) => void | Promise<void>>;

export interface DesktopBootParts {
  tokens: Pick<TokenSource, 'current'>;
  http: Pick<HttpClient, 'json'>;
  startUpCopy: OwnerCopy<StartUpData>;
  connectivity: Pick<SiteReach, 'isOnline' | 'subscribe' | 'siteFailed'>;
  localMemory: Pick<LocalMemory, 'read'>;
  timers?: Pick<Timers, 'after'>;
}

/** On a bad connection, a request may take minutes. After this time, the workspace opens from its stored copy. */
const ANSWER_WITHIN_MS = 10_000;

/** Fails if the site's response tells nothing about the person, for example because of an error on the site. */
export async function bootDesktop(parts: DesktopBootParts): Promise<DesktopBootOutcome> {
  const { tokens, http, connectivity, localMemory, timers = systemTimers } = parts;
  const signIn = tokens.current();
  if (signIn === null) return { kind: 'login' };
  const { ownerId } = signIn;
  const startUpCopy: OwnerCopy<StartUpData> = {
    ...parts.startUpCopy,
    // The person may have been verified since the copy was stored, and would be asked for a code again.
    async read(id) {
      const kept = await parts.startUpCopy.read(id);
      return kept && verificationOf(kept) === null ? kept : null;
    },
  };

  const read = async () => {
    const asked = call(http, startUpDataEndpoint);
    const late = new TypeError('Failed to fetch: the site did not answer in time.');
    try {
      return await withinTime(
        () => asked,
        ANSWER_WITHIN_MS,
        timers,
        () => late,
      );
    } catch (error) {
      const hasCopy = ownerId !== null && (await startUpCopy.read(ownerId)) !== null;
      if (error === late && !hasCopy) return asked;
      if (error === late) void connectivity.siteFailed();
      throw error;
    }
  };
  const load = () => loadWithOwnerCopy({ load: read, copy: startUpCopy, ownerId, connectivity });

  let loaded;
  try {
    const mayWait = connectivity.isOnline();
    loaded = await load();
    // Without a copy there is nothing else to show, so a gap is waited out, however long it lasts.
    const pauses = createRetryPauses({ timers, connection: connectivity, isPatient: true });
    while (loaded.kind === 'unavailable' && mayWait && (await pauses.next())) loaded = await load();
  } catch (error) {
    if (error instanceof HttpError && error.status === 426) return { kind: 'update-required' };
    if (error instanceof HttpError && isPhoneVerifyRequired(error.status, JSON.stringify(error.data))) {
      return { kind: 'verify-phone' };
    }
    if (tokens.current() === null) return { kind: 'login' };
    throw error;
  }
  if (loaded.kind === 'unavailable') return { kind: 'needs-connection' };

  const { value: startUp, fromCopy } = loaded;
  const verification = verificationOf(startUp);
  if (verification) return { kind: verification };
  const mayChoose = !startUp.belongsToAProject && !fromCopy;
  const offersProjects = mayChoose && !hasSkippedChooseAProject(localMemory, startUp.currentUser.id);
  return { kind: offersProjects ? 'choose-a-project' : 'shell', startUp };
}

/** What the person must still verify before the workspace opens. */
function verificationOf({ emailVerified, phoneVerificationRequired }: StartUpData) {
  if (!emailVerified) return 'verify-email';
  return phoneVerificationRequired ? 'verify-phone' : null;
}

export async function applyDesktopBootOutcome(
  outcome: DesktopBootOutcome,
  handlers: DesktopBootHandlers,
): Promise<void> {
  if ('startUp' in outcome) await handlers[outcome.kind](outcome.startUp);
  else await handlers[outcome.kind]();
}
