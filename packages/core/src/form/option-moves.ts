import type { PickerOption } from './picker-option';

export type OptionMove = 'first' | 'last' | 'next' | 'prev';

export function firstEnabled<Option extends PickerOption>(
  options: readonly Option[],
  fromEnd = false,
): Option | undefined {
  const isEnabled = (option: Option) => !option.disabled;
  return fromEnd ? options.findLast(isEnabled) : options.find(isEnabled);
}

/** The row that a key moves to, where -1 means no row. It stops at the ends of the list and skips disabled options. */
export function optionAfterMove<Option extends PickerOption>(
  options: readonly Option[],
  from: number,
  move: OptionMove,
): Option | undefined {
  const isUpwards = move === 'last' || move === 'prev';
  if (move === 'first' || move === 'last' || from === -1) return firstEnabled(options, isUpwards);
  return firstEnabled(isUpwards ? options.slice(0, from) : options.slice(from + 1), isUpwards);
}
