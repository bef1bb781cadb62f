import { cn } from '@velmora/core/look/cn';
import { Toggle } from '@velmora/ui/form/choices/toggle';

export interface FieldEnabledSwitchProps {
  enabled: boolean;
  disabled?: boolean;
  onToggle: () => void;
}

/** A disabled field keeps its values and its position, but no view shows it. */
export const FieldEnabledSwitch = ({ enabled, disabled = false, onToggle }: FieldEnabledSwitchProps) => (
  <label
    className={cn(
      'flex shrink-0 items-center gap-1.5 text-sm',
      disabled ? 'cursor-default' : 'cursor-pointer',
    )}
  >
    <Toggle pressed={enabled} disabled={disabled} onPressedChange={onToggle} />
    啟用
  </label>
);
