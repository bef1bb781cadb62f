import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';

// The `TooltipBox` around the cards shows the tooltips of these buttons.

interface FieldRestoreButtonProps {
  disabled: boolean;
  /** Called with the button, so that the caller can move the focus before the button is disabled. */
  onRestore: (button: Element) => void;
}

export const FieldRestoreButton = ({ disabled, onRestore }: FieldRestoreButtonProps) => (
  <IconButton
    label="還原設定"
    data-tip="還原設定"
    disabled={disabled}
    onClick={({ currentTarget }) => onRestore(currentTarget)}
  >
    <Icon name="restore" />
  </IconButton>
);

interface FieldRemoveButtonProps {
  disabled?: boolean;
  onRemove?: (button: Element) => void;
}

export const FieldRemoveButton = ({ disabled = false, onRemove }: FieldRemoveButtonProps) => (
  <IconButton
    tone="danger"
    label="移除欄位"
    data-tip="移除欄位"
    disabled={disabled}
    onClick={({ currentTarget }) => onRemove?.(currentTarget)}
  >
    <Icon name="trash" />
  </IconButton>
);
