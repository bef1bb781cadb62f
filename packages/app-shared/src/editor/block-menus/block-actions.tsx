/*
 * Connects the store of the block actions to the menu and its submenu. The store holds the state,
 * and this component keeps only a ref to the box. When the store opens, the menu is rendered into
 * the body first, because its box must exist before it can be registered and placed beside the
 * opener.
 */
import { registerMenu } from '@velmora/core/web/keyboard/page-keys';
import type { BlockActionsStore } from '@velmora/editor/content-editor/block-menus/block-actions-store';
import { useEscapeCapture } from '@velmora/hooks/shared/use-escape-capture';
import { useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { useStore } from 'zustand';
import { useOutsideClose } from './use-outside-close';
import { placeBox } from '../place-box';
import { BlockActionsMenu } from './block-actions-menu';
import { SlashMenu } from './slash-menu';

/**
 * A press on the parent menu counts as inside the submenu.
 */
const SUBMENU_SELECTORS = ['[data-editor-block-menu]'];
const MENU_SELECTORS = [...SUBMENU_SELECTORS, '[data-editor-slash]'];

/** The menu that opens from a block's grip, with its submenu. */
export function BlockActions({ store }: { store: BlockActionsStore }) {
  const open = useStore(store, (state) => state.open);
  const opener = useStore(store, (state) => state.opener);
  const left = useStore(store, (state) => state.left);
  const top = useStore(store, (state) => state.top);
  const placed = useStore(store, (state) => state.placed);
  const { index, ...submenu } = useStore(store, (state) => state.submenu);
  const box = useRef<HTMLDivElement>(null);

  // Reads the store when it is called, so a handler does not see the `open` of an older render.
  const isOpen = () => store.getState().open;
  useOutsideClose({ isOpen, inside: MENU_SELECTORS, close: store.close });
  useEscapeCapture(() => opener, store.close, isOpen);
  // The ref is filled only once the open menu has been rendered, so this runs again when `open`
  // changes.
  useLayoutEffect(() => (open ? registerMenu(box.current) : undefined), [open]);
  // Runs before the browser paints. It does nothing once the store says that the menu is placed,
  // or while there is no opener or box to measure.
  useLayoutEffect(() => {
    if (placed || !opener || !box.current) return;
    return placeBox([opener, box.current, 'left-start'], store.place);
  }, [placed, opener, store]);

  // This return must stay below the hooks, which have to run in every render.
  if (!open) return null;
  return (
    <>
      {createPortal(
        <BlockActionsMenu
          ref={box}
          left={left}
          top={top}
          isSubmenuOpen={submenu.open}
          onOpenSubmenu={store.openSubmenu}
          onCloseSubmenu={store.scheduleSubmenuClose}
          onDuplicate={store.duplicateBlock}
          onRemove={store.deleteBlock}
        />,
        document.body,
      )}
      {submenu.open && (
        <SlashMenu
          {...submenu}
          selectedIndex={index}
          title="變更區塊"
          inside={SUBMENU_SELECTORS}
          onOpenChange={store.setSubmenuOpen}
          onMouseEnter={store.cancelSubmenuClose}
          onPick={store.pickSubmenuRow}
          onSelect={store.runChange}
        />
      )}
    </>
  );
}
