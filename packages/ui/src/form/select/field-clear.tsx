import { Icon } from '../../button/icon';

const CLEAR_CLASS =
  'relative mr-1.5 -ml-7 inline-flex size-5.5 shrink-0 cursor-pointer items-center justify-center rounded-sm text-sm text-muted transition-colors hover:text-ink';

/**
 * The × button at the end of a field that opens something. Render it directly after the field's button. Pressing it
 * does not open the field.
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
      // On a touch screen the field is cleared when the finger is lifted. If the × disappeared before that, the tap
      // would open the field below it.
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
