/*
 * Connects the Login Screen to the browser sign-in, the bridge and the window, and draws it.
 */
import { START_PATH } from '../../shared/start-path';
import type { BootHandlersParts } from '../boot/desktop-boot-handlers';
import { LoginScreen } from './login-screen';
import { createLoginSession } from './login-session';
import { signInThroughTheBrowser } from './sign-in-through-the-browser';

export function drawLoginScreen(parts: BootHandlersParts): void {
  const { siteAddress, bridge, windowRoot, site, deviceClearing, goTo } = parts;
  const session = createLoginSession({
    signIn: () => signInThroughTheBrowser({ signIn: bridge.signIn, siteAddress, tokens: site.tokens }),
    cancel: () => bridge.signIn.cancel(),
    async signedIn() {
      // The start page is opened only after clearing has finished. The session keeps waiting
      // meanwhile, so the button cannot begin another sign-in.
      await deviceClearing.clear();
      goTo(START_PATH);
    },
  });
  windowRoot.draw(<LoginScreen session={session} />);
}
