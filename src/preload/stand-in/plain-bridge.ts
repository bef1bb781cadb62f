import { startInPage } from './start-in-page';

/** Gives the page direct access to the connection, for tests of the desktop shell with their own pages. */
startInPage({
  index: (wire) =>
    wire.expose('wire', { platform: wire.platform, ask: wire.ask, tell: wire.tell, on: wire.on }),
});
