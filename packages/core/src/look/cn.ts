import { clsx, type ClassValue } from 'clsx';
import { extendTailwindMerge } from 'tailwind-merge';
import { THEME_NAMES } from './theme-names';

const merge = extendTailwindMerge({
  extend: { theme: { text: [...THEME_NAMES.text], spacing: [...THEME_NAMES.spacing] } },
});

/** Joins class names. Of two that set the same property the later one wins, so a caller's classes come last. */
export function cn(...classes: ClassValue[]): string {
  return merge(clsx(classes));
}
