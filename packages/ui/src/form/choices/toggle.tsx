import { cn } from '@velmora/core/look/cn';
import { Toggle as KitToggle } from 'radix-ui';
import type { ComponentProps } from 'react';

const TRACK_CLASS =
  'group/track inline-flex h-5 w-9 shrink-0 cursor-pointer items-center rounded-full border border-edge bg-surface-press px-px transition-colors data-[state=on]:border-primary data-[state=on]:bg-primary disabled:cursor-not-allowed disabled:opacity-60';

const THUMB_CLASS =
  'block size-4 rounded-full border border-edge bg-white shadow-sm transition-transform group-data-[state=on]/track:translate-x-4 group-data-[state=on]/track:border-transparent';

export interface ToggleProps extends ComponentProps<'button'> {
  pressed: boolean;
  onPressedChange: (pressed: boolean) => void;
}

/** A switch, for a setting that is on or off. */
export function Toggle({ className, ...rest }: ToggleProps) {
  return (
    <KitToggle.Root {...rest} className={cn(TRACK_CLASS, className)}>
      <span className={THUMB_CLASS} />
    </KitToggle.Root>
  );
}

/** Only the look of a switch, for a menu item that itself acts as the switch. */
export function ToggleLook({ on, className }: { on: boolean; className?: string }) {
  return (
    <span aria-hidden data-state={on ? 'on' : 'off'} className={cn(TRACK_CLASS, className)}>
      <span className={THUMB_CLASS} />
    </span>
  );
}
