import type { BoxRow, FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import { editTimeOf } from '@velmora/core/custom-data/row/row-age';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { isTypedAsText, typedWordsOf } from '@velmora/core/custom-table/field-input/typed-values';
import { fieldTokenOf, type FieldLayoutToken } from '@velmora/core/custom-table/field-layout/field-layout';
import { type OverwrittenTextWatch, watchForOverwrittenText } from '../../shared/overwritten-text';

interface RowTexts {
  title?: string | null;
  field_values?: FieldValues;
}

export interface OverwrittenRowTextsOptions {
  /** The texts of the row when the dialog was opened. */
  stored: RowTexts;
  fields(): readonly CustomTableField[];
  /** Returns the typed texts that are not saved yet. */
  unsent(): RowTexts;
  tell(card: FieldLayoutToken, lost: string, kept: string): void;
}

export interface OverwrittenRowTextsWatch {
  /** Must be called before these texts are saved from here. */
  beforeSave(texts: RowTexts): void;
  /** Must be called with a row that the person has changed as a whole, such as by restoring a version. */
  beforeOwnRow(row: BoxRow): void;
  /** Must be called with each newer version of the row. */
  afterRead(row: BoxRow): void;
}

/** Notices if somebody else types in the same title or field at the same time. */
export function watchRowTexts({
  stored,
  fields,
  unsent,
  tell,
}: OverwrittenRowTextsOptions): OverwrittenRowTextsWatch {
  const watches = new Map<FieldLayoutToken, OverwrittenTextWatch>();

  function wordsIn({ title, field_values: values = {} }: RowTexts): Map<FieldLayoutToken, string> {
    const words = new Map<FieldLayoutToken, string>();
    if (title !== undefined) words.set('title', title ?? '');
    for (const field of fields())
      if (field.id in values && isTypedAsText(field))
        words.set(fieldTokenOf(field.id), typedWordsOf(field, values[field.id]));
    return words;
  }

  /**
   * The row of the site has no values for empty fields. So the cards that are already watched are included too, because
   * one may have been emptied.
   */
  const wordsOfRow = (row: BoxRow) =>
    new Map([...[...watches.keys()].map((card) => [card, ''] as const), ...wordsIn(row)]);

  function watchOf(card: FieldLayoutToken): OverwrittenTextWatch {
    const watch =
      watches.get(card) ??
      watchForOverwrittenText(wordsIn(stored).get(card) ?? '', (lost, kept) => tell(card, lost, kept));
    watches.set(card, watch);
    return watch;
  }

  return {
    beforeSave: (texts) => wordsIn(texts).forEach((words, card) => watchOf(card).beforeSave(words)),
    beforeOwnRow: (row) => wordsOfRow(row).forEach((words, card) => watchOf(card).beforeSave(words)),
    afterRead(row) {
      const typed = wordsIn(unsent());
      wordsOfRow(row).forEach((words, card) =>
        watchOf(card).afterRead(words, editTimeOf(row), typed.get(card) ?? null),
      );
    },
  };
}
