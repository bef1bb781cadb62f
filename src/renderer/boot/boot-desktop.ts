import { HttpError, type HttpClient } from '@velmora/core/http/http-client';
import type { Connectivity, LocalMemory } from '@velmora/core/platform/platform-interfaces';
import type { TokenSource } from '@velmora/core/sign-in/token-source';
import { hasSkippedChooseAProject } from '@velmora/core/web/choose-a-project-skip';
import { loadStartUpData } from '@velmora/core/web/load-start-up-data';
import type { OwnerCopy } from '@velmora/core/web/owner-copy';
import type { StartUpData } from '@velmora/core/web/start-up-data';

export type PlainOutcome = 'login' | 'update-required' | 'needs-connection' | 'verify-email' | 'verify-phone';
export type SignedInOutcome = 'choose-a-project' | 'shell';

/** What the window shows once the start knows who is signed in. */
export type DesktopBootOutcome = { kind: PlainOutcome } | { kind: SignedInOutcome; startUp: StartUpData };

export type DesktopBootHandlers = Record<PlainOutcome, () => void> &
  Record<SignedInOutcome, (startUp: StartUpData) => void>;

export interface DesktopBootParts {
  tokens: Pick<TokenSource, 'current'>;
  http: Pick<HttpClient, 'json'>;
  startUpCopy: OwnerCopy<StartUpData>;
  connectivity: Pick<Connectivity, 'isOnline'>;
  localMemory: Pick<LocalMemory, 'read'>;
}

/** Fails where the site answered with something that tells nothing of the person, such as a fault of its own. */
export async function bootDesktop(parts: DesktopBootParts): Promise<DesktopBootOutcome> {
  const { tokens, http, startUpCopy, connectivity, localMemory } = parts;
  const signIn = tokens.current();
  if (signIn === null) return { kind: 'login' };

  let loaded;
  try {
    loaded = await loadStartUpData({ http, copy: startUpCopy, ownerId: signIn.ownerId, connectivity });
  } catch (error) {
    if (error instanceof HttpError && error.status === 426) return { kind: 'update-required' };
    if (tokens.current() === null) return { kind: 'login' };
    throw error;
  }
  if (loaded.kind === 'unavailable') return { kind: 'needs-connection' };

  const { value: startUp, fromCopy } = loaded;
  if (!startUp.emailVerified) return { kind: 'verify-email' };
  if (startUp.phoneVerificationRequired) return { kind: 'verify-phone' };
  const mayChoose = !startUp.belongsToAProject && !fromCopy;
  const offersProjects = mayChoose && !hasSkippedChooseAProject(localMemory, startUp.currentUser.id);
  return { kind: offersProjects ? 'choose-a-project' : 'shell', startUp };
}

export function applyDesktopBootOutcome(outcome: DesktopBootOutcome, handlers: DesktopBootHandlers): void {
  if ('startUp' in outcome) handlers[outcome.kind](outcome.startUp);
  else handlers[outcome.kind]();
}
