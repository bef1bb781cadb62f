import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { useId, type ReactNode } from 'react';

export interface SettingsFieldProps {
  label: string;
  help?: string;
  id?: string;
  /** Draws the control, which takes the id so that the label names it. */
  children: (id: string) => ReactNode;
}

export function SettingsField({ label, help, id, children }: SettingsFieldProps) {
  const ownId = useId();
  return (
    <Label label={label} htmlFor={id ?? ownId}>
      {children(id ?? ownId)}
      {help && <StatusText size="xs">{help}</StatusText>}
    </Label>
  );
}
