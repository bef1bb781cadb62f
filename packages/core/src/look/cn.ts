import { clsx, type ClassValue } from 'clsx';
import { extendTailwindMerge } from 'tailwind-merge';

/** Knows the names of our own theme, so that the later of two classes for the same property wins. */
const merge = extendTailwindMerge({
  extend: { theme: { text: ['read', 'page', 'code'], spacing: ['title-bar'] } },
});

/** Joins class names. Of two that set the same property the later one wins, so a caller's classes come last. */
export function cn(...classes: ClassValue[]): string {
  return merge(clsx(classes));
}
