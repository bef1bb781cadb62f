import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import type { Companion } from '../computer-parts/companion';

type Bridge = Pick<VelmoraDesktop['builtInBrowser'], 'signedInAs'>;

/** Makes the Browser Profile this person's, which deletes every earlier person's. Telling it again changes nothing. */
export function tellWhoIsSignedIn(builtInBrowser: Bridge, personId: string): void {
  builtInBrowser.signedInAs(personId).catch((error: unknown) => {
    console.warn('[BuiltInBrowser] the profile did not follow the person', error);
  });
}

export function browserProfileCompanion(builtInBrowser: Bridge): Companion {
  return ({ startUp }) => {
    tellWhoIsSignedIn(builtInBrowser, startUp.currentUser.id);
    return () => {};
  };
}
