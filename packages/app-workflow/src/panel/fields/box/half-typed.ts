import { createContext, useContext, useEffect, useId } from 'react';

/** Hears of typed text that its field cannot save. A switch to an Expression takes it along instead of losing it. */
export const HalfTypedContext = createContext<(text: string | null) => void>(() => {});

/** Hears the same of every box of a form, so that its window is not shut without a question. */
export const HalfTypedBoxesContext = createContext<(box: string, isHalfTyped: boolean) => void>(() => {});

/** Reports such text for as long as the box shows it. Null for none. */
export function useReportHalfTyped(text: string | null): void {
  const report = useContext(HalfTypedContext);
  const reportBox = useContext(HalfTypedBoxesContext);
  const box = useId();
  const isHalfTyped = text !== null;
  useEffect(() => {
    if (!isHalfTyped) return;
    reportBox(box, true);
    return () => reportBox(box, false);
  }, [reportBox, box, isHalfTyped]);
  useEffect(() => {
    if (text === null) return;
    report(text);
    return () => report(null);
  }, [report, text]);
}
