/*
 * Brings together the draft fields, the catalog of tables and the functions read from the site,
 * and narrows them all with one search text. A pressed item goes through the `writer` ref to the
 * code editor, and a pointed function goes up to the parent, which shows its help beside the
 * lists.
 */
import { cn } from '@velmora/core/look/cn';
import type { FieldCards } from '@velmora/core/custom-table/field-editor/rollup-settings';
import type { FormulaFunction } from '@velmora/core/custom-table/formula/formula-endpoints';
import {
  fieldItems,
  fieldOffers,
  functionGroups,
  linkedFieldOffers,
} from '@velmora/core/custom-table/formula/formula-offers';
import { FORMULA_WORDS } from '@velmora/core/custom-table/formula/formula-words';
import { useFormulaFunctions } from '@velmora/hooks/custom-table/formula/use-formula-functions';
import { useFieldTableCatalog } from '@velmora/hooks/custom-table/use-table-list';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { memo, useId, useState, type RefObject } from 'react';
import type { FormulaWriter } from './formula-code-box';
import { FormulaListItems } from './formula-list-items';

interface FormulaListsProps {
  /** The client key of the formula's own field. */
  fieldKey: string;
  /**
   * The parent passes a deferred copy, so this can lag briefly behind names being typed in other
   * cards.
   */
  list: FieldCards;
  /**
   * Empty until the lazily loaded code box has mounted. A press before that does nothing.
   */
  writer: RefObject<FormulaWriter | null>;
  onPoint: (pointed: FormulaFunction) => void;
}

/** The lists of fields and functions beside a formula, with one search. In a narrow card they can be folded. */
export const FormulaLists = memo(function FormulaLists(props: FormulaListsProps) {
  // `memo` helps only while the props keep their identity. The parent passes a ref, a state setter
  // and the deferred list, so its urgent render can skip these lists. An inline `onPoint` there
  // would undo that.
  const { fieldKey, list, writer, onPoint } = props;
  const catalog = useFieldTableCatalog();
  const { functions, read } = useFormulaFunctions();
  const [search, setSearch] = useState('');
  const [isOpen, setIsOpen] = useState(false);
  const id = useId();
  return (
    <div className="min-w-0">
      <Button
        variant="quiet"
        size="toolbar"
        className="@lg:hidden"
        aria-expanded={isOpen}
        aria-controls={id}
        onClick={() => setIsOpen(!isOpen)}
      >
        <Icon name="chevronDown" className={cn('transition-transform', !isOpen && '-rotate-90')} />
        {FORMULA_WORDS.lists}
      </Button>
      <div id={id} className={cn('mt-2 space-y-2 @lg:mt-0 @lg:block', !isOpen && 'hidden')}>
        <TextInput
          value={search}
          placeholder={FORMULA_WORDS.search}
          aria-label={FORMULA_WORDS.search}
          enterKeyHint="search"
          onChange={(typed) => setSearch(String(typed))}
        />
        <FormulaListItems
          fields={fieldItems(
            fieldOffers(list, fieldKey),
            (relation) => linkedFieldOffers(relation, catalog),
            search,
          )}
          groups={functionGroups(functions, search)}
          onWrite={(text, stepBack) => writer.current?.write(text, stepBack)}
          onPoint={onPoint}
        />
        {/* Without this message, a list that could not be read would look as if there were no functions. */}
        <ReadFailed read={read} size="xs" />
      </div>
    </div>
  );
});
