import type { ReactNode } from 'react';

/**
 * Examples of one kind of control, in every state it has. Each file of this folder whose default export is a list of
 * these is a page of its own. `scripts/picture-examples.mjs` takes pictures of the pages. There, an element with
 * `data-pseudo="hover"` (or `active`, `focus-visible`) is shown in that state. If an element has a `data-keys` such as
 * "Enter ArrowDown", these keys are pressed on it, and what they open gets a picture of its own.
 */
export interface ExampleGroup {
  title: string;
  Examples: () => ReactNode;
  /** Takes the whole width, not one of three columns. */
  isWide?: boolean;
}
