import type { MaybePicked, PickerValue } from '@velmora/core/form/picker-option';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup, type SelectGroupProps } from '@velmora/ui/form/select/select-group';
import { useId } from 'react';

export interface SettingFieldProps {
  title: string;
  value: MaybePicked;
  options: SelectGroupProps['options'];
  disabled?: boolean;
  placeholder?: string;
  /** Stays visible below the open list. */
  note?: string;
  className?: string;
  onPick(value: PickerValue): void;
}

/** One select with a title, for the settings of a card. */
export function SettingField({ title, className, onPick, ...select }: SettingFieldProps) {
  const id = useId();
  return (
    <Label label={title} htmlFor={id} size="xs" className={className}>
      <SelectGroup {...select} id={id} onChange={(value) => value !== null && onPick(value)} />
    </Label>
  );
}
