import type { Editor } from '@tiptap/core';
import type { PointerKind } from '@velmora/core/web/pointer/pointer-kind';
import type { BlockMenus } from '@velmora/editor/content-editor/block-menus/block-menus';
import { describeListPicks, followEditor } from '@velmora/editor/content-editor/block-menus/follow-editor';
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { useScrollLock } from '../use-scroll-lock';

interface BlockMenusOptions {
  menus: BlockMenus;
  editor: Editor | null;
  editable: boolean;
  root: HTMLElement | null;
  pointerKind: PointerKind;
}

/** Connects the block menus with their editor while the editing area is mounted. */
export function useBlockMenus({ menus, editor, editable, root, pointerKind }: BlockMenusOptions): void {
  const { slash, actions, chip } = menus;

  useEffect(() => (editor ? followEditor(editor, menus) : undefined), [editor, menus]);
  useEffect(() => (editor ? describeListPicks(editor.view.dom, slash) : undefined), [editor, slash]);

  // The chip beside a block follows the mouse, and on a touch screen the caret. At the first touch after the use of a
  // mouse it stays where it is until the caret moves, because that touch may be on the chip itself.
  useEffect(() => pointerKind.onChange((isTouch) => isTouch || chip.syncPin()), [pointerKind, chip]);

  useEffect(() => {
    if (editable) return;
    slash.close();
    actions.close();
  }, [editable, slash, actions]);

  const isListOpen = useStore(slash, (state) => state.list.open);
  const areActionsOpen = useStore(actions, (state) => state.open);
  useScrollLock(isListOpen || areActionsOpen, root);

  useEffect(() => actions.dispose, [actions]);
}
