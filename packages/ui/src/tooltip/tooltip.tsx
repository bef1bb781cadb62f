import type { TipSettings } from '@velmora/core/web/tooltip/floating-tip';
import { attachTooltip, type AttachedTooltip, type TooltipValue } from '@velmora/core/web/tooltip/tooltip';
import { composeRefs } from 'radix-ui/internal';
import { cloneElement, useEffect, useMemo, useRef, useState, type ReactElement, type Ref } from 'react';
import { useSameWhileEqual } from '@velmora/hooks/shared/use-same-while-equal';

/** The content of a tooltip: a text, several lines shown as a list, or nothing. */
export type TooltipWords = string | number | readonly string[] | null | undefined;

export interface TooltipProps {
  content?: TooltipWords;
  options?: TipSettings;
  /** One element that accepts a ref. */
  children: ReactElement<{ ref?: Ref<Element> }>;
}

/** A tooltip for its only child, in place of the browser's own `title`. */
export function Tooltip({ content, options, children }: TooltipProps) {
  const [element, setElement] = useState<Element | null>(null);
  const attached = useRef<AttachedTooltip | null>(null);
  const words = useSameWhileEqual(content);
  const settings = useSameWhileEqual(options);

  useEffect(() => {
    if (!element) return;
    const tooltip = attachTooltip(element, null);
    attached.current = tooltip;
    return () => tooltip.destroy();
  }, [element]);

  useEffect(() => {
    if (element) attached.current?.update(valueOf(words, settings));
  }, [element, words, settings]);

  const ownRef = children.props.ref;
  const ref = useMemo(() => composeRefs(ownRef, setElement), [ownRef]);
  return cloneElement(children, { ref });
}

function valueOf(words: TooltipWords, options: TipSettings | undefined): TooltipValue {
  if (typeof words === 'object' && words !== null) return words;
  const content = words == null ? '' : String(words);
  return options ? { ...options, content } : content;
}
