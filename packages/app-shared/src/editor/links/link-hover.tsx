/*
 * Connects the store that tracks the hovered link with the popup that edits it. The store follows
 * the pointer over the root while the body is editable, and its `link` decides whether the popup
 * is drawn. Applying and removing change the document at `link.pos` and then close the popup,
 * while opening leaves it there.
 */
import type { Editor } from '@tiptap/core';
import { createLinkBoxStore, type OpenLink } from '@velmora/editor/content-editor/link-box-store';
import { completeAddress, removeLinkAt, setLinkUrlAt } from '@velmora/editor/content-editor/link-commands';
import { useLinkOpening } from '@velmora/hooks/platform/platform-context';
import { useEffect, useLayoutEffect, useRef, useState, type RefObject } from 'react';
import { useStore } from 'zustand';
import { placeBox } from '../place-box';
import { LinkPopover } from './link-popover';

export interface LinkHoverProps {
  editor: Editor;
  root: HTMLElement | null;
  editable: boolean;
}

type Box = RefObject<HTMLDivElement | null>;

/** The popup that opens when the pointer rests on a link. In a read-only body, a click opens the link directly. */
export function LinkHover({ editor, root, editable }: LinkHoverProps) {
  const linkOpening = useLinkOpening();
  const box = useRef<HTMLDivElement>(null);
  const { link, keepOpen, scheduleClose, close } = useLinkHover({ editor, root, editable, box });
  const place = useLinkBoxPlace(link, box);
  if (!link || !editable) return null;

  function finish(): void {
    // Only a focus inside the popup goes back to the editor; one elsewhere is left alone. This
    // comes before `close`, because the focused element disappears with the popup.
    if (box.current?.contains(document.activeElement)) editor.view.focus();
    close();
  }

  return (
    <LinkPopover
      key={link.url}
      ref={box}
      {...place}
      url={link.url}
      onApply={(text) => {
        setLinkUrlAt(editor, link.pos, text);
        finish();
      }}
      onRemove={() => {
        removeLinkAt(editor, link.pos);
        finish();
      }}
      onOpen={(text) => {
        // Text that cannot be completed to an address, such as blanks, opens nothing.
        const address = completeAddress(text);
        if (address) void linkOpening.open(address);
      }}
      onClose={finish}
      onKeep={keepOpen}
      onLeave={scheduleClose}
    />
  );
}

function useLinkHover({ editor, root, editable, box }: LinkHoverProps & { box: Box }) {
  // The store gets a function instead of the element, because the popup does not exist yet when
  // the store is created.
  const [store] = useState(() => createLinkBoxStore(editor, () => box.current));
  useEffect(() => (root && editable ? store.follow(root) : undefined), [store, root, editable]);
  return { ...store, link: useStore(store, (state) => state.link) };
}

function useLinkBoxPlace(link: OpenLink | null, box: Box): { left: number; top: number } {
  const [placed, setPlaced] = useState<{ link: OpenLink; left: number; top: number } | null>(null);
  useLayoutEffect(() => {
    if (!link || !box.current) return;
    return placeBox([link.anchor, box.current, 'top-start'], (left, top) => setPlaced({ link, left, top }));
  }, [link, box]);
  // A computed position counts only for the link it was computed for. Until the one for a new link
  // arrives, the popup stands at `link.start`, not at the previous link.
  const { left = 0, top = 0 } = (placed?.link === link ? placed : link?.start) ?? {};
  return { left, top };
}
