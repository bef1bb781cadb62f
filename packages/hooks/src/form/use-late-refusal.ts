import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import { useEffect } from 'react';
import type { StoreApi } from 'zustand/vanilla';
import { useLatest } from '../shared/use-latest';

export interface LateRefusalParts<State> {
  form: Pick<StoreApi<State>, 'getState' | 'subscribe'>;
  /** Whether the request is still out. */
  isSending(state: State): boolean;
  /** Why it was refused, or empty. */
  refusalOf(state: State): string;
  /** What the request is about, since the form is no longer there to show it. */
  nameOf(state: State): string;
  tell(words: string): void;
}

/** Reports why a request was refused after its form had left the page, where no line is left to show it. */
export function useLateRefusal<State>(parts: LateRefusalParts<State>): void {
  const { form } = parts;
  const latest = useLatest(parts);
  useEffect(
    () => () => {
      const { isSending, refusalOf, nameOf, tell } = latest.read();
      if (!isSending(form.getState())) return;
      const stop = form.subscribe((state) => {
        if (isSending(state)) return;
        stop();
        const refusal = refusalOf(state);
        if (refusal) tell(lateRefusalOf(nameOf(state), refusal));
      });
    },
    [form, latest],
  );
}
