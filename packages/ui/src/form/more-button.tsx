import { moreChipsLabel } from '@velmora/core/form/chip-words';

/** Says how many items are not shown yet, and shows more of them. */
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
