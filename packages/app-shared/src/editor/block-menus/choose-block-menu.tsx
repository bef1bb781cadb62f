import type { SlashMenuStore } from '@velmora/editor/content-editor/block-menus/slash-menu-store';
import { CHIP_SELECTORS } from '@velmora/editor/content-editor/slash-items';
import { useStore } from 'zustand';
import { SlashMenu } from './slash-menu';

/** The list of block types. It opens from "/" and from the "+" beside an empty line. */
export function ChooseBlockMenu({ store }: { store: SlashMenuStore }) {
  const { index, ...list } = useStore(store, (state) => state.list);
  const listId = useStore(store, (state) => state.listId);
  if (!list.open) return null;
  return (
    <SlashMenu
      {...list}
      selectedIndex={index}
      title="選擇區塊"
      listId={listId}
      inside={[CHIP_SELECTORS]}
      onOpenChange={store.setOpen}
      onPick={store.pick}
      onSelect={store.run}
    />
  );
}
