import { Icon } from '../../button/icon';

const CLEAR_CLASS =
  'relative mr-1.5 -ml-7 inline-flex size-5.5 shrink-0 cursor-pointer items-center justify-center rounded-sm text-sm text-muted transition-colors hover:text-ink';

/**
 * The × over the end of a field that opens something. Put it right after the field's button. It does not open the
 * field.
 */
export function FieldClear({ onClear }: { onClear: () => void }) {
  return (
    <button
      type="button"
      aria-label="清除"
      className={CLEAR_CLASS}
      onPointerDown={(event) => {
        event.preventDefault();
        event.stopPropagation();
        if (event.pointerType === 'mouse' && event.button === 0) onClear();
      }}
      // A finger clears only as it lifts: if the × disappeared at the touch, the tap would land on the field under it.
      onClick={(event) => {
        event.stopPropagation();
        (event.currentTarget.previousElementSibling as HTMLElement).focus();
        onClear();
      }}
    >
      <Icon name="x" />
    </button>
  );
}
