import type { ReactNode } from 'react';

/**
 * Examples of one kind of control, in every state it has. Each file of this folder whose default export is a list
 * of these is a page of its own. An element with `data-pseudo="hover"` (or `active`, `focus-visible`) is drawn so
 * in the pictures. One with `data-keys="Enter ArrowDown"` opens something with these keys, for a picture of its own.
 */
export interface ExampleGroup {
  title: string;
  Examples: () => ReactNode;
  /** Takes the whole width, not one of three columns. */
  isWide?: boolean;
}
