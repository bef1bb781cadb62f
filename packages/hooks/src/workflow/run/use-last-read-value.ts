import { useState } from 'react';

/** Returns the last value that was read for the same `key`, also while it is read again and if that fails. */
export function useLastReadValue<Answer>(key: string, answer: Answer | undefined): Answer | undefined {
  const [kept, setKept] = useState({ key, answer });
  if (kept.key !== key || (answer !== undefined && kept.answer !== answer)) setKept({ key, answer });
  return answer ?? (kept.key === key ? kept.answer : undefined);
}
