import type { FieldDraft, FieldPatch } from '@velmora/core/custom-table/field-editor/field-draft';
import { fieldDrafts } from '@velmora/core/custom-table/field-editor/field-list';
import {
  formulaDraftIncomplete,
  formulaPanelOf,
  savedAsFormula,
} from '@velmora/core/custom-table/field-editor/formula-settings';
import type { FieldCards } from '@velmora/core/custom-table/field-editor/rollup-settings';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { FormulaCheck } from '@velmora/core/custom-table/formula/formula-check';
import type { FormulaFunction } from '@velmora/core/custom-table/formula/formula-endpoints';
import { fieldOffers, linkedFieldOffers } from '@velmora/core/custom-table/formula/formula-offers';
import { useFormulaCheck } from '@velmora/hooks/custom-table/formula/use-formula-check';
import { useFormulaFunctions } from '@velmora/hooks/custom-table/formula/use-formula-functions';
import { useFieldTableCatalog } from '@velmora/hooks/custom-table/use-table-list';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { lazyPart } from '@velmora/shell/frame/late-part/lazy-part';
import { StatusText } from '@velmora/ui/form/status-text';
import { useDeferredValue, useLayoutEffect, useRef, useState } from 'react';
import { useWorkspaceConnectivity } from '../../../layout/use-workspace-connectivity';
import type { FormulaWriter } from './formula-code-box';
import { CheckLine, FunctionHelp, PreviewLine } from './formula-lines';
import { FormulaLists } from './formula-lists';

const FormulaCodeBox = lazyPart(async () => (await import('./formula-code-box')).FormulaCodeBox);

export interface FieldFormulaSettingsProps {
  /** The client key of the field. */
  fieldKey: string;
  draft: FieldDraft;
  /** Null for a field that is not saved yet. */
  saved: CustomTableField | null;
  /** All fields of the table, with their unsaved changes. */
  list: FieldCards;
  /** Null for a table that is not saved yet. */
  tableId: string | null;
  readonly: boolean;
  onChange: (patch: FieldPatch) => void;
  /** Called with whether the field list must not be saved. */
  onHold: (held: boolean) => void;
}

/** The settings of a 公式 field. Only the site can parse the formula and say whether it is correct. */
export function FieldFormulaSettings(props: FieldFormulaSettingsProps) {
  const { fieldKey, draft, saved, list, tableId, readonly, onChange, onHold } = props;
  const { brokenLine, formula } = formulaPanelOf({ draft, saved });
  const check = useFormulaCheck(
    {
      tableId,
      fieldId: draft.id ?? null,
      formula,
      savedFormula: savedAsFormula(saved) ? saved.formula : null,
      drafts: fieldDrafts(list),
    },
    useWorkspaceConnectivity().connectivity,
  );
  useHold(holdsTheList(check, formulaDraftIncomplete(draft, saved)), onHold);

  const catalog = useFieldTableCatalog();
  const { functions } = useFormulaFunctions();
  const [pointed, setPointed] = useState<FormulaFunction | null>(null);
  const writer = useRef<FormulaWriter>(null);
  // This is deferred, so that typing a name in another card does not wait until every formula has updated its lists.
  const listedCards = useDeferredValue(list);

  return (
    // The layout depends on the width of this element, because the same card is used in narrow and in wide dialogs.
    <div className="@container min-w-0">
      {brokenLine && (
        <StatusText tone="error" className="mb-2">
          {brokenLine}
        </StatusText>
      )}
      <div className="grid grid-cols-1 gap-3 @lg:grid-cols-[11rem_minmax(0,1fr)]">
        <FormulaLists fieldKey={fieldKey} list={listedCards} writer={writer} onPoint={setPointed} />
        <div className="flex min-w-0 flex-col gap-2">
          <FormulaCodeBox
            writer={writer}
            value={formula}
            disabled={readonly}
            onChange={(text) => onChange({ formula: text })}
            problem={check.state === 'checking' ? undefined : problemOf(check)}
            vocabulary={{
              fields: () => fieldOffers(list, fieldKey),
              linkedFields(name) {
                const named = fieldOffers(list, fieldKey).find(
                  (offer) => offer.relation && offer.name === name,
                );
                return named?.relation ? linkedFieldOffers(named.relation, catalog) : [];
              },
              groups: functions.groups,
              operators: functions.operators,
            }}
          />
          {pointed && <FunctionHelp {...pointed} />}
          <CheckLine check={check} />
          <PreviewLine check={check} />
        </div>
      </div>
    </div>
  );
}

const problemOf = (check: FormulaCheck) => (check.state === 'problem' && check.answer?.problem) || null;

/**
 * Whether the field list must not be saved yet. A changed formula can only be saved once the site has found it correct.
 */
const holdsTheList = ({ state }: FormulaCheck, isIncomplete: boolean): boolean =>
  state === 'checking' || state === 'problem' || (state === 'empty' && isIncomplete);

function useHold(isHeld: boolean, onHold: (held: boolean) => void): void {
  const latest = useLatest(onHold);
  // This is a layout effect, because the next press may be on 儲存.
  useLayoutEffect(() => latest.read()(isHeld), [isHeld, latest]);
  useLayoutEffect(() => () => latest.read()(false), [latest]);
}
