import { holdsBraces, isExpression } from '@velmora/core/workflow/node-form/expression/expression-value';
import { useState } from 'react';
import { useAttention } from './use-attention';

export interface ExpressionSwitchOptions {
  canSwitch: boolean;
  value: unknown;
  /** Typed text that the field cannot save as a fixed value, such as a number with braces. */
  halfTyped?: string | null;
  onChange: (next: unknown) => void;
  switched: (value: unknown, toExpression: boolean) => unknown;
}

/** How one field goes between a fixed value and an Expression. It never switches because of braces alone. */
export function useExpressionSwitch({
  canSwitch,
  value,
  halfTyped = null,
  onChange,
  switched,
}: ExpressionSwitchOptions) {
  const { isHovered, hasFocus, listeners } = useAttention();
  const inExpressionMode = isExpression(value);
  const [wasExpression, setWasExpression] = useState(inExpressionMode);
  const [justSwitched, setJustSwitched] = useState(false);

  if (inExpressionMode !== wasExpression) {
    setWasExpression(inExpressionMode);
    // A "=" that somebody types switches too, and the new box must take over the caret.
    setJustSwitched(inExpressionMode && (justSwitched || hasFocus));
  }

  return {
    inExpressionMode,
    /** The box that is drawn next takes the caret. */
    justSwitched,
    showsPair: canSwitch && (inExpressionMode || isHovered || hasFocus),
    looksLikeExpression: canSwitch && !inExpressionMode && holdsBraces(halfTyped ?? value),
    switchMode() {
      setJustSwitched(!inExpressionMode);
      onChange(switched(value, !inExpressionMode));
    },
    attention: listeners,
  };
}
