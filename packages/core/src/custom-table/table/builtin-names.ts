import type { CustomTable } from './custom-table';

/** The two fields that every table has. */
export type BuiltinField = 'title' | 'content';

export const BUILTIN_WORDS: Record<BuiltinField, string> = { title: '標題', content: '內容' };

type Label = string | null | undefined;

/** The name that the table has given to the field, or its default name. */
export const builtinNameOf = (builtin: BuiltinField, label: Label): string =>
  label?.trim() || BUILTIN_WORDS[builtin];

export const builtinNamesOf = (labels: Record<BuiltinField, Label>): Record<BuiltinField, string> => ({
  title: builtinNameOf('title', labels.title),
  content: builtinNameOf('content', labels.content),
});

export const titleNameOf = ({ title_label }: Pick<CustomTable, 'title_label'>): string =>
  builtinNameOf('title', title_label);

/** A table that hides 標題 still stores a title for every row. */
export const showsTitle = ({ title_hidden }: Pick<CustomTable, 'title_hidden'>): boolean => !title_hidden;
