import { Icon } from '../button/icon';
import { Tooltip } from '../tooltip/tooltip';

/** Toasts use this anchor, so that they don't cover the button. */
const CLOSE_CLASS =
  '[anchor-name:--dialog-cross] inline-flex size-7 shrink-0 cursor-pointer items-center justify-center rounded-full bg-surface-hover text-xl text-muted transition-colors hover:text-ink active:bg-surface-press';

/** The × button in the corner of a dialog. */
export const DialogCloseButton = ({ onClose }: { onClose: () => void }) => (
  <Tooltip content="關閉 (ESC)">
    <button
      type="button"
      aria-label="關閉"
      className={CLOSE_CLASS}
      // Some dialogs stay open after the first press if something could not be saved, and close after the second one.
      // A double-click must not count as two presses.
      onClick={({ detail }) => detail < 2 && onClose()}
    >
      <Icon name="x" />
    </button>
  </Tooltip>
);
