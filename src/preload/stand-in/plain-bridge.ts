import { startInPage } from './start-in-page';

/** Hands the page the wire itself, for tests of the desktop shell with pages of their own. */
startInPage({
  index: (wire) =>
    wire.expose('wire', { platform: wire.platform, ask: wire.ask, tell: wire.tell, on: wire.on }),
});
