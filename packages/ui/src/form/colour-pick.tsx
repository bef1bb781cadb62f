import { cn } from '@velmora/core/look/cn';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useRef, useState, type ComponentProps } from 'react';
import { flushSync } from 'react-dom';
import { Icon } from '../button/icon';
import { PopoverPanel } from '../menu/popover-panel';
import { Tooltip } from '../tooltip/tooltip';

const BUTTON_CLASS =
  'size-8 shrink-0 cursor-pointer rounded-md border-2 border-edge disabled:cursor-not-allowed disabled:opacity-50';

const SWATCH_CLASS =
  'size-6 cursor-pointer rounded-sm border border-ink/15 transition-transform duration-150 hover:scale-110';

const MORE_CLASS =
  'inline-flex size-6 cursor-pointer items-center justify-center rounded-sm border border-dashed border-edge bg-surface-4 text-muted hover:text-ink';

export interface ColourPickProps extends Omit<ComponentProps<'button'>, 'value' | 'onChange' | 'children'> {
  /** A hash sign and six hexadecimal digits. The presets have the same format. */
  value: string;
  onChange: (colour: string) => void;
  /** Without presets, the button opens the system's own picker, and every move in it is reported. */
  presets?: readonly string[];
  /**
   * Returns the initial colour of the system's picker, which never reports that colour. It is only needed if `value`
   * may differ from the colour that will be replaced.
   */
  pickerStart?: () => string;
  label?: string;
}

/** A button that shows a colour and lets the person pick another one. */
export function ColourPick({
  value,
  onChange,
  presets,
  pickerStart,
  label,
  className,
  onClick,
  style,
  ...rest
}: ColourPickProps) {
  const [isOpen, setIsOpen] = useState(false);
  const [inputColour, setInputColour] = useState(value);
  const [followed, setFollowed] = useState(value);
  const input = useRef<HTMLInputElement>(null);
  if (value !== followed) {
    setFollowed(value);
    setInputColour(value);
  }

  const pick = (colour: string) => {
    onChange(colour);
    setIsOpen(false);
  };
  // React only reports the moves inside of the system's picker, not the final choice.
  const latestSettle = useLatest(presets ? pick : () => {});
  useEffect(() => {
    const element = input.current;
    if (!element) return;
    const settle = () => latestSettle.read()(element.value);
    element.addEventListener('change', settle);
    return () => element.removeEventListener('change', settle);
  }, [latestSettle]);

  const openPicker = () => {
    if (pickerStart) flushSync(() => setInputColour(pickerStart()));
    input.current?.click();
  };
  const button = (
    <button
      {...rest}
      type="button"
      aria-label={label ?? rest['aria-label']}
      className={BUTTON_CLASS}
      style={{ ...style, backgroundColor: value }}
      onClick={(event) => {
        onClick?.(event);
        if (!presets) openPicker();
      }}
    />
  );

  const frame = (
    <span className={cn('relative inline-flex', className)}>
      {presets ? (
        <PopoverPanel
          open={isOpen}
          onOpenChange={setIsOpen}
          trigger={button}
          side="bottom"
          align="center"
          sideOffset={8}
          className="grid grid-cols-5 gap-1.5 p-2"
        >
          {presets.map((colour) => (
            <button
              key={colour}
              type="button"
              data-colour={colour}
              aria-label={colour}
              aria-pressed={colour === value}
              className={cn(SWATCH_CLASS, colour === value && 'border-2 border-primary')}
              style={{ backgroundColor: colour }}
              onClick={() => pick(colour)}
            />
          ))}
          <button type="button" aria-label="其他顏色" className={MORE_CLASS} onClick={openPicker}>
            <Icon name="plus" />
          </button>
        </PopoverPanel>
      ) : (
        button
      )}
      <input
        ref={input}
        type="color"
        aria-hidden
        tabIndex={-1}
        value={inputColour}
        onChange={(event) => {
          setInputColour(event.target.value);
          if (!presets) onChange(event.target.value);
        }}
        className="pointer-events-none absolute bottom-0 left-0 size-0 opacity-0"
      />
    </span>
  );
  return label ? <Tooltip content={label}>{frame}</Tooltip> : frame;
}
