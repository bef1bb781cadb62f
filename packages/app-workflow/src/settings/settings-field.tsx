import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { useId, type ReactNode } from 'react';

export interface SettingsFieldProps {
  label: string;
  help?: string;
  id?: string;
  /** Renders the control, which must have the given id so that the label belongs to it. */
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
