import type { Editor, EditorEvents } from '@tiptap/core';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { changeMapping, comesFromOthers } from './change-mapping';
import { linkAt } from './link-commands';
import { linkAnchorFrom, scrollMovesLink } from './link-hover';

const OPEN_DELAY_MS = 400;
const CLOSE_DELAY_MS = 200;

export interface OpenLink {
  anchor: HTMLAnchorElement;
  url: string;
  /** The position in the document just inside the link. */
  pos: number;
  /** The position of the link's top left corner in the viewport. */
  start: { left: number; top: number };
}

export interface LinkBoxStore extends StoreApi<{ link: OpenLink | null }> {
  /** Reacts to the pointer, to scrolling and to the editor, until the returned function is called. */
  follow(root: HTMLElement): () => void;
  keepOpen(): void;
  scheduleClose(): void;
  close(): void;
}

/** Decides when the popover of a link is open, and for which link. */
export function createLinkBoxStore(
  editor: Editor,
  box: () => Element | null,
  timers: Timers = systemTimers,
): LinkBoxStore {
  const store = createStore<{ link: OpenLink | null }>(() => ({ link: null }));
  /** The link under the pointer, with the timer that opens its popover. */
  let hovered: { anchor: HTMLAnchorElement; cancelOpen?(): void } | null = null;
  let cancelClose: (() => void) | null = null;

  const isInBox = (target: EventTarget | null) => target instanceof Node && Boolean(box()?.contains(target));
  /** An address that is being typed must not be lost when the pointer moves. */
  const isTypedIn = () => isInBox(document.activeElement);

  function forgetHovered(): void {
    hovered?.cancelOpen?.();
    hovered = null;
  }

  function keepOpen(): void {
    cancelClose?.();
    cancelClose = null;
  }

  function close(): void {
    forgetHovered();
    keepOpen();
    if (store.getState().link) store.setState({ link: null });
  }

  function scheduleClose(): void {
    forgetHovered();
    if (!store.getState().link) return;
    cancelClose ??= timers.after(CLOSE_DELAY_MS, () => {
      cancelClose = null;
      if (!isTypedIn()) close();
    });
  }

  function open(anchor: HTMLAnchorElement): void {
    if (editor.isDestroyed || !editor.view.dom.contains(anchor)) return;
    const { left, top } = anchor.getBoundingClientRect();
    const url = anchor.getAttribute('href') ?? '';
    store.setState({ link: { anchor, url, pos: editor.view.posAtDOM(anchor, 0) + 1, start: { left, top } } });
  }

  function hover(anchor: HTMLAnchorElement | null): void {
    if (!anchor) return scheduleClose();
    keepOpen();
    if (anchor === hovered?.anchor) return;
    forgetHovered();
    const isOpen = anchor === store.getState().link?.anchor;
    hovered = isOpen
      ? { anchor }
      : { anchor, cancelOpen: timers.after(OPEN_DELAY_MS, () => isTypedIn() || open(anchor)) };
  }

  function followScroll({ target }: Event): void {
    const { link } = store.getState();
    if (!link) {
      if (hovered && scrollMovesLink(target, hovered.anchor)) close();
      return;
    }
    // The browser also scrolls to keep the link in its place when somebody else adds lines above it.
    const { left, top } = link.anchor.getBoundingClientRect();
    const hasMoved = Math.abs(left - link.start.left) >= 1 || Math.abs(top - link.start.top) >= 1;
    if (hasMoved && scrollMovesLink(target, link.anchor)) close();
  }

  function followChange({ transaction, appendedTransactions }: EditorEvents['update']): void {
    if (!comesFromOthers(transaction)) return close();
    const { link } = store.getState();
    if (!link) return;
    const pos = [transaction, ...appendedTransactions].reduce(
      (at, each) => changeMapping(each).map(at),
      link.pos,
    );
    const found = linkAt(editor, pos);
    const anchor = found && linkAnchorFrom(editor.view.domAtPos(found.from + 1, -1).node, editor.view.dom);
    if (anchor?.getAttribute('href') === link.url) open(anchor);
    else close();
  }

  return {
    ...store,
    follow(root) {
      const stop = new AbortController();
      const { signal } = stop;
      root.addEventListener('mouseover', ({ target }) => hover(linkAnchorFrom(target, root)), { signal });
      // If the pointer has moved into the popover, no close is scheduled, because the popover's own "enter" event came
      // earlier and could not cancel it.
      root.addEventListener(
        'mouseleave',
        ({ relatedTarget }) => (isInBox(relatedTarget) ? forgetHovered() : scheduleClose()),
        { signal },
      );
      window.addEventListener('scroll', followScroll, { capture: true, signal });
      editor.on('update', followChange);
      return () => {
        stop.abort();
        editor.off('update', followChange);
        close();
      };
    },
    keepOpen,
    scheduleClose,
    close,
  };
}
