import { useState } from 'react';

/** Returns the last value that was read for the same `thing`, also while it is read again and if that fails. */
export function useLastReadValue<Answer>(thing: string, answer: Answer | undefined): Answer | undefined {
  const [kept, setKept] = useState({ thing, answer });
  if (kept.thing !== thing || (answer !== undefined && kept.answer !== answer)) setKept({ thing, answer });
  return answer ?? (kept.thing === thing ? kept.answer : undefined);
}
