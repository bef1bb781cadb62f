import * as v from 'valibot';

/** The name of one card of a table: its 標題, its 內容, or a field by its id. */
export type FieldLayoutToken = 'title' | 'content' | `field:${number}`;

export type FieldWidth = 'full' | 'half' | 'third';

/** What a view keeps on one card. Settings that this build does not know stand beside these, and are kept. */
export interface CardSettings {
  prefix?: string;
  suffix?: string;
  required?: true;
  default_value?: unknown;
  default_filter?: Record<string, unknown>;
  keeps_default_filter?: true;
}

/** One card of a view's Field Layout as it is stored. Read its settings with `cardSettingsOf`. */
export interface FieldLayoutEntry {
  entry: FieldLayoutToken;
  width: FieldWidth;
  hidden: boolean;
  /** The card's settings, and whatever a later build stored. */
  [setting: string]: unknown;
}

export const fieldTokenOf = (fieldId: number): FieldLayoutToken => `field:${fieldId}`;

/** Null for 標題 and 內容. */
export function fieldIdOf(token: string): number | null {
  return token.startsWith('field:') ? Number(token.slice('field:'.length)) : null;
}

const isText = (value: unknown) => typeof value === 'string';

export const fieldLayoutTokenShape = v.custom<FieldLayoutToken>(isText);

export const fieldLayoutEntryShape = v.pipe(
  v.looseObject({
    entry: fieldLayoutTokenShape,
    width: v.fallback(v.picklist(['full', 'half', 'third']), 'third'),
    hidden: v.fallback(v.boolean(), false),
  }),
  v.transform((entry): FieldLayoutEntry => entry),
);
