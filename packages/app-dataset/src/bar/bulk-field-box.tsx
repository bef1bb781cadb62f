/*
 * Lets the person choose a field, a mode and a value, and starts a bulk change with them. The
 * choices are kept in one local `Edit`, and the picked field, the mode in effect and the readiness
 * are derived from it on each render. Picking another field starts a new `Edit`, other input
 * patches the present one, and both drop the last error. `apply` hands the result to the question
 * store, whose `busy` and `error` then drive the footer.
 */
import { FieldInput } from '@velmora/app-shared/custom-table/field-input/field-input';
import type { BulkMode } from '@velmora/core/dataset/bulk-change/bulk-change-endpoint';
import {
  bulkModes,
  bulkSentValue,
  bulkStartingValue,
  bulkValueIsReady,
} from '@velmora/core/dataset/bulk-change/bulk-field';
import { BULK_WORDS } from '@velmora/core/dataset/bulk-change/bulk-words';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { shownCountOf } from '@velmora/hooks/dataset/bulk/bulk-change-sender';
import type { BulkQuestionState } from '@velmora/hooks/dataset/bulk/bulk-question-store';
import { Button } from '@velmora/ui/button/button';
import { ComboboxSelect } from '@velmora/ui/form/combobox/combobox-select';
import { Label } from '@velmora/ui/form/label';
import { RadioGroup } from '@velmora/ui/form/choices/radio-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useId, useState } from 'react';

interface BulkFieldBoxProps {
  asked: NonNullable<BulkQuestionState['asked']>;
  question: BulkQuestionState;
}

interface Edit {
  fieldId: number;
  /**
   * Null until the person chooses a mode. The first mode that the field offers applies meanwhile.
   */
  mode: BulkMode | null;
  value: unknown;
  /** True if the value is typed. Such an input reports its text only when it loses the focus. */
  isTyping: boolean;
}

/** The dialog 編輯欄位. It sets one field of every selected row. */
export function BulkFieldBox({ asked, question }: BulkFieldBoxProps) {
  const { picked: rows, fields, optionAccess } = asked;
  const pickId = useId();
  const [edit, setEdit] = useState<Edit | null>(null);
  // Undefined until a field is picked, because no field has the id `undefined`.
  const picked = fields.find(({ field }) => field.id === edit?.fieldId);
  const modes = picked ? bulkModes(picked.field, picked.required) : [];
  // A chosen mode counts only if the picked field offers it. Without a field the list is empty,
  // and so there is no mode either.
  const mode = modes.find((each) => each === edit?.mode) ?? modes[0];

  const { busy, error, close } = question;
  const change = (next: Partial<Edit>) => {
    question.forgetError();
    // Two changes can follow each other at once, such as a reported value and the end of typing.
    // Each builds on the one before it, so neither is lost. With no field picked there is nothing
    // to patch, and null stays null.
    setEdit((before) => before && { ...before, ...next });
  };
  const pick = (id: unknown) => {
    const found = fields.find(({ field }) => field.id === Number(id));
    // Picking the same field again keeps the mode and the value. Comparing the objects is enough,
    // since both were found in the same `fields`.
    if (!found || found === picked) return;
    question.forgetError();
    setEdit({
      fieldId: found.field.id,
      mode: null,
      value: bulkStartingValue(found.field),
      isTyping: false,
    });
  };

  const isReady = Boolean(picked && mode && edit && bulkValueIsReady(picked.field, mode, edit.value));
  const apply = () => {
    // The button is also enabled by `isTyping` alone, so a click can arrive here without a value
    // that is ready. Normally the click takes the focus from the input first, the text is
    // reported, and this function already sees it.
    if (!isReady || !picked || !mode || !edit) return;
    const { field } = picked;
    void question.start({ field_id: field.id, mode, ...bulkSentValue(field, mode, edit.value) });
  };

  // In React, input and blur events reach the element around `FieldInput`, so one pair of handlers
  // serves whichever input is drawn. Typing enables the apply button before the value is reported,
  // because a disabled button could not be clicked to finish the typing. The key gives each field
  // a new input, so that no half-typed text moves to another field.
  return (
    <ModalShell
      title={BULK_WORDS.editTitle(shownCountOf(rows))}
      // The dialog finds unsaved text only in inputs. A picked value, or a typed one that has become a chip,
      // is in none.
      unsaved={picked !== undefined && !holdsSameData(edit?.value, bulkStartingValue(picked.field))}
      onClose={close}
      saving={busy}
      staysOpen={busy}
      footer={
        <>
          {error && (
            <StatusText tone="error" size="xs" role="alert" data-test="bulk-field-error" className="mr-auto">
              {error}
            </StatusText>
          )}
          <Button variant="quiet" disabled={busy} onClick={close}>
            {BULK_WORDS.cancel}
          </Button>
          <Button
            data-test="bulk-field-apply"
            disabled={busy || !(isReady || edit?.isTyping)}
            onClick={apply}
          >
            {busy ? BULK_WORDS.applying : BULK_WORDS.apply}
          </Button>
        </>
      }
    >
      <div data-test="bulk-field-box" className="flex flex-col gap-4">
        <Label label={BULK_WORDS.field} htmlFor={pickId}>
          <ComboboxSelect
            id={pickId}
            data-test="bulk-field-pick"
            placeholder={BULK_WORDS.pickField}
            options={fields.map(({ field, label }) => ({ value: field.id, label }))}
            value={picked?.field.id ?? null}
            onChange={pick}
          />
        </Label>
        {modes.length > 1 && mode && (
          <Label label={BULK_WORDS.mode}>
            <RadioGroup
              aria-label={BULK_WORDS.mode}
              options={modes.map((value) => ({ value, label: BULK_WORDS.modes[value] }))}
              value={mode}
              onValueChange={(next) => change({ mode: modes.find((each) => each === next) ?? null })}
            />
          </Label>
        )}
        {picked && mode && mode !== 'clear' && (
          <Label label={BULK_WORDS.value}>
            <div
              data-test="bulk-field-value"
              onInput={() => change({ isTyping: true })}
              onBlur={() => change({ isTyping: false })}
            >
              <FieldInput
                key={picked.field.id}
                wide
                field={picked.field}
                value={edit?.value ?? null}
                editableOptions={optionAccess?.[picked.field.id] ?? null}
                onChange={(value) => change({ value, isTyping: false })}
              />
            </div>
          </Label>
        )}
        <StatusText>{BULK_WORDS.skipNote}</StatusText>
      </div>
    </ModalShell>
  );
}
