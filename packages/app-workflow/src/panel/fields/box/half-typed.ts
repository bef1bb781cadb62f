import type { HalfTypedKind } from '@velmora/hooks/workflow/node-form/node-settings-store';
import { createContext, useContext, useEffect, useId, useState } from 'react';

/** Called with typed text that the field cannot save. If the field is switched to an Expression, this text is kept. */
export const HalfTypedContext = createContext<(text: string | null) => void>(() => {});

/**
 * Called by every input of a node's window when it starts or stops containing text that cannot be saved yet. `kind` is
 * null when it stops. The window asks before it closes with such text.
 */
export const HalfTypedBoxesContext = createContext<(box: string, kind: HalfTypedKind | null) => void>(
  () => {},
);

/**
 * Reports typed text that cannot be saved yet, for as long as it is in the input. `text` is null if there is
 * none.
 */
export function useReportHalfTyped(text: string | null, kind: HalfTypedKind = 'form'): void {
  const report = useContext(HalfTypedContext);
  const reportBox = useContext(HalfTypedBoxesContext);
  const box = useId();
  const isHalfTyped = text !== null;
  useEffect(() => {
    if (!isHalfTyped) return;
    reportBox(box, kind);
    return () => reportBox(box, null);
  }, [reportBox, box, isHalfTyped, kind]);
  useEffect(() => {
    if (text === null) return;
    report(text);
    return () => report(null);
  }, [report, text]);
}

/**
 * For a form with a save button: returns whether an input contains text that cannot be saved yet, and the
 * value for `HalfTypedBoxesContext`.
 */
export function useHalfTypedBoxes() {
  const [boxes, setBoxes] = useState<ReadonlySet<string>>(new Set());
  const [report] = useState(
    () => (box: string, kind: HalfTypedKind | null) =>
      setBoxes((was) => {
        const others = [...was].filter((each) => each !== box);
        return new Set(kind ? [...others, box] : others);
      }),
  );
  return { hasHalfTyped: boxes.size > 0, report };
}
