/*
 * Draws one on/off setting with its title above and its note below; the state comes in through
 * `on`, and a press only reports the wanted state through `onChange`.
 */
import { StatusText } from '@velmora/ui/form/status-text';
import { Toggle } from '@velmora/ui/form/choices/toggle';

export interface NodeSettingSwitchProps {
  title: string;
  /** The label beside the switch. A press on it also changes the switch. */
  words: string;
  note: string;
  on: boolean;
  disabled: boolean;
  onChange: (on: boolean) => void;
}

export function NodeSettingSwitch({ title, words, note, on, disabled, onChange }: NodeSettingSwitchProps) {
  // The words are both the visible text and the accessible name of the toggle, so the two cannot
  // drift apart.
  return (
    <div className="flex flex-col items-start gap-1.5">
      <p>{title}</p>
      <label className="flex cursor-pointer items-center gap-2.5 has-disabled:cursor-default">
        <Toggle aria-label={words} pressed={on} disabled={disabled} onPressedChange={onChange} />
        {words}
      </label>
      <StatusText size="xs">{note}</StatusText>
    </div>
  );
}
