import { cn } from '@velmora/core/look/cn';
import { Toggle } from '@velmora/ui/form/choices/toggle';

export interface SettingSwitchProps {
  words: string;
  /** The name for screen readers, if the same label is used several times. It must contain the label. */
  name?: string;
  on: boolean;
  disabled?: boolean;
  dataTest?: string;
  className?: string;
  onChange: (on: boolean) => void;
}

/** A switch with its label beside it. */
export const SettingSwitch = ({
  words,
  name,
  on,
  disabled = false,
  dataTest,
  className,
  onChange,
}: SettingSwitchProps) => (
  <label
    className={cn(
      'inline-flex shrink-0 items-center gap-2 text-sm',
      disabled ? 'cursor-default' : 'cursor-pointer',
      className,
    )}
  >
    <Toggle
      aria-label={name}
      data-test={dataTest}
      pressed={on}
      disabled={disabled}
      onPressedChange={onChange}
    />
    {words}
  </label>
);
