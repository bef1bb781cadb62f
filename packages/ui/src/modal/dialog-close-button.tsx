import { Icon } from '../button/icon';
import { Tooltip } from '../tooltip/tooltip';

/** The name keeps toasts off it. */
const CLOSE_CLASS =
  '[anchor-name:--dialog-cross] inline-flex size-7 shrink-0 cursor-pointer items-center justify-center rounded-full bg-surface-hover text-xl text-muted transition-colors hover:text-ink active:bg-surface-press';

/** The × in the corner of every dialog. */
export const DialogCloseButton = ({ onClose }: { onClose: () => void }) => (
  <Tooltip content="關閉 (ESC)">
    <button
      type="button"
      aria-label="關閉"
      className={CLOSE_CLASS}
      // A second request may close a dialog although something is not saved, which a double click does not ask for.
      onClick={({ detail }) => detail < 2 && onClose()}
    >
      <Icon name="x" />
    </button>
  </Tooltip>
);
