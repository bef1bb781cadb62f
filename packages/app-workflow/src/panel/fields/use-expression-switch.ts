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

/** Switches one field between a fixed value and an Expression. Braces alone never cause a switch. */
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
    // Typing "=" also switches, and the new input must take over the caret.
    setJustSwitched(inExpressionMode && (justSwitched || hasFocus));
  }

  return {
    inExpressionMode,
    /** True if the input for the Expression, which has just appeared, must get the focus. */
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
