/** A large workflow must fit into a small window. */
export const SMALLEST_ZOOM = 0.1;
export const LARGEST_ZOOM = 2;
