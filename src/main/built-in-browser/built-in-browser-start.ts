/*
 * Puts the built-in browser together from its parts and returns what the rest of the program uses.
 * The tabs, the cursor and the record of working conversations need one another, so the order of
 * creation matters and some links are closures that are followed later. Requests of the agent go
 * through the runner, which checks their signature first, while the program windows use the
 * bridged browser. Both work on the same browser object and the same set of site hosts.
 */
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { BRIDGE_CHANNELS } from '../../shared/bridge-channels';
import type { ShellWindow } from '../desktop-shell/desktop-shell';
import { checkSignedRequest } from '../signed-requests/check-signed-request';
import type { SignedRequestRunner } from '../signed-requests/signed-request-runner';
import type { SiteClock } from '../signed-requests/site-clock';
import type { SiteKey } from '../signed-requests/site-key';
import { createChromeCursor } from './agent-cursor/chrome-cursor';
import { writeCursorLog } from './agent-cursor/cursor-log';
import { createTakeoverCursor } from './agent-cursor/takeover-cursor';
import { createWorkingConversations, type WorkingConversations } from './agent-cursor/working-conversations';
import { createWorkingFrame } from './agent-cursor/working-frame';
import { createAgentDownloads } from './agent-downloads/agent-downloads';
import { type BridgedBuiltInBrowser, bridgedBuiltInBrowser } from './bridged-built-in-browser';
import { browserKinds } from './browser-runner/browser-kinds';
import { createBrowserRunner } from './browser-runner/browser-runner';
import type { SeparateChrome } from './separate-chrome';
import { createChromeBrowser } from './chrome-browser';

export interface BuiltInBrowserBridgeParts {
  readonly browserRunner: SignedRequestRunner;
  readonly builtInBrowser: BridgedBuiltInBrowser;
}

export interface BuiltInBrowserParts {
  readonly chrome: SeparateChrome;
  readonly computer: { describe(): Promise<{ key: string }> };
  readonly siteKey: SiteKey;
  readonly siteClock: SiteClock;
  /** The Program Windows that are open now. */
  windows(): readonly ShellWindow[];
  readonly platform: string;
  readonly siteAddress: string;
  readonly timers?: Timers;
}

export function startBuiltInBrowser(parts: BuiltInBrowserParts) {
  const { computer, siteKey, siteClock, windows, platform, siteAddress, timers = systemTimers } = parts;
  const { findChrome, chromeProcess, chromeProfile } = parts.chrome;
  // Asks for the windows at every message, so a window that opened after the start is told as
  // well.
  const tellWindows = (channel: string, value: unknown) => {
    for (const { page } of windows()) page.send(channel, value);
  };

  // The host includes a port that is not the default one, so the same name on another port is a
  // different entry.
  const siteHosts = new Set([new URL(siteAddress).host]);
  const downloads = createAgentDownloads();
  const cursor = createChromeCursor({
    timers,
    log: writeCursorLog,
    frame: createWorkingFrame(timers),
    // Refers to a constant that is declared further down. This works because the function is
    // called later; a call before that declaration has run would throw.
    framed: (page) => working.holds(page),
  });
  const browser = createChromeBrowser({
    // The folder of the profile must be known before Chrome can be connected with it.
    connect: async () => chromeProcess.connect(await chromeProfile.folder()),
    onState: (state) => tellWindows(BRIDGE_CHANNELS.builtInBrowserStateChanged, state),
    downloads,
    cursor,
    platform,
  });
  const takeover = createTakeoverCursor(browser, cursor);
  // Closes the circle: the cursor asks this object which pages to frame, and this object calls the
  // cursor when that has changed.
  const working: WorkingConversations = createWorkingConversations(browser, cursor.frameChanged);

  const browserRunner = createBrowserRunner({
    browser,
    kinds: browserKinds,
    async check(signed, ranIds) {
      // The key of the computer is asked for again at each check and not kept here.
      const { key: computerKey } = await computer.describe();
      return checkSignedRequest(signed, { siteKey, siteClock, computerKey, ranIds });
    },
    downloads,
    onAgentOpened: (conversationId, tabId) =>
      tellWindows(BRIDGE_CHANNELS.builtInBrowserAgentOpened, { conversationId, tabId }),
    siteHosts,
    timers,
    platform,
  });
  const builtInBrowser = bridgedBuiltInBrowser({
    browser,
    takeover,
    working,
    findChrome,
    profile: chromeProfile,
    siteHosts,
  });
  return { working, bridgeParts: { browserRunner, builtInBrowser } };
}
