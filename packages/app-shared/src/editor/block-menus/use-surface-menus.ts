/*
 * Builds the menus of one editing surface and returns the same bundle at each render. The menus
 * receive functions instead of values, so they look up the editor, the editable flag and the kind
 * of pointer on the live surface when they need them. This is what lets them exist while there is
 * no editor yet.
 */
import { createBlockMenus } from '@velmora/editor/content-editor/block-menus/block-menus';
import { createChipHandle } from '@velmora/editor/content-editor/block-menus/chip-handle';
import { pinToCaret, pinToSelectedBlocks } from '@velmora/editor/content-editor/block-menus/pin-rules';
import { blockMenuItems, type SlashItem } from '@velmora/editor/content-editor/slash-items';
import { useId, useState } from 'react';
import { holdLiveSurface, slashContext } from '../live-surface';

/** Creates the block menus once, before the editor is created. */
export function useSurfaceMenus(
  first: Parameters<typeof holdLiveSurface>[0],
  extraSlashItems?: readonly SlashItem[],
) {
  const listId = useId();
  // Later values of first and extraSlashItems have no effect, because this state is only
  // initialised at mount.
  const [made] = useState(() => {
    const live = holdLiveSurface(first);
    const menuItems = blockMenuItems(extraSlashItems);
    const menus = createBlockMenus({
      menuItems,
      listId,
      editor: () => live.read().editor,
      isEditing: () => live.read().editable,
      getContext: (editor) => slashContext(live.read(), editor),
      pinRule: (editor) =>
        live.read().pointerKind.isTouch() ? pinToCaret(editor) : pinToSelectedBlocks(editor),
    });
    return { live, menuItems, menus, handle: createChipHandle(menus) };
  });
  return made;
}
