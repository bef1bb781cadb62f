import type { AgentField, AgentFieldErrors } from '@velmora/core/ai-agent/settings/agents/agent-field-errors';
import { boxOfTyping } from '@velmora/core/web/keyboard/current-typing';
import { StatusText } from '@velmora/ui/form/status-text';
import { useEffect, useRef } from 'react';

/** The sets of errors to which the form has already scrolled. */
export type ScrolledSets = WeakSet<AgentFieldErrors>;

export function AgentFieldError({ field, errors }: { field: AgentField; errors: AgentFieldErrors }) {
  if (!errors[field]) return null;
  return (
    <StatusText
      tone="error"
      size="xs"
      role="alert"
      data-test="agent-field-error"
      data-test-field={field}
      className="scroll-mt-24 scroll-mb-4"
    >
      {errors[field]}
    </StatusText>
  );
}

/** Returns the ref for a tab's element. The first error in it is scrolled into view, once for each failed save. */
export function useScrollToFirstError(errors: AgentFieldErrors, scrolledSets: ScrolledSets) {
  const pane = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const first = pane.current?.querySelector('[data-test-field]');
    if (!first || scrolledSets.has(errors) || boxOfTyping()) return;
    scrolledSets.add(errors);
    first.scrollIntoView({ block: 'nearest' });
  }, [errors, scrolledSets]);
  return pane;
}
