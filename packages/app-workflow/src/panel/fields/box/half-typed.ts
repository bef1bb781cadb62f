import type { HalfTypedKind } from '@velmora/hooks/workflow/node-form/node-settings-store';
import { createContext, useContext, useEffect, useId, useState } from 'react';

/** Called with typed text that the field cannot save. If the field is switched to an Expression, this text is kept. */
export const HalfTypedContext = createContext<(text: string | null) => void>(() => {});

/** Called in the same way by all inputs in a node's window, which then asks before it closes. */
export const HalfTypedBoxesContext = createContext<(box: string, kind: HalfTypedKind | null) => void>(
  () => {},
);

/** Reports such text while it is in the input. Null if there is none. */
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
 * For a form with a save button: returns whether an input contains such text, and the value for
 * `HalfTypedBoxesContext`.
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
