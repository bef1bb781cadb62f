import { Icon } from '@velmora/ui/button/icon';
import { IconButton, type IconButtonProps } from '@velmora/ui/button/icon-button';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';

interface ViewSettingsGearProps extends Omit<IconButtonProps, 'onClick' | 'children'> {
  label: string;
  onPress: () => void;
}

/** The button in a page's toolbar that opens the settings of a view. */
export const ViewSettingsGear = ({ label, onPress, ...rest }: ViewSettingsGearProps) => (
  <Tooltip content={label}>
    <IconButton {...rest} label={label} onClick={onPress}>
      <Icon name="gear" />
    </IconButton>
  </Tooltip>
);
