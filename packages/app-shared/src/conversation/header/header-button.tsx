/*
 * Provides an icon button whose tooltip shows its label, or the reason why it is disabled. Passing
 * a reason is the only way to disable it, so a disabled button comes with an explanation.
 */
import { IconButton, type IconButtonProps } from '@velmora/ui/button/icon-button';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import { ConversationIcon, type ConversationIconName } from '../conversation-icon';

export interface HeaderButtonProps extends Omit<IconButtonProps, 'disabled' | 'children'> {
  label: string;
  icon: ConversationIconName;
  /** The reason why it is disabled. */
  blockedBy?: string | null;
}

export function HeaderButton({ label, icon, blockedBy = null, ...rest }: HeaderButtonProps) {
  return (
    <DisabledTooltip content={blockedBy ?? label}>
      <IconButton {...rest} label={label} disabled={blockedBy !== null}>
        <ConversationIcon name={icon} />
      </IconButton>
    </DisabledTooltip>
  );
}
