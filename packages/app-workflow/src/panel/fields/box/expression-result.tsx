import { cn } from '@velmora/core/look/cn';
import { drawnText } from '@velmora/core/custom-table/field-input/long-text';
import { BODY_CLASS, expressionResult } from '@velmora/core/workflow/node-form/expression/expression-result';
import { TIP_WORDS, tipFor } from '@velmora/core/workflow/node-form/expression/expression-tip';
import { useContext, useLayoutEffect, useRef, useState, type RefObject } from 'react';
import { UnsavedGraphContext } from './unsaved-graph-context';

interface ExpressionResultProps {
  value: unknown;
  error: string | undefined;
  loading: boolean;
  /** The typed text. */
  body: string;
  hasInput: boolean;
}

/**
 * The result of an Expression. It covers what follows, so that the form does not move during typing, but never the
 * buttons at the bottom of the window: if there is no room above them, it is shown above the field. A press on it
 * closes it.
 */
export function ExpressionResult({ value, error, loading, body, hasInput }: ExpressionResultProps) {
  const { kind, text, note } = expressionResult(value, error, loading);
  const isUnsaved = useContext(UnsavedGraphContext);
  const panel = useRef<HTMLDivElement>(null);
  const isAbove = useIsAbove(panel);
  return (
    <div
      ref={panel}
      data-test="expression-result"
      className={cn(
        'absolute inset-x-0 z-5 overflow-hidden rounded-md border border-line bg-surface-2 text-sm shadow-lg',
        // Above the field, it leaves the title visible, because that contains the button 「固定值」.
        isAbove ? 'bottom-full mb-8' : 'top-full mt-1',
      )}
    >
      <div className="max-h-40 overflow-y-auto px-2.5 py-2">
        <p className="text-xs text-muted">運算結果</p>
        <p className={cn('break-words whitespace-pre-wrap', BODY_CLASS[kind])}>{drawnText(text)}</p>
        {note !== '' && <p className="text-muted">{note}</p>}
      </div>
      <p className="border-t border-line bg-surface-4 px-2.5 py-2 text-xs text-muted">
        <b className="font-semibold">提示：</b>
        {TIP_WORDS[tipFor(hasInput, isUnsaved, body)]}
      </p>
    </div>
  );
}

/** The distance between the input and the panel: below there is only a gap, above there is also the title. */
const GAP = { below: 4, above: 32 };

/** The panel moves to the other side only if it no longer fits. */
function useIsAbove(panel: RefObject<HTMLElement | null>): boolean {
  const [isAbove, setIsAbove] = useState(false);
  // The result and the text may change their size with each letter, so this measures after every render.
  useLayoutEffect(() => {
    const measure = () => {
      const { offsetHeight, parentElement } = panel.current!;
      const box = parentElement!.getBoundingClientRect();
      const pane = parentElement!.closest('section');
      const titleBottom = pane?.firstElementChild?.getBoundingClientRect().bottom ?? 0;
      const footerTop = pane?.querySelector('footer')?.getBoundingClientRect().top ?? innerHeight;
      const above = box.top - GAP.above - titleBottom;
      const below = footerTop - box.bottom - GAP.below;
      if (offsetHeight > (isAbove ? above : below)) setIsAbove(above > below);
    };
    measure();
    window.addEventListener('scroll', measure, { capture: true, passive: true });
    return () => window.removeEventListener('scroll', measure, { capture: true });
  });
  return isAbove;
}
