import { cn } from '@velmora/core/cn';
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
import {
  fieldItems,
  fieldOffers,
  functionGroups,
  linkedFieldOffers,
} from '@velmora/core/custom-table/formula/formula-offers';
import { FORMULA_WORDS } from '@velmora/core/custom-table/formula/formula-words';
import { useFormulaCheck } from '@velmora/hooks/custom-table/formula/use-formula-check';
import { useFormulaFunctions } from '@velmora/hooks/custom-table/formula/use-formula-functions';
import { useFieldTableCatalog } from '@velmora/hooks/custom-table/use-table-list';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { lazyPart } from '@velmora/shell/frame/lazy-part';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-input';
import { useId, useLayoutEffect, useRef, useState } from 'react';
import { useWorkspaceConnectivity } from '../../../hooks/use-workspace-connectivity';
import type { FormulaWriter } from './formula-code-box';
import { CheckLine, FunctionHelp, PreviewLine } from './formula-lines';
import { FormulaLists } from './formula-lists';

const FormulaCodeBox = lazyPart(async () => (await import('./formula-code-box')).FormulaCodeBox);

export interface FieldFormulaSettingsProps {
  /** The client key of the card. */
  fieldKey: string;
  draft: FieldDraft;
  /** Null for a card that is not saved yet. */
  saved: CustomTableField | null;
  /** All cards of the table. */
  list: FieldCards;
  /** Null while the table is being made. */
  tableId: string | null;
  readonly: boolean;
  onChange: (patch: FieldPatch) => void;
  /** Whether the field list may not be saved now. */
  onHold: (held: boolean) => void;
}

/** The settings of a 公式 field. The site alone reads the formula, and says whether it is right. */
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
  const functions = useFormulaFunctions();
  const [search, setSearch] = useState('');
  const [isOpen, setIsOpen] = useState(false);
  const [pointed, setPointed] = useState<FormulaFunction | null>(null);
  const writer = useRef<FormulaWriter>(null);
  const listsId = useId();

  const offers = fieldOffers(list, fieldKey);
  const linkedOf = (relation: FieldDraft) => linkedFieldOffers(relation, catalog);

  return (
    // Its own width counts: the same card stands in narrow and in wide boxes.
    <div className="@container min-w-0">
      {brokenLine && (
        <StatusText tone="error" className="mb-2">
          {brokenLine}
        </StatusText>
      )}
      <div className="grid gap-3 @lg:grid-cols-[11rem_minmax(0,1fr)]">
        <div className="min-w-0">
          <Button
            variant="quiet"
            size="toolbar"
            className="@lg:hidden"
            aria-expanded={isOpen}
            aria-controls={listsId}
            onClick={() => setIsOpen(!isOpen)}
          >
            <Icon name="chevronDown" className={cn('transition-transform', !isOpen && '-rotate-90')} />
            {FORMULA_WORDS.lists}
          </Button>
          <div id={listsId} className={cn('mt-2 space-y-2 @lg:mt-0 @lg:block', !isOpen && 'hidden')}>
            <TextInput
              value={search}
              placeholder={FORMULA_WORDS.search}
              aria-label={FORMULA_WORDS.search}
              onChange={(typed) => setSearch(String(typed))}
            />
            <FormulaLists
              fields={fieldItems(offers, linkedOf, search)}
              groups={functionGroups(functions, search)}
              onWrite={(text, stepBack) => writer.current?.write(text, stepBack)}
              onPoint={setPointed}
            />
          </div>
        </div>
        <div className="flex min-w-0 flex-col gap-2">
          <FormulaCodeBox
            writer={writer}
            value={formula}
            disabled={readonly}
            onChange={(text) => onChange({ formula: text })}
            problem={check.state === 'checking' ? undefined : problemOf(check)}
            vocabulary={{
              fields: () => offers,
              linkedFields(name) {
                const relation = offers.find((offer) => offer.relation && offer.name === name)?.relation;
                return relation ? linkedOf(relation) : [];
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

/** A formula that the site has not found right cannot be saved. */
const holdsTheList = ({ state }: FormulaCheck, isIncomplete: boolean): boolean =>
  state === 'checking' || state === 'problem' || (state === 'empty' && isIncomplete);

function useHold(isHeld: boolean, onHold: (held: boolean) => void): void {
  const latest = useLatest(onHold);
  // Before the next press: it may be the one on 儲存.
  useLayoutEffect(() => latest.read()(isHeld), [isHeld, latest]);
  useLayoutEffect(() => () => latest.read()(false), [latest]);
}
