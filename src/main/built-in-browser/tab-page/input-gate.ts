import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { isWebAddress } from '@velmora/core/text/is-web-address';
import { systemTimers } from '@velmora/core/time/timers';
import { withinTime } from '@velmora/core/time/within-time';
import { type CdpConnection, nullIfRefused } from '../chrome/cdp-connection';
import type { TargetInfo } from '../chrome/target-info';
import { evaluateIn } from './page-elements';
import { framesOf, type PageFrame, reachableFrames } from './page-frames';
import type { ChromeTabSession } from './chrome-tab-session';
import type { PageDriver } from './page-driver';
import {
  ACT_BEGINS,
  actEnds,
  type CopiedData,
  denyClipboard,
  PRESS_COUNTS_MS,
  TAKE_COPIED,
  WATCH_COPIES,
} from './persons-clipboard';
import { driverOfThisDocument } from './request-driver';

/**
 * Chrome sends a key or a click to the document that is there when it arrives. By then the page
 * may have gone to another website, or have laid a frame of one over the button. So during an act, every document of
 * the tab ignores input, including those that load meanwhile. Only the documents that the agent may act in receive
 * it.
 */
export interface InputGate {
  /**
   * Runs the act after the earlier acts have ended. It gets the page that receives its input, and a driver that works
   * as long as this page is shown.
   */
  during<Result>(
    driver: PageDriver,
    act: (page: PageFrame, driver: PageDriver) => Promise<Result>,
  ): Promise<Result>;
  /**
   * Whether a document that ignores input received some of the last act's input. Must be called after the page has
   * settled.
   */
  droppedInput(): Promise<boolean>;
  /** Returns what the page has copied because of the last act. Must be called after the page has settled. */
  copied(): Promise<CopiedData | null>;
}

/**
 * The listeners run in an isolated world, so no page can see them. Tab and Escape are allowed, because they only move
 * the focus out of a frame or a field.
 */
const IGNORE_INPUT = `${ACT_BEGINS} (() => {
  const listening = new AbortController();
  const gate = globalThis.gate = { hasDropped: false, open: () => listening.abort() };
  const drop = (event) => {
    if (!event.isTrusted || event.key === 'Tab' || event.key === 'Escape') return;
    event.stopImmediatePropagation();
    // The page does not notice the wheel, but Chrome still scrolls. Otherwise, a video or a map in the middle of a page
    // would hold it there.
    if (event.type === 'wheel') return;
    event.preventDefault();
    // Only counts the beginning of a press. Its end may arrive after the page has handled the beginning and has
    // opened the next document.
    gate.hasDropped ||= /down$|^beforeinput$/.test(event.type);
  };
  const types = 'pointerdown mousedown pointerup mouseup click auxclick dblclick contextmenu wheel ' +
    'keydown keypress keyup beforeinput';
  for (const type of types.split(' '))
    addEventListener(type, drop, { capture: true, passive: false, signal: listening.signal });
})()`;
const OPEN_GATE = 'globalThis.gate?.open()';
const HAS_DROPPED = 'globalThis.gate?.hasDropped === true';

const WORLD = 'velmora-gate';
export const WATCH_COPIES_IN_GATE = { worldName: WORLD, runImmediately: true, source: WATCH_COPIES };
/** Limits the wait, because a page can have any number of frames, and they may not respond. */
const MOST_WAIT_MS = 1_000;
const MOST_INSTALL_MS = 15_000;

type Send = PageDriver['send'];

export function createInputGate(connection: CdpConnection, session: ChromeTabSession): InputGate {
  const inTurn = createOneAfterAnother();
  let framesDropped = false;

  return {
    during: (driver, act) =>
      inTurn(async () => {
        framesDropped = false;
        const others = ignoreInputOf(connection, await session.session());
        let allowClipboard = () => {};
        try {
          // Unlike the gate's own commands, the request's driver does not wait for a page that cannot respond.
          const here = driverOfThisDocument(driver);
          const frames = await framesOf(driver);
          await others.allIgnoreInput();
          const origins = Array.from(frames.byId.values(), ({ securityOrigin = '' }) => securityOrigin);
          allowClipboard = await denyClipboard(connection, [...new Set(origins)].filter(isWebAddress));
          for (const [id, origin] of await reachableFrames(here, frames)) {
            // The frame may have gone to another website since it was listed.
            const isSame = `origin === ${JSON.stringify(origin)}`;
            await evaluateIn(here, id, WORLD, `${isSame} && ${OPEN_GATE}`).catch(nullIfRefused);
          }
          return await act(frames.main, here);
        } finally {
          allowClipboard();
          framesDropped = await others.takeInputAgain();
        }
      }),
    droppedInput: async () => framesDropped || hasDroppedInput(session.sendCommand),
    async copied() {
      const copies = (await inEachFrame(session.sendCommand, TAKE_COPIED)) as (CopiedData | null)[];
      return copies.find((data) => data && Object.values(data).some((text) => text !== '')) ?? null;
    },
  };
}

