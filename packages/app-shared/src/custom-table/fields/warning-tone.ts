import type { WarningLevel } from '@velmora/core/custom-table/field-editor/type-change-cost';

/** The look of an `Alert` about a change that costs stored values. */
export const WARNING_TONE: Record<WarningLevel, 'warn' | 'error'> = { risky: 'warn', wipe: 'error' };
