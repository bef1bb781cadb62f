/*
 * Connects the editor to a toolbar that a host draws itself. The bar is created once, on the first
 * render, and an effect then lets it follow the current editor until that editor changes or the
 * component goes away.
 */
import type { Editor } from '@tiptap/core';
import type { BlockChipStore } from '@velmora/editor/content-editor/block-menus/block-chip-store';
import type { FormatBarHost } from '@velmora/editor/content-editor/format-bar/format-bar-state';
import {
  createHostFormatBar,
  type HostFormatBar,
} from '@velmora/editor/content-editor/format-bar/host-format-bar';
import type { SlashItem } from '@velmora/editor/content-editor/slash-items';
import type { Holder } from '@velmora/hooks/shared/hold-value';
import { useEffect, useState } from 'react';
import { slashContext, type LiveSurface } from '../live-surface';

interface HostFormatBarOptions {
  formatBar: FormatBarHost | undefined;
  editor: Editor | null;
  items: readonly SlashItem[];
  live: Holder<LiveSurface>;
  chip: BlockChipStore;
}

/** Returns the toolbar for a host that shows its own, or undefined if the editor shows it. */
export function useHostFormatBar(options: HostFormatBarOptions): HostFormatBar | undefined {
  const { formatBar, editor, items, live, chip } = options;
  // The initializer runs only once, so a later `formatBar` or `items` is not picked up.
  const [bar] = useState(
    () =>
      formatBar &&
      createHostFormatBar(formatBar, {
        items,
        // The surface is read at the time of the call, so the bar, which is never rebuilt, still
        // gets the current values.
        context: (current) => slashContext(live.read(), current),
        askForAddress: (purpose) => live.read().askForAddress(purpose),
        blockTarget: chip.chipTarget,
      }),
  );
  useEffect(() => (editor ? bar?.follow(editor) : undefined), [bar, editor]);
  return bar;
}
