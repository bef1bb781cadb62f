import type { BoxRow, FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import { editTimeOf } from '@velmora/core/custom-data/row/row-age';
import type { RowSender } from '@velmora/core/custom-data/row/row-sender';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { isTypedAsText, typedWordsOf } from '@velmora/core/custom-table/field-input/typed-values';
import { fieldTokenOf, type FieldLayoutToken } from '@velmora/core/custom-table/field-layout/field-layout';
import { type OvertakenText, watchForOvertaken } from '../../shared/overtaken-text';

interface RowTexts {
  title?: string | null;
  field_values?: FieldValues;
}

export interface OvertakenRowTextsOptions {
  /** The texts of the row when the dialog was opened. */
  stored: RowTexts;
  fields(): readonly CustomTableField[];
  /** Returns the typed texts that are not saved yet. */
  unsent(): RowTexts;
  tell(card: FieldLayoutToken, lost: string, kept: string): void;
}

export interface OvertakenRowTexts {
  /** Must be called before these texts are saved from here. */
  sending(texts: RowTexts): void;
  /** Returns a sender that calls `sending` for everything that it saves. */
  watch(sender: RowSender): RowSender;
  /** Must be called with each newer version of the row. */
  arrived(row: BoxRow): void;
}

/** Notices if somebody else types in the same title or field at the same time. */
export function watchRowTexts({ stored, fields, unsent, tell }: OvertakenRowTextsOptions): OvertakenRowTexts {
  const watches = new Map<FieldLayoutToken, OvertakenText>();

  function wordsIn({ title, field_values: values = {} }: RowTexts): Map<FieldLayoutToken, string> {
    const words = new Map<FieldLayoutToken, string>();
    if (title !== undefined) words.set('title', title ?? '');
    for (const field of fields())
      if (field.id in values && isTypedAsText(field))
        words.set(fieldTokenOf(field.id), typedWordsOf(field, values[field.id]));
    return words;
  }

  function watchOf(card: FieldLayoutToken): OvertakenText {
    const watch =
      watches.get(card) ??
      watchForOvertaken(wordsIn(stored).get(card) ?? '', (lost, kept) => tell(card, lost, kept));
    watches.set(card, watch);
    return watch;
  }

  const sending = (texts: RowTexts) => wordsIn(texts).forEach((words, card) => watchOf(card).sending(words));

  return {
    sending,
    watch: (sender) => ({
      ...sender,
      updateRow(id, payload) {
        if ('title' in payload) sending(payload);
        return sender.updateRow(id, payload);
      },
      saveFields(id, values, changedFrom) {
        sending({ field_values: values });
        return sender.saveFields(id, values, changedFrom);
      },
    }),
    arrived(row) {
      const [typed, atSite] = [wordsIn(unsent()), wordsIn(row)];
      // A row lacks the values of empty fields.
      for (const card of new Set([...atSite.keys(), ...watches.keys()]))
        watchOf(card).arrived(atSite.get(card) ?? '', editTimeOf(row), typed.get(card) ?? null);
    },
  };
}
