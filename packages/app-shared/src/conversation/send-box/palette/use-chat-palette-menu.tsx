import type { PaletteCollection } from '@velmora/core/conversation/palette-collection';
import { withWordsAtCaret, type WordsWithCaret } from '@velmora/core/conversation/send-box/box-words';
import {
  hasTextAfterItem,
  type PaletteQuery,
  paletteQueryAt,
} from '@velmora/core/conversation/send-box/palette-query';
import { rowKeys } from '@velmora/core/form/row-keys';
import { itemsMatching } from '@velmora/core/value/items-matching';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { useEscapeCapture } from '@velmora/hooks/shared/use-escape-capture';
import { useComposedText } from '@velmora/hooks/shared/use-composed-text';
import { type AriaAttributes, type KeyboardEvent, type ReactNode, useId, useMemo, useState } from 'react';
import { PaletteMenu, paletteOptionId } from './palette-menu';

export interface ChatPaletteParts {
  textArea: HTMLTextAreaElement | null;
  words: string;
  palettes: readonly PaletteCollection[];
  onPicked(picked: WordsWithCaret): void;
}

export interface ChatPaletteMenu {
  isOpen: () => boolean;
  /** Must be rendered inside the frame of the send box. */
  menu: ReactNode;
  /** Attributes for the text area. */
  aria: AriaAttributes;
  /** Must be called after typing, which may open the menu. */
  onTyped: () => void;
  /** Must be called when the caret moves. This may filter or close the menu, but never opens it. */
  onCaretMoved: () => void;
  onKeyDown: (event: KeyboardEvent) => void;
  close: () => void;
}

interface Asked extends PaletteQuery {
  /** The text of the box that contains the query. If it is replaced from elsewhere, the query is no longer valid. */
  words: string;
  /** The key of the highlighted item, and the typed characters for which it was highlighted. */
  highlighted: { typed: string; key: string | undefined } | null;
}

/**
 * The `/` and `@` menus of a send box. Without items, a menu does not open. If the items arrive while the caret is
 * still behind the trigger, it opens then.
 */
export function useChatPaletteMenu({
  textArea,
  words,
  palettes,
  onPicked,
}: ChatPaletteParts): ChatPaletteMenu {
  const id = useId();
  const [asked, setAsked] = useState<Asked | null>(null);
  if (asked && asked.words !== words) setAsked(null);

  const collection = palettes.find(({ trigger, items }) => trigger === asked?.trigger && items.length > 0);
  const typed = useComposedText(asked?.typed ?? '');
  const matches = useMemo(
    () => (collection ? itemsMatching(collection.items, typed, (item) => collection.lookupOf(item)) : []),
    [collection, typed],
  );
  const isPast = collection && matches.length === 0 && hasTextAfterItem(typed, collection);
  const palette = isPast ? undefined : collection;
  const keys = rowKeys(matches.map((item) => collection!.insertOf(item)));
  // The first match is highlighted by its key too, so that Enter never picks one that has just arrived above it.
  if (asked && keys.length > 0 && asked.highlighted?.typed !== typed)
    setAsked({ ...asked, highlighted: { typed, key: keys[0] } });
  const highlighted = keys.findIndex((key) => key === asked?.highlighted?.key);

  const isOpen = () => palette !== undefined;
  const close = () => setAsked(null);
  const highlight = (index: number) => {
    if (asked && index !== highlighted) setAsked({ ...asked, highlighted: { typed, key: keys[index] } });
  };
  useEscapeCapture(() => textArea, close, isOpen);

  function follow({ mayOpen }: { mayOpen: boolean }): void {
    if (!textArea) return;
    const { value, selectionStart, selectionEnd } = textArea;
    const query = selectionStart === selectionEnd ? paletteQueryAt(value, selectionEnd, palettes) : null;
    setAsked((before) => {
      // The Enter that closes the menu can be followed by a report that the caret has moved, if an input method is in
      // use. That must not open the menu again.
      if (!before && !mayOpen) return before;
      const isSame = before?.words === value && before.end === query?.end;
      return isSame ? before : query && { ...query, words: value, highlighted: null };
    });
  }

  function pick(item: unknown): void {
    if (!asked || !palette) return;
    onPicked(withWordsAtCaret(words, asked.start, asked.end, `${palette.insertOf(item)} `));
    // The box has reported its new text as typed, which may open the menu again.
    close();
  }

  function onKeyDown(event: KeyboardEvent): void {
    if (!isOpen() || isImeKey(event.nativeEvent)) return;
    const count = matches.length;
    if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
      event.preventDefault();
      const next = event.key === 'ArrowDown' ? highlighted + 1 : Math.max(0, highlighted) + count - 1;
      if (count > 0) highlight(next % count);
    } else if (event.key === 'Enter' || event.key === 'Tab') {
      event.preventDefault();
      // Nothing in the menu matches, so the text may be meant as it is, and the next Enter sends it.
      if (count === 0) close();
      // Nothing is highlighted if that item has just been removed.
      else if (highlighted >= 0) pick(matches[highlighted]);
    }
  }

  return {
    isOpen,
    close,
    onKeyDown,
    onTyped: () => follow({ mayOpen: true }),
    onCaretMoved: () => follow({ mayOpen: false }),
    aria: palette
      ? {
          'aria-autocomplete': 'list',
          'aria-controls': id,
          'aria-activedescendant': highlighted >= 0 ? paletteOptionId(id, highlighted) : undefined,
        }
      : {},
    menu: textArea && asked && palette && (
      <PaletteMenu
        id={id}
        textArea={textArea}
        start={asked.start}
        palette={palette}
        matches={matches}
        highlighted={highlighted}
        onHighlight={highlight}
        onPick={pick}
        onClose={close}
      />
    ),
  };
}
