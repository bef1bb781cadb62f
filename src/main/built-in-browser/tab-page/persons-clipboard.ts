import { randomUUID } from 'node:crypto';
import { systemTimers } from '@velmora/core/time/timers';
import type { CdpConnection } from '../chrome/cdp-connection';

/*
 * For some seconds after any press, a page may write to the clipboard, and Chrome takes the agent's presses for the
 * person's. So while the agent acts in a page, and for as long as its last press counts, the page can write to the
 * clipboard neither with a copy event nor through `navigator.clipboard`. What a page copies during an act, as after a
 * click on its button 複製, is kept for the agent's own clipboard.
 */

/** How long Chrome lets a page use a press. */
export const PRESS_COUNTS_MS = 5_000;

/** The copied texts by their type, such as "text/plain". */
export type CopiedData = Readonly<Record<string, string>>;

export const MOST_CHARACTERS = 1_000_000;

/**
 * Returns the data that a copy or a cut puts into the clipboard. `isUnhandled` tells that the page did not handle the
 * event itself. The page may put its own data into the event, as it does for a person. A text box keeps its selection
 * when the focus moves on to a link, and the document's selection still returns that text. It may be the number of a
 * card, so such a selection is removed first.
 */
export const TAKE_SELECTION = `function (kind, most) {
  const isBox = typeof this.selectionStart === 'number' && typeof this.value === 'string';
  const selection = this.getRootNode().getSelection?.() ?? this.ownerDocument.getSelection();
  // These two types of input do not report their selection.
  const isClosedBox = this.matches('input') && /^(email|number)$/.test(this.type);
  const isLeftBehind = selection.isCollapsed && selection.toString() !== '';
  if (isLeftBehind && !isBox && !isClosedBox) selection.removeAllRanges();
  const clipboardData = new DataTransfer();
  const event = new ClipboardEvent(kind, { clipboardData, bubbles: true, cancelable: true, composed: true });
  const isUnhandled = this.dispatchEvent(event);
  const selected = isBox ? this.value.slice(this.selectionStart, this.selectionEnd) : selection.toString();
  const data = isUnhandled
    ? { 'text/plain': selected }
    : Object.fromEntries([...clipboardData.types].map((type) => [type, clipboardData.getData(type)]));
  const length = Object.values(data).join('').length;
  return { data: length > most ? {} : data, length, isUnhandled };
}`;

/** The event that passes a copy from the page's own world to ours. No page can know its random name. */
const COPIES = `copies-${randomUUID()}`;

/**
 * Runs in the page's own world. Outside an act of the agent, the isolated world does not take the copy. It then goes to
 * the person's clipboard as usual.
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
 * Must run before a page's own scripts, because their listeners could otherwise stop the event first. The events of the
 * agent's own copies are not trusted, so they are ignored here.
 */
export const WATCH_COPIES = `
  // \`hasOwn\` ignores an element with this id, which \`globalThis\` would also return.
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
      // After a failed act, the copies are not read any more.
      if (!takesCopies || performance.now() > agentActsUntil || event.detail.length > ${MOST_CHARACTERS}) return;
      event.preventDefault();
      pageCopied = JSON.parse(event.detail);
    });
    globalThis.whatCovers = () => [document.fullscreenElement, document.pointerLockElement,
      document.pictureInPictureElement, globalThis.documentPictureInPicture?.window];
    // The agent's press would also let the page cover the person's screen, catch their mouse, or open a window of its
    // own, such as a false password box, over the program in which they work. This is checked repeatedly, because no
    // event reports it for sure: \`document.open()\` removes the listeners. \`setTimeout\` is not used, because the
    // page can clear it.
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
  // The second document of a frame can get the window object of the first one, but without its listeners. So they are
  // added each time.
  for (const type of ['copy', 'cut']) addEventListener(type, dropCopy, true);`;
export const ACT_BEGINS = `${WATCH_COPIES}
  if (performance.now() > agentActsUntil) personsOwn = whatCovers();
  agentActsUntil = Infinity;
  takesCopies = true;
  pageCopied = null;
  giveBack();`;
/**
 * Returns what the page has copied since the act began. The agent gets no later copies, and the person gets them once the
 * agent's press no longer counts.
 */
export const TAKE_COPIED = 'globalThis.takesCopies = false; globalThis.pageCopied ?? null';
/** Ends an act, also in documents that are loaded later: a frame can still use a press in its next document. */
export const actEnds = (now = Date.now()) =>
  `globalThis.agentActsUntil = performance.now() + Math.min(${PRESS_COUNTS_MS}, ${now + PRESS_COUNTS_MS} - Date.now()); globalThis.giveBack?.();`;

/** The origins in whose pages the agent acts now, once for each act. */
const actsIn = new WeakMap<CdpConnection, string[]>();

/** Denies these origins `navigator.clipboard`. Returns the function that allows it again after some seconds. */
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
