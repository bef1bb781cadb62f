/** An empty state is also drawn for the moment before the first local read lands. Fading in keeps it from flashing. */
export const LATE_EMPTY_STATE_CLASS = 'transition-opacity delay-150 duration-300 starting:opacity-0';
