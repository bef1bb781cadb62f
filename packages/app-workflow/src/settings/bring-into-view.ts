/** The `ref` of a line that comes up in a long form, which may be scrolled away from it. */
export const bringIntoView = (line: HTMLElement | null) => line?.scrollIntoView({ block: 'nearest' });
