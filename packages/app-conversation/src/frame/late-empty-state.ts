/**
 * An empty state is also rendered for the moment before the first local read has ended. It fades in, so that it does
 * not flash.
 */
export const LATE_EMPTY_STATE_CLASS = 'transition-opacity delay-150 duration-300 starting:opacity-0';
