import { randomUUID } from 'node:crypto';
import { systemTimers } from '@velmora/core/time/timers';
import type { CdpConnection } from '../chrome/cdp-connection';
import { MOST_CHARACTERS, TAKE_SELECTION } from '../page-acting/agent-clipboard';

/*
 * A page may write to the clipboard for some seconds after any press, and Chrome takes the agent's for a person's. So
 * while the agent acts in a page, and for as long as its last press counts, both ways to the clipboard are closed. What a
 * page copies during an act, as after a click on its button 複製, is kept for the agent's own clipboard.
 */

/** How long Chrome lets a page use a press. */
export const PRESS_COUNTS_MS = 5_000;

/** The event with which the page's own world hands a copy over to ours. No page can know its name before. */
const COPIES = `copies-${randomUUID()}`;

/**
 * Runs in the page's own world. A copy that nobody takes over goes to the person's clipboard as usual, if they have pressed
 * the button.
 */
export const HAND_OVER_COPIES = `{
  const { clipboard } = navigator;
  const isTaken = (data) =>
    !dispatchEvent(new CustomEvent('${COPIES}', { cancelable: true, detail: JSON.stringify(data) }));
  if (clipboard) {
    const { write, writeText } = Clipboard.prototype;
    clipboard.writeText = async (text) => {
      if (!isTaken({ 'text/plain': String(text) })) return writeText.call(clipboard, text);
    };
    clipboard.write = async (items) => {
      if (!isTaken({})) return write.call(clipboard, items);
      const data = {};
      for (const item of items) for (const type of item.types)
        if (type.startsWith('text/')) data[type] = await (await item.getType(type)).text();
      isTaken(data);
    };
  }
}`;

/**
 * Must run before a page's own scripts, because their listeners could otherwise keep the event from this one. The
 * agent's own copies are no trusted events.
 */
export const WATCH_COPIES = `
  // An element with such an id can be read from the window too.
  if (!Object.hasOwn(globalThis, 'agentActsUntil')) {
    globalThis.agentActsUntil = 0;
    globalThis.dropCopy = (event) => {
      if (!event.isTrusted || performance.now() > agentActsUntil) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      if (takesCopies) pageCopied = (${TAKE_SELECTION}).call(event.composedPath()[0], event.type, ${MOST_CHARACTERS}).data;
    };
    globalThis.takesCopies = false;
    globalThis.pageCopied = null;
    addEventListener('${COPIES}', (event) => {
      // After a failed act, nobody takes the copies any more.
      if (!takesCopies || performance.now() > agentActsUntil || event.detail.length > ${MOST_CHARACTERS}) return;
      event.preventDefault();
      pageCopied = JSON.parse(event.detail);
    });
    globalThis.whatCovers = () => [document.fullscreenElement, document.pointerLockElement,
      document.pictureInPictureElement, globalThis.documentPictureInPicture?.window];
    // The press would also let the page cover the person's screen, catch their mouse, or lay a window of its own, such as a
    // false password box, over the program in which they work. No event tells of that for sure: \`document.open()\` removes
    // the listeners. Nor does \`setTimeout\`, which the page can clear.
    globalThis.giveBack = () => {
      if (performance.now() > agentActsUntil) return;
      const [screen, mouse, video, window] = whatCovers().map((thing) => !personsOwn.includes(thing) && thing);
      if (screen) document.exitFullscreen();
      if (mouse) document.exitPointerLock();
      if (video) document.exitPictureInPicture();
      if (window) window.close();
      const look = globalThis.nextLook = {};
      scheduler.postTask(() => look === nextLook && giveBack(), { delay: 50 });
    };
    globalThis.personsOwn = [];
  }
  // A frame's first document can hand its window on to the next one, which removes the listeners alone.
  for (const type of ['copy', 'cut']) addEventListener(type, dropCopy, true);`;
export const ACT_BEGINS = `${WATCH_COPIES}
  if (performance.now() > agentActsUntil) personsOwn = whatCovers();
  agentActsUntil = Infinity;
  takesCopies = true;
  pageCopied = null;
  giveBack();`;
/** Returns what the page has copied since the act began. From then on, the next copy is the person's again. */
export const TAKE_COPIED = 'globalThis.takesCopies = false; globalThis.pageCopied ?? null';
/** Also for a document that is loaded later: a frame that was there at the press can still use it in its next one. */
export const actEnds = (now = Date.now()) =>
  `globalThis.agentActsUntil = performance.now() + Math.min(${PRESS_COUNTS_MS}, ${now + PRESS_COUNTS_MS} - Date.now()); globalThis.giveBack?.();`;

/** The origins in whose pages the agent acts now, once for each act. */
const actsIn = new WeakMap<CdpConnection, string[]>();

/** Takes the permission for `navigator.clipboard` from these origins. Returns the function that ends it. */
export async function denyClipboard(connection: CdpConnection, origins: readonly string[]) {
  const denied = actsIn.get(connection) ?? [];
  actsIn.set(connection, denied);
  denied.push(...origins);
  const deny = (origin: string) =>
    connection
      .send('Browser.setPermission', { permission: { name: 'clipboard-write' }, setting: 'denied', origin })
      .catch(() => {});
  await Promise.all(origins.map(deny));

  return () =>
    void systemTimers.after(PRESS_COUNTS_MS, () => {
      for (const origin of origins) denied.splice(denied.indexOf(origin), 1);
      // Chrome can only give back the permissions of all origins together.
      connection.send('Browser.resetPermissions').catch(() => {});
      for (const origin of new Set(denied)) void deny(origin);
    });
}
