import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';

// The `TooltipBox` around the cards shows the tooltips of these buttons.

export interface LayoutHideButtonProps {
  disabled: boolean;
  /** The reason why the field cannot be hidden. Null if it can. */
  lockedBecause: string | null;
  onHide: () => void;
}

/** The icon shows the current state: an open eye, because the field is visible. */
export const LayoutHideButton = ({ disabled, lockedBecause, onHide }: LayoutHideButtonProps) => (
  <span data-tip={lockedBecause ?? '隱藏'} className="inline-flex">
    <IconButton
      label="隱藏"
      data-test="field-layout-hide"
      disabled={disabled}
      onClick={onHide}
      className="disabled:pointer-events-none"
    >
      <Icon name="eye" />
    </IconButton>
  </span>
);

export interface LayoutShowButtonProps {
  disabled: boolean;
  onShow: () => void;
}

export const LayoutShowButton = ({ disabled, onShow }: LayoutShowButtonProps) => (
  <IconButton label="顯示" data-tip="顯示" data-test="field-layout-show" disabled={disabled} onClick={onShow}>
    <Icon name="eyeOff" />
  </IconButton>
);

export interface LayoutSettingsButtonProps {
  disabled: boolean;
  onOpen: () => void;
}

export const LayoutSettingsButton = ({ disabled, onOpen }: LayoutSettingsButtonProps) => (
  <IconButton
    label="欄位設定"
    data-tip="欄位設定"
    data-test="field-layout-settings"
    disabled={disabled}
    onClick={onOpen}
  >
    <Icon name="gear" />
  </IconButton>
);
