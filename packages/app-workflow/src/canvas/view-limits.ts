/** A large workflow must fit into a small window. */
export const SMALLEST_ZOOM = 0.1;
export const LARGEST_ZOOM = 2;

/** A workflow of two cards is shown in its own size, not blown up to fill the window. */
export const FIT = { maxZoom: 1, padding: '8%' } as const;
