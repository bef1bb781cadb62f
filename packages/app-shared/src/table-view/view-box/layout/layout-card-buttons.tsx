import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';

export interface LayoutHideButtonProps {
  disabled: boolean;
  /** Why the card cannot be hidden. */
  lockedBecause: string | null;
  onHide: () => void;
}

/** The eye shows how the card stands now. */
export const LayoutHideButton = ({ disabled, lockedBecause, onHide }: LayoutHideButtonProps) => (
  <DisabledTooltip content={lockedBecause ?? '隱藏'}>
    <IconButton
      label="隱藏"
      data-test="field-layout-hide"
      disabled={disabled}
      onClick={onHide}
      className="disabled:pointer-events-none"
    >
      <Icon name="eye" />
    </IconButton>
  </DisabledTooltip>
);

export interface LayoutShowButtonProps {
  disabled: boolean;
  onShow: () => void;
}

export const LayoutShowButton = ({ disabled, onShow }: LayoutShowButtonProps) => (
  <Tooltip content="顯示">
    <IconButton label="顯示" data-test="field-layout-show" disabled={disabled} onClick={onShow}>
      <Icon name="eyeOff" />
    </IconButton>
  </Tooltip>
);

export interface LayoutSettingsButtonProps {
  disabled: boolean;
  onOpen: () => void;
}

export const LayoutSettingsButton = ({ disabled, onOpen }: LayoutSettingsButtonProps) => (
  <Tooltip content="欄位設定">
    <IconButton label="欄位設定" data-test="field-layout-settings" disabled={disabled} onClick={onOpen}>
      <Icon name="gear" />
    </IconButton>
  </Tooltip>
);
