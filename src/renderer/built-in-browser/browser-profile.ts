import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import type { Companion } from '../computer-parts/companion';

type Bridge = Pick<VelmoraDesktop['builtInBrowser'], 'signedInAs'>;

/**
 * Gives the Browser Profile to this person, which deletes those of all earlier people. Calling it again for the same
 * person changes nothing.
 */
export function tellWhoIsSignedIn(builtInBrowser: Bridge, personId: string): void {
  builtInBrowser.signedInAs(personId).catch((error: unknown) => {
    console.warn('[BuiltInBrowser] the profile was not given to the signed-in person', error);
  });
}

export function browserProfileCompanion(
  builtInBrowser: Bridge & Pick<VelmoraDesktop['builtInBrowser'], 'siteIsAlsoAt'>,
): Companion {
  return ({ startUp }) => {
    tellWhoIsSignedIn(builtInBrowser, startUp.currentUser.id);
    if (startUp.siteUrl !== null)
      builtInBrowser.siteIsAlsoAt(startUp.siteUrl).catch((error: unknown) => {
        console.warn('[BuiltInBrowser] the agent may act on the website of the program', error);
      });
    return () => {};
  };
}
