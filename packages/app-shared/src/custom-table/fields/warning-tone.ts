import type { WarningLevel } from '@velmora/core/custom-table/field-editor/type-change-cost';

/** The tone of an `Alert` about a change that deletes stored values. */
export const WARNING_TONE: Record<WarningLevel, 'warn' | 'error'> = { risky: 'warn', wipe: 'error' };
