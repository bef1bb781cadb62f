import { moreChipsLabel } from '@velmora/core/form/chip-words';

/**
 * Says how many items are not shown yet, and shows more of them. It is no `button`, because a disabled `fieldset` would
 * disable that too, and a person who may only read the form needs it.
 */
export function MoreButton({ left, onPress }: { left: number; onPress: () => void }) {
  return (
    <span
      role="button"
      tabIndex={0}
      aria-label={moreChipsLabel(left)}
      className="shrink-0 cursor-pointer rounded-sm px-1 text-sm/6 text-muted hover:text-ink"
      onClick={onPress}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' && event.key !== ' ') return;
        event.preventDefault();
        onPress();
      }}
    >
      +{left}
    </span>
  );
}
