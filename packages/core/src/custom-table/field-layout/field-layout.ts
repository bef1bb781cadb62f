import * as v from 'valibot';

/** Identifies a field in a layout: 標題, 內容, or a field by its id. */
export type FieldLayoutToken = 'title' | 'content' | `field:${number}`;

export type FieldWidth = 'full' | 'half' | 'third';

/** The settings that a view stores for one field. There may be others from newer builds, which are kept. */
export interface CardSettings {
  prefix?: string;
  suffix?: string;
  required?: true;
  default_value?: unknown;
  default_filter?: Record<string, unknown>;
  keeps_default_filter?: true;
}

/** One field in the stored layout of a view. Read its settings with `cardSettingsOf`. */
export interface FieldLayoutEntry {
  entry: FieldLayoutToken;
  width: FieldWidth;
  hidden: boolean;
  /** The settings of the field, including those from newer builds. */
  [setting: string]: unknown;
}

export const fieldTokenOf = (fieldId: number): FieldLayoutToken => `field:${fieldId}`;

/** Null for 標題 and 內容. */
export function fieldIdOf(token: string): number | null {
  return token.startsWith('field:') ? Number(token.slice('field:'.length)) : null;
}

const isText = (value: unknown) => typeof value === 'string';

const fieldLayoutTokenShape = v.custom<FieldLayoutToken>(isText);

export const fieldLayoutEntryShape = v.pipe(
  v.looseObject({
    entry: fieldLayoutTokenShape,
    width: v.fallback(v.picklist(['full', 'half', 'third']), 'third'),
    hidden: v.fallback(v.boolean(), false),
  }),
  v.transform((entry): FieldLayoutEntry => entry),
);
