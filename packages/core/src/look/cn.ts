import { clsx, type ClassValue } from 'clsx';
import { extendTailwindMerge } from 'tailwind-merge';
import { THEME_NAMES } from './theme-names';

const merge = extendTailwindMerge({
  extend: { theme: { text: [...THEME_NAMES.text], spacing: [...THEME_NAMES.spacing] } },
});

/** Joins class texts. Of two classes of the same kind the later one stays, so a caller's come last. */
export function cn(...classes: ClassValue[]): string {
  return merge(clsx(classes));
}
