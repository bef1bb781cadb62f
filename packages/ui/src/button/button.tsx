import { cn } from '@velmora/core/look/cn';
import { Slot } from 'radix-ui';
import type { ComponentProps } from 'react';
import { useFocusWhileOff } from './use-focus-while-off';

const BASE_CLASS =
  'inline-flex shrink-0 cursor-pointer items-center justify-center gap-1.5 rounded-md border border-transparent font-medium whitespace-nowrap transition-colors disabled:cursor-not-allowed disabled:opacity-50';

const SIZE_CLASS = {
  ordinary: 'px-3 py-1.5 text-sm',
  toolbar: 'h-7 px-2.5 text-sm',
  'title-bar': 'h-5.5 px-2 text-xs',
};

/** In the title bar the main action is only tinted, because it is never the next thing to do there. */
const TITLE_BAR_LOOK = [
  'bg-primary-wash text-primary-ink',
  'not-disabled:hover:bg-primary-200 dark:not-disabled:hover:bg-primary-900',
];

const LINK_CLASS = 'h-auto rounded-sm border-0 px-0 py-1 underline-offset-4';

/** The normal style of each variant, and its style under the pointer while it can be pressed. */
const VARIANT_CLASS = {
  primary: ['bg-primary text-white', 'not-disabled:hover:bg-primary-hover'],
  outline: ['border-edge', 'not-disabled:hover:bg-surface-hover not-disabled:active:bg-surface-press'],
  quiet: [
    'text-muted',
    'not-disabled:hover:bg-surface-hover not-disabled:hover:text-ink not-disabled:active:bg-surface-press',
  ],
  link: [`${LINK_CLASS} text-primary-ink`, 'not-disabled:hover:underline'],
  'muted-link': [`${LINK_CLASS} text-muted`, 'not-disabled:hover:text-ink not-disabled:hover:underline'],
  danger: ['bg-danger text-white', 'not-disabled:hover:bg-red-700 dark:not-disabled:hover:bg-red-600'],
  'danger-link': [`${LINK_CLASS} text-danger-ink`, 'not-disabled:hover:underline'],
  'danger-outline': ['border-danger text-danger-ink', 'not-disabled:hover:bg-danger-wash'],
  'primary-outline': ['border-primary text-primary-ink', 'not-disabled:hover:bg-primary-wash'],
  run: ['border-success text-success-ink', 'not-disabled:hover:bg-success-wash'],
} as const;

export interface ButtonProps extends ComponentProps<'button'> {
  variant?: keyof typeof VARIANT_CLASS;
  /** `toolbar` is a lower button for toolbars and error lines, and `title-bar` one for the program's own title bar. */
  size?: Exclude<keyof typeof SIZE_CLASS, 'ordinary'>;
  /** Renders its only child, a link, with the look and behaviour of the button. */
  asChild?: boolean;
}

/** A button with a label. The default variant is for the main action of a form or dialog. */
export function Button({ variant = 'primary', size, asChild = false, className, ...rest }: ButtonProps) {
  // A link has no `disabled`, and a disabled button may have to keep the focus. Both use `aria-disabled`.
  const isOff =
    rest['aria-disabled'] === true || rest['aria-disabled'] === 'true' || (asChild && rest.disabled);
  const classes = cn(buttonClass(variant, size, isOff), className);
  const keepsFocus = useFocusWhileOff(rest);
  // `ignoreMisaimedPresses` gives the person time to read what the press would decide.
  const decides = variant === 'danger' ? { 'data-decides': '' } : {};
  if (!asChild) return <button type="button" {...decides} {...rest} {...keepsFocus} className={classes} />;
  return <Slot.Root {...linkProps(rest)} className={classes} />;
}

/** Returns only the style, for a button that is rendered by a menu. */
export function buttonClass(
  variant: keyof typeof VARIANT_CLASS,
  size?: ButtonProps['size'],
  isOff = false,
): string {
  const [look, pointedAt] =
    size === 'title-bar' && variant === 'primary' ? TITLE_BAR_LOOK : VARIANT_CLASS[variant];
  return cn(
    BASE_CLASS,
    SIZE_CLASS[size ?? 'ordinary'],
    look,
    isOff ? 'cursor-not-allowed opacity-50' : pointedAt,
  );
}

function linkProps({ disabled, ...rest }: ComponentProps<'button'>): ComponentProps<'button'> {
  if (!disabled) return rest;
  return { ...rest, 'aria-disabled': true, tabIndex: -1, onClick: (event) => event.preventDefault() };
}
