import { useState } from 'react';

/** What was last read of the thing, also while a newer read of it is out or after it failed. */
export function useKeptAnswer<Answer>(thing: string, answer: Answer | undefined): Answer | undefined {
  const [kept, setKept] = useState({ thing, answer });
  if (kept.thing !== thing || (answer !== undefined && kept.answer !== answer)) setKept({ thing, answer });
  return answer ?? (kept.thing === thing ? kept.answer : undefined);
}
