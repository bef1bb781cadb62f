/*
 * Edits the default value for new rows with an input that fits the card. 標題 and 內容 get a text box
 * that keeps what was typed, and other fields get the input of their type. Person and date-time
 * fields can store a marker instead of a fixed value, which stands for the current user or moment
 * and hides the ordinary input. Changes go to the caller at once, and emptiness is left for the
 * caller to judge.
 */
import { fieldFromDraft, type FieldDraft } from '@velmora/core/custom-table/field-editor/field-draft';
import { valueInShapeOf } from '@velmora/core/custom-table/field-editor/field-type-changes';
import {
  BODY_DEFAULT_MAX_LENGTH,
  CURRENT_USER,
  TITLE_DEFAULT_MAX_LENGTH,
} from '@velmora/core/custom-table/field-layout/card-settings';
import { CURRENT_MOMENT } from '@velmora/core/custom-table/field-layout/fitting-default';
import type { BuiltinField } from '@velmora/core/custom-table/table/builtin-names';
import { CARD_SETTINGS_WORDS } from '@velmora/core/table-view/field-layout/layout-words';
import { Label } from '@velmora/ui/form/label';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useId, useMemo, useState } from 'react';
import { FieldInput } from '../../../../custom-table/field-input/field-input';
import { MarkerSwitch } from './marker-switch';
import { PeopleDefault } from './people-default';

interface DefaultProps {
  value: unknown;
  /** Called with the value as it is stored. It may be empty. */
  onChange: (value: unknown) => void;
}

export interface DefaultValueSettingProps extends DefaultProps {
  /** 標題 or 內容. Null for any other field. */
  builtin: BuiltinField | null;
  /**
   * Decides between the two kinds of input. `builtin` matters only when this is null.
   */
  field: FieldDraft | null;
  tableId: string;
}

/** The default value for new rows of the view. */
export const DefaultValueSetting = ({ builtin, field, tableId, ...value }: DefaultValueSettingProps) => (
  <div data-test="field-settings-default-value">
    {field ? (
      <FieldDefault {...value} field={field} tableId={tableId} />
    ) : (
      <TextDefault {...value} isBody={builtin === 'content'} />
    )}
  </div>
);

/**
 * Takes `value` as the starting text when it mounts and does not follow it later. Anything but a
 * string starts as an empty box.
 */
function TextDefault({ value, isBody, onChange }: DefaultProps & { isBody: boolean }) {
  const id = useId();
  // The typed text. Spaces alone are no value, but stay in the input.
  const [typed, setTyped] = useState(typeof value === 'string' ? value : '');
  const box = {
    id,
    value: typed,
    // Hands on the text with its spaces, just as it is kept in `typed`. The inputs may report a
    // number, hence the conversion.
    onChange(words: string | number) {
      setTyped(String(words));
      onChange(String(words));
    },
  };
  return (
    <Label label={CARD_SETTINGS_WORDS.defaultValue} htmlFor={id}>
      {isBody ? (
        <Textarea {...box} rows={5} maxLength={BODY_DEFAULT_MAX_LENGTH} data-test="default-value-body" />
      ) : (
        <TextInput {...box} maxLength={TITLE_DEFAULT_MAX_LENGTH} data-test="default-value-title" />
      )}
    </Label>
  );
}

interface FieldDefaultProps extends DefaultProps {
  field: FieldDraft;
  tableId: string;
}

/**
 * Turning the marker on stores `[CURRENT_USER]` for a person field that takes several people, and
 * the bare marker in the other cases. Turning it off stores null, so a value chosen before the
 * marker does not come back.
 */
function FieldDefault({ field: draft, tableId, value: kept, onChange }: FieldDefaultProps) {
  // Fits the kept value to the draft as it is now, before the marker check and the inputs use it.
  const value = valueInShapeOf(draft, kept);
  const field = useMemo(() => fieldFromDraft(draft, tableId), [draft, tableId]);
  // Undefined for types without a marker, which leaves out the switch and always shows the
  // ordinary input.
  const marker = MARKER_OF_TYPE[draft.type];
  // Wrapping and flattening treats a single value and a list alike: both `marker` and `[marker]`
  // become `[marker]`, while null becomes `[null]` and does not match.
  const isMarker = marker !== undefined && [value].flat().includes(marker);
  return (
    <Label label={CARD_SETTINGS_WORDS.defaultValue}>
      {marker && (
        <MarkerSwitch
          marker={marker}
          setting={CARD_SETTINGS_WORDS.defaultValue}
          dataTest={`default-value-${marker === CURRENT_USER ? 'current-user' : 'now'}`}
          on={isMarker}
          onChange={(on) =>
            onChange(on ? (marker === CURRENT_USER && draft.is_multiple ? [marker] : marker) : null)
          }
        />
      )}
      {!isMarker && (
        <TooltipBox>
          <div data-test="default-value-field">
            {draft.type === 'user' ? (
              <PeopleDefault field={field} value={value} onChange={onChange} />
            ) : (
              <FieldInput wide field={field} value={value} onChange={onChange} />
            )}
          </div>
        </TooltipBox>
      )}
    </Label>
  );
}

/**
 * The `undefined` in the type makes readers handle field types that are not listed. The constant
 * may stand below its use, because `FieldDefault` reads it while rendering, after the module has
 * loaded.
 */
const MARKER_OF_TYPE: Readonly<Record<string, typeof CURRENT_USER | typeof CURRENT_MOMENT | undefined>> = {
  user: CURRENT_USER,
  datetime: CURRENT_MOMENT,
};
