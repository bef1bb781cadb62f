/** The pills of the checkbox group and the radio group. */
export const PILL_BASE_CLASS = 'rounded-md border px-2.5 py-1 text-sm transition-colors';

export const PILL_OFF_CLASS = 'border-edge hover:bg-surface-hover';

export const PILL_ON_CLASS = 'border-primary-300 bg-primary-wash text-primary-ink dark:border-primary-700';

/** The border of a selected pill with colours of its own. */
export const PILL_TINTED_CLASS = 'border-ink/25';
