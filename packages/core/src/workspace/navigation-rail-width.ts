/** How much of the window the navigation rail takes, in pixels. */
export const NAVIGATION_RAIL_WIDTH = { narrow: 48, wide: 176 } as const;
