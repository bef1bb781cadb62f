import { TextInput, type TextInputProps } from '@velmora/ui/form/text-input';
import { useState } from 'react';

export interface SettingNumberBoxProps extends Omit<TextInputProps, 'value' | 'onChange' | 'number'> {
  value: number | null;
  /** What an emptied box stands for. */
  empty: number | null;
  onChange: (value: number | null) => void;
}

/** A box for a number. It stays empty while somebody types a new one, whatever that stands for. */
export function SettingNumberBox({ value, empty, onChange, ...rest }: SettingNumberBoxProps) {
  const [isEmptied, setIsEmptied] = useState(false);
  return (
    <TextInput
      {...rest}
      type="number"
      value={isEmptied && value === empty ? '' : (value ?? '')}
      number
      onChange={(typed) => {
        setIsEmptied(typed === '');
        onChange(typed === '' ? empty : Number(typed));
      }}
    />
  );
}
