import { createFakeDesktopBridge } from '../fake-desktop-bridge';

// Stands in for the main process on the page of `npm run dev`. The server writes a new sign-in into each load.
let signIn = document.querySelector<HTMLMetaElement>('meta[name="dev-sign-in"]')?.content ?? null;

const { desktop } = createFakeDesktopBridge('windows', {
  tokenVault: {
    read: async () => signIn,
    write: async (text) => void (signIn = text),
    clear: async () => void (signIn = null),
  },
});
Object.assign(window, { velmoraDesktop: desktop });

// Without a build, the service worker for pictures is a module, and the program's way to register it would fail.
navigator.serviceWorker.register = () => new Promise(() => {});
