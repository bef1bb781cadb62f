export interface ChipsKey {
  /** The key's name as the key event tells it. */
  key: string;
  /** The text box has its caret before all words and nothing selected. */
  caretAtStart: boolean;
  /** The chip picked from the keyboard, counted from 0. */
  selected: number | null;
  count: number;
}

export interface ChipsKeyStep {
  selected: number | null;
  remove: number | null;
  preventDefault: boolean;
}

/**
 * What one key does to the chips before a text box. The walking keys act only with the caret at the start, so
 * they never fight the typing.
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
