import { useState } from 'react';
import { NumberBox, type NumberBoxProps } from '../fields/box/number-box';

export interface SettingNumberBoxProps extends Omit<NumberBoxProps, 'value' | 'onChange'> {
  value: number | null;
  onChange: (value: number | null) => void;
  /** The value of an empty input. */
  empty: number | null;
}

/**
 * An input for a number. An empty one stays empty until a new number is typed, and does not show the value of `empty`.
 */
export function SettingNumberBox({ value, empty, onChange, ...rest }: SettingNumberBoxProps) {
  const [isEmptied, setIsEmptied] = useState(false);
  return (
    <NumberBox
      {...rest}
      value={isEmptied && value === empty ? '' : value}
      onChange={(typed) => {
        setIsEmptied(typed === null);
        onChange(typed === null ? empty : Number(typed));
      }}
    />
  );
}
