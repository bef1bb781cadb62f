/*
 * Draws the usable fields and functions as one column of buttons. Pressing a field writes its
 * prepared text, and pressing a function writes its name with parentheses and puts the caret
 * between them. Hovering or focusing a function reports it through `onPoint`, so walking with the
 * arrow keys updates the help too. One item has `tabIndex` 0, and `walkList` moves the focus from
 * there.
 */
import { cn } from '@velmora/core/look/cn';
import type {
  FormulaFunction,
  FormulaFunctionGroup,
} from '@velmora/core/custom-table/formula/formula-endpoints';
import type { FieldItem } from '@velmora/core/custom-table/formula/formula-offers';
import { FORMULA_WORDS } from '@velmora/core/custom-table/formula/formula-words';
import { useId, type ComponentProps, type KeyboardEvent, type ReactNode } from 'react';

interface FormulaListItemsProps {
  fields: readonly FieldItem[];
  groups: readonly FormulaFunctionGroup[];
  /** Inserts the text at the caret, and then moves the caret back by `stepBack` characters. */
  onWrite: (text: string, stepBack?: number) => void;
  /** Called when a function is hovered or focused. */
  onPoint: (pointed: FormulaFunction) => void;
}

/**
 * The fields and functions that a formula can use. The arrow keys move through all groups, so Tab stops here only once.
 */
export function FormulaListItems({ fields, groups, onWrite, onPoint }: FormulaListItemsProps) {
  if (fields.length === 0 && groups.length === 0) return null;
  // The tab stop is the first field or, if a search leaves no fields, the first function of the
  // first group. This relies on that group having at least one function; otherwise Tab could not
  // enter the list.
  const firstGroup = fields.length === 0 ? groups[0] : null;
  return (
    <div
      role="group"
      aria-label={FORMULA_WORDS.lists}
      className="max-h-56 space-y-2 overflow-y-auto rounded-md border border-line bg-surface-2 p-1 @lg:max-h-80"
      onKeyDown={walkList}
    >
      {fields.length > 0 && (
        <Group title={FORMULA_WORDS.fields}>
          {fields.map(({ key, offer, text, through }, at) => (
            <Item
              key={key}
              isTabStop={at === 0}
              // Shown by the `TooltipBox` around the cards.
              data-tip={text}
              className={cn('flex items-baseline gap-2', through !== null && 'pl-5')}
              onClick={() => onWrite(text)}
            >
              <span className="min-w-0 flex-1 truncate">{offer.name}</span>
              <span className="shrink-0 text-xs text-muted">{offer.typeWords}</span>
            </Item>
          ))}
        </Group>
      )}
      {groups.map((group) => (
        <Group key={group.key} title={group.label}>
          {group.functions.map((each, at) => (
            <Item
              key={each.name}
              isTabStop={group === firstGroup && at === 0}
              className="truncate font-mono text-code"
              onClick={() => onWrite(`${each.name}()`, 1)}
              onPointerEnter={() => onPoint(each)}
              onFocus={() => onPoint(each)}
            >
              {each.name}
            </Item>
          ))}
        </Group>
      ))}
    </div>
  );
}

function Group({ title, children }: { title: string; children: ReactNode }) {
  // Several formula cards can be unfolded at once, so a fixed id would tie groups to the wrong
  // titles.
  const id = useId();
  return (
    <div role="group" aria-labelledby={id}>
      <p id={id} className="px-2 py-1 text-xs text-muted">
        {title}
      </p>
      {children}
    </div>
  );
}

/**
 * `type` comes after the spread, so a caller cannot turn an item into a submit button. An item
 * with `tabIndex` -1 is skipped by Tab but can still be focused by `walkList`.
 */
const Item = ({ isTabStop, className, ...rest }: ComponentProps<'button'> & { isTabStop: boolean }) => (
  <button
    {...rest}
    type="button"
    tabIndex={isTabStop ? 0 : -1}
    className={cn(
      'block w-full rounded-md px-2 py-1 text-left text-sm -outline-offset-2 not-disabled:hover:bg-surface-hover',
      className,
    )}
  />
);

const STEPS: Partial<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 };

function walkList(event: KeyboardEvent<HTMLElement>): void {
  const step = STEPS[event.key];
  // Other keys pass through untouched, so Enter and Space still press the focused item.
  if (!step) return;
  // Keeps the arrow key from also scrolling the list.
  event.preventDefault();
  // The buttons come in document order across all groups, so a step from the last field leads to
  // the first function. At either end the index finds nothing, for example 0 - 1 = -1, and the
  // focus stays.
  const items = [...event.currentTarget.querySelectorAll('button')];
  items[items.indexOf(event.target as HTMLButtonElement) + step]?.focus();
}
