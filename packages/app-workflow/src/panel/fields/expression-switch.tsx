/*
 * Draws a pair of buttons that show and change whether a field holds a fixed value or an
 * Expression. It has no state: the parent passes the current mode, and learns of a wanted change
 * through `onChoose`.
 */
import { cn } from '@velmora/core/look/cn';

interface ExpressionSwitchProps {
  isExpression: boolean;
  disabled: boolean;
  /**
   * Gets the wanted mode. It is not called for the mode that is already active.
   */
  onChoose: (isExpression: boolean) => void;
}

/**
 * The fixed value comes first, and the tests of the form rely on this order to find its button.
 */
const STATES = [
  { words: '固定值', label: '改用固定值', isExpression: false, litClass: 'bg-surface-press text-ink' },
  { words: '運算式', label: '改用運算式', isExpression: true, litClass: 'bg-primary-wash text-primary-ink' },
];

/** The buttons for a fixed value and for an Expression. The active one shows which of them the field contains. */
export function ExpressionSwitch({ isExpression, disabled, onChoose }: ExpressionSwitchProps) {
  return (
    <span className="flex gap-0.5">
      {STATES.map((state) => {
        const isLit = state.isExpression === isExpression;
        return (
          <button
            key={state.words}
            type="button"
            aria-label={state.label}
            aria-pressed={isLit}
            disabled={disabled}
            onClick={() => !isLit && onChoose(state.isExpression)}
            className={cn(
              'cursor-pointer rounded-sm px-1.5 text-xs/5 whitespace-nowrap transition-colors disabled:cursor-not-allowed disabled:opacity-60',
              isLit ? state.litClass : 'text-muted not-disabled:hover:text-ink',
            )}
          >
            {state.words}
          </button>
        );
      })}
    </span>
  );
}
