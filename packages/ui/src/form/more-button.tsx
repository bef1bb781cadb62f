import { moreChipsLabel } from '@velmora/core/form/chip-words';

/** Stands for the items that are not drawn yet, and draws more of them. */
export function MoreButton({ left, onPress }: { left: number; onPress: () => void }) {
  return (
    <button
      type="button"
      aria-label={moreChipsLabel(left)}
      className="shrink-0 cursor-pointer rounded-sm px-1 text-sm/6 text-muted hover:text-ink"
      onClick={onPress}
    >
      +{left}
    </button>
  );
}
