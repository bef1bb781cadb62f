import { createFakeDesktopBridge } from '../fake-desktop-bridge';

// Replaces the main process on the page of `npm run dev`. The development server writes a new sign-in into the page
// each time it is loaded.
let signIn = document.querySelector<HTMLMetaElement>('meta[name="dev-sign-in"]')?.content ?? null;

const { desktop } = createFakeDesktopBridge('windows', {
  tokenVault: {
    read: async () => signIn,
    write: async (text) => void (signIn = text),
    clear: async () => void (signIn = null),
  },
});
Object.assign(window, { velmoraDesktop: desktop });

// The program registers its service worker for pictures as a classic script. Before a build, that file is still an ES
// module, so registering it would fail.
navigator.serviceWorker.register = () => new Promise(() => {});
