import { useState } from 'react';
import { NumberBox, type NumberBoxProps } from '../fields/box/number-box';

export interface SettingNumberBoxProps extends Omit<NumberBoxProps, 'value'> {
  value: number | null;
  /** What an emptied box stands for. */
  empty: number | null;
}

/**
 * A box for a number. An emptied box stays empty until a new number is typed, and does not fill in the value of
 * `empty`.
 */
export function SettingNumberBox({ value, empty, onChange, ...rest }: SettingNumberBoxProps) {
  const [isEmptied, setIsEmptied] = useState(false);
  return (
    <NumberBox
      {...rest}
      value={isEmptied && value === empty ? '' : value}
      onChange={(typed) => {
        setIsEmptied(typed === null);
        onChange(typed ?? empty);
      }}
    />
  );
}
