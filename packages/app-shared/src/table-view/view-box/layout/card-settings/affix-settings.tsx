/*
 * Edits the short texts that stand before and after the values of a field, and shows a sample of
 * the result. Fields whose type takes no such texts get a note instead. The texts exist in two
 * forms: as typed, in local state for the inputs, and as prepared by the affix helpers, for the
 * sample and the caller.
 */
import {
  affixSides,
  takesAffix,
  withAffix,
  affixSide,
} from '@velmora/core/custom-table/field-layout/field-affix';
import type { CardSettings } from '@velmora/core/custom-table/field-layout/field-layout';
import { affixSample, CARD_SETTINGS_WORDS } from '@velmora/core/table-view/field-layout/layout-words';
import { Label } from '@velmora/ui/form/label';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useId, useState } from 'react';

/** The maximum length of each text. */
const AFFIX_MAX_LENGTH = 10;

type Sides = Pick<CardSettings, 'prefix' | 'suffix'>;

export interface AffixSettingsProps {
  /** Null for 標題 and 內容. */
  type: string | null;
  sides: Sides;
  /**
   * Called on each change with both sides, including the one that was not edited.
   */
  onChange: (sides: Sides) => void;
}

/** 前綴 and 後綴, which the view shows before and after the values of a field. */
export function AffixSettings({ type, sides, onChange }: AffixSettingsProps) {
  // The null check comes first: it keeps `takesAffix` from getting null and narrows `type` to the
  // string that `AffixBoxes` needs.
  if (type !== null && takesAffix({ type }))
    return <AffixBoxes type={type} sides={sides} onChange={onChange} />;
  return (
    <p data-test="field-affix-unavailable" className="text-muted">
      {CARD_SETTINGS_WORDS.noAffix}
    </p>
  );
}

/**
 * Reads `sides` only when it mounts. To show another field, the caller has to mount it again, for
 * example with a new key.
 */
function AffixBoxes({ type, sides, onChange }: AffixSettingsProps & { type: string }) {
  const id = useId();
  // The texts as they were typed, with spaces at their ends.
  const [typed, setTyped] = useState({ prefix: sides.prefix ?? '', suffix: sides.suffix ?? '' });
  const affix = { prefix: affixSide(typed.prefix), suffix: affixSide(typed.suffix) };

  // Called as a function and not rendered as a component. A component declared here would be a new
  // type on each render, and its input would lose the focus while typing.
  const boxOf = (side: 'prefix' | 'suffix') => (
    <Label label={CARD_SETTINGS_WORDS[side]} htmlFor={`${id}-${side}`} className="min-w-0 flex-1">
      <TextInput
        id={`${id}-${side}`}
        data-test={`field-affix-${side}`}
        maxLength={AFFIX_MAX_LENGTH}
        placeholder={CARD_SETTINGS_WORDS[`${side}Hint`]}
        value={typed[side]}
        onChange={(words) => {
          // Held in a variable because `typed` keeps its old value until the next render. Passing
          // `typed` on would report the text without the latest key.
          const next = { ...typed, [side]: String(words) };
          setTyped(next);
          onChange(affixSides(next.prefix, next.suffix));
        }}
      />
    </Label>
  );

  return (
    <div className="flex flex-col gap-2">
      <div className="flex gap-3">
        {boxOf('prefix')}
        {boxOf('suffix')}
      </div>
      <p className="flex gap-2">
        <span className="shrink-0 text-muted">{CARD_SETTINGS_WORDS.sample}</span>
        <span data-test="field-affix-sample" className="min-w-0 wrap-anywhere">
          {withAffix(affixSample(type), affix)}
        </span>
      </p>
      <p className="text-xs text-muted">{CARD_SETTINGS_WORDS.affixNote}</p>
    </div>
  );
}
