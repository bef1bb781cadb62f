import { fieldDrafts } from '@velmora/core/custom-table/field-editor/field-list';
import {
  formulaDraftIncomplete,
  formulaPanelOf,
  savedAsFormula,
} from '@velmora/core/custom-table/field-editor/formula-settings';
import type { FormulaCheck } from '@velmora/core/custom-table/formula/formula-check';
import type { FormulaFunction } from '@velmora/core/custom-table/formula/formula-endpoints';
import { fieldOffers, linkedFieldOffers } from '@velmora/core/custom-table/formula/formula-offers';
import { useFieldListCards } from '@velmora/hooks/custom-table/field-editor/use-field-list';
import { useFormulaCheck } from '@velmora/hooks/custom-table/formula/use-formula-check';
import { useFormulaFunctions } from '@velmora/hooks/custom-table/formula/use-formula-functions';
import { useFieldTableCatalog } from '@velmora/hooks/custom-table/use-table-list';
import { lazyPart } from '@velmora/shell/frame/late-part/lazy-part';
import { StatusText } from '@velmora/ui/form/status-text';
import { useDeferredValue, useLayoutEffect, useRef, useState } from 'react';
import { useWorkspaceConnectivity } from '../../../layout/use-workspace-connectivity';
import type { SettingsPanelProps } from '../settings/settings-panel-props';
import type { FormulaWriter } from './formula-code-box';
import { CheckLine, FunctionHelp, PreviewLine } from './formula-lines';
import { FormulaLists } from './formula-lists';

const FormulaCodeBox = lazyPart(async () => (await import('./formula-code-box')).FormulaCodeBox);

/** The settings of a 公式 field. Only the site can parse the formula and say whether it is correct. */
export function FieldFormulaSettings(props: SettingsPanelProps) {
  const { store, fieldKey, draft, saved, thisTable, readonly, onChange } = props;
  const list = useFieldListCards(store);
  const { brokenLine, formula } = formulaPanelOf({ draft, saved });
  const check = useFormulaCheck(
    {
      tableId: thisTable.id,
      fieldId: draft.id ?? null,
      formula,
      savedFormula: savedAsFormula(saved) ? saved.formula : null,
      drafts: fieldDrafts(list),
    },
    useWorkspaceConnectivity().connectivity,
  );
  const holdsList = holdsTheList(check, formulaDraftIncomplete(draft, saved));
  // This is a layout effect, because the next press may be on 儲存.
  useLayoutEffect(() => {
    if (!holdsList) return;
    store.getState().holdForFormula(fieldKey);
    return () => store.getState().releaseFormula(fieldKey);
  }, [holdsList, store, fieldKey]);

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
