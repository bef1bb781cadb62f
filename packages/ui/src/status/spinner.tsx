import { cn } from '@velmora/core/look/cn';

const SIZE_CLASS = {
  '3.5': 'size-3.5',
  '4': 'size-4',
  '5': 'size-5',
  '6': 'size-6',
  '8': 'size-8',
  '12': 'size-12',
};

const TONE_CLASS = {
  primary: 'border-transparent border-b-primary',
  quiet: 'border-line border-t-muted',
};

export interface SpinnerProps {
  size?: keyof typeof SIZE_CLASS;
  tone?: keyof typeof TONE_CLASS;
  className?: string;
}

/** Shown while something is read. It is hidden from screen readers, because there is text beside or around it. */
export function Spinner({ size = '8', tone = 'primary', className }: SpinnerProps) {
  return (
    <span
      aria-hidden
      className={cn(
        'inline-block shrink-0 animate-spin rounded-full border-2',
        SIZE_CLASS[size],
        TONE_CLASS[tone],
        className,
      )}
    />
  );
}
