export interface ChipsKey {
  /** The `key` of the key event. */
  key: string;
  /** Whether the caret is at the start of the text box and no text is selected. */
  caretAtStart: boolean;
  /** The index of the chip that was selected with the keyboard. */
  selected: number | null;
  count: number;
}

export interface ChipsKeyStep {
  selected: number | null;
  remove: number | null;
  preventDefault: boolean;
}

/**
 * What a key does to the chips before a text box. Arrow keys only select chips while the caret is at the start, so that
 * they still work in the typed text.
 */
export function chipsKeyStep({ key, caretAtStart, selected, count }: ChipsKey): ChipsKeyStep {
  const last = count - 1;
  const nothing: ChipsKeyStep = { selected, remove: null, preventDefault: false };
  const pick = (chip: number | null): ChipsKeyStep => ({
    selected: chip,
    remove: null,
    preventDefault: true,
  });

  if (count === 0) return nothing;
  switch (key) {
    case 'ArrowUp':
    case 'ArrowDown':
      return { ...nothing, preventDefault: selected !== null };
    case 'Backspace':
    case 'Delete':
      if (!caretAtStart) return nothing;
      if (selected === null) return key === 'Backspace' ? pick(last) : nothing;
      return {
        selected: selected < last ? selected : last > 0 ? last - 1 : null,
        remove: selected,
        preventDefault: true,
      };
    case 'ArrowLeft':
      if (!caretAtStart) return nothing;
      return pick(selected === null ? last : Math.max(0, selected - 1));
    case 'ArrowRight':
      if (!caretAtStart || selected === null) return nothing;
      return pick(selected < last ? selected + 1 : null);
    case 'Home':
      if (!caretAtStart) return nothing;
      return pick(selected === null ? last : 0);
    case 'End':
      return caretAtStart ? pick(last) : nothing;
    default:
      return { selected: null, remove: null, preventDefault: false };
  }
}
