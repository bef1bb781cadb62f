/*
 * Attaches one tooltip handler to the child element and destroys it when the element or the
 * settings change, or on unmount.
 */
import type { TipSettings } from '@velmora/core/web/tooltip/floating-tip';
import { attachTooltipBox } from '@velmora/core/web/tooltip/tooltip-box';
import { composeRefs } from 'radix-ui/internal';
import { cloneElement, useEffect, useMemo, useState, type ReactElement, type Ref } from 'react';
import { useSameWhileEqual } from '@velmora/hooks/shared/use-same-while-equal';

export interface TooltipBoxProps {
  options?: TipSettings;
  children: ReactElement<{ ref?: Ref<Element> }>;
}

/** One tooltip for all descendants that have a text in `data-tip`. */
export function TooltipBox({ options, children }: TooltipBoxProps) {
  const [box, setBox] = useState<Element | null>(null);
  // Equal options keep the same object, so options written inline do not attach the tooltip again
  // at every render.
  const settings = useSameWhileEqual(options);

  useEffect(() => {
    if (!box) return;
    const tooltip = attachTooltipBox(box, settings);
    return () => tooltip.destroy();
  }, [box, settings]);

  const { ref: ownRef } = children.props;
  // A new function here would make React detach and attach the ref, so it changes only with the
  // child's own ref.
  const ref = useMemo(() => composeRefs(ownRef, setBox), [ownRef]);
  return cloneElement(children, { ref });
}