/**
 * Makes every document of a tab ignore input. Chrome runs most frames of other websites in their own process, with
 * their own session.
 */
function ignoreInputOf(connection: CdpConnection, tabSession: string) {
  const sendTo =
    (sessionId: string): Send =>
    (method, params) =>
      connection.send(method, params, sessionId);
  const frameSessions = new Set<string>();
  const installs: Promise<unknown>[] = [];
  let isOver = false;

  const install = (send: Send) =>
    Promise.all([runInEveryFrame(send, IGNORE_INPUT), send('Target.setAutoAttach', ATTACH_TO_FRAMES)]);
  const unsubscribe = connection.on<{ sessionId: string; targetInfo: TargetInfo }>(
    'Target.attachedToTarget',
    ({ sessionId, targetInfo }, parent = '') => {
      if (parent !== tabSession && !frameSessions.has(parent)) return;
      const send = sendTo(sessionId);
      // Chrome shows a PDF in a frame of its own viewer.
      if (!isOver && !targetInfo.url.startsWith('chrome-extension:')) {
        frameSessions.add(sessionId);
        installs.push(install(send).catch(() => {}));
      }
      send('Runtime.runIfWaitingForDebugger').catch(() => {});
    },
  );
  const sendToTab = sendTo(tabSession);
  const installed = install(sendToTab);
  installed.catch(() => {});

  return {
    async allIgnoreInput(): Promise<void> {
      // A page that hangs or shows a dialog would otherwise delay every later act too.
      await withinTime(
        () => installed,
        MOST_INSTALL_MS,
        systemTimers,
        () => new Error('The page does not respond.'),
      );
      const all = async () => {
        // Waiting for a frame can add the frames inside it to the list.
        for (const frame of installs) await frame;
      };
      await withinTime(all, MOST_WAIT_MS, systemTimers).catch(() => {});
    },
    /** Returns whether a frame has dropped any input. */
    async takeInputAgain(): Promise<boolean> {
      isOver = true;
      const endOfAct = `${OPEN_GATE}; ${actEnds()}`;
      // A page that shows a dialog only runs this after the person has answered it.
      installed
        .then(([{ identifier }]) => {
          sendToTab('Page.removeScriptToEvaluateOnNewDocument', { identifier }).catch(() => {});
          return runInEveryFrame(sendToTab, endOfAct);
        })
        .then(({ identifier }) =>
          systemTimers.after(PRESS_COUNTS_MS, () => {
            sendToTab('Page.removeScriptToEvaluateOnNewDocument', { identifier }).catch(() => {});
          }),
        )
        .catch(() => {});
      const dropped = await Promise.all(
        Array.from(frameSessions, (sessionId) => {
          const send = sendTo(sessionId);
          const hasDropped = hasDroppedInput(send);
          runInEveryFrame(send, endOfAct).catch(() => {});
          return hasDropped;
        }),
      );
      // A frame that is created before this would wait to be started.
      sendToTab('Target.setAutoAttach', { autoAttach: false, waitForDebuggerOnStart: false }).then(
        unsubscribe,
        unsubscribe,
      );
      return dropped.includes(true);
    },
  };
}

const ATTACH_TO_FRAMES = {
  autoAttach: true,
  waitForDebuggerOnStart: true,
  flatten: true,
  filter: [{ type: 'iframe' }],
};

/** Runs a script in every frame, and also in later documents until it is removed. */
const runInEveryFrame = (send: Send, source: string) =>
  send<{ identifier: string }>('Page.addScriptToEvaluateOnNewDocument', {
    source,
    worldName: WORLD,
    runImmediately: true,
  });

const hasDroppedInput = async (send: Send) => (await inEachFrame(send, HAS_DROPPED)).includes(true);

/** Returns the value in each frame of this session, or null for one that is gone. */
function inEachFrame(send: Send, expression: string): Promise<unknown[]> {
  const ask = async () => {
    const frames = [...(await framesOf({ send })).byId.keys()];
    return Promise.all(frames.map((id) => evaluateIn({ send }, id, WORLD, expression).catch(() => null)));
  };
  return withinTime(ask, MOST_WAIT_MS, systemTimers).catch(() => []);
}
