/** The width of the navigation in pixels. */
export const NAVIGATION_RAIL_WIDTH = { narrow: 48, wide: 176 } as const;
