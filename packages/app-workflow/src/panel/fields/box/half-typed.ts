import { createContext, useContext, useEffect } from 'react';

/** Hears of typed text that its field cannot save. A switch to an Expression takes it along instead of losing it. */
export const HalfTypedContext = createContext<(text: string | null) => void>(() => {});

/** Reports such text to the field's frame for as long as the box shows it. Null for none. */
export function useReportHalfTyped(text: string | null): void {
  const report = useContext(HalfTypedContext);
  useEffect(() => {
    if (text === null) return;
    report(text);
    return () => report(null);
  }, [report, text]);
}
