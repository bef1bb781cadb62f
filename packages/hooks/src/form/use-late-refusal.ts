import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import { useEffect } from 'react';
import type { StoreApi } from 'zustand/vanilla';
import { useAppLeaving } from '../shared/app-leaving-context';
import { useLatest } from '../shared/use-latest';

export interface LateRefusalParts<State> {
  form: Pick<StoreApi<State>, 'getState' | 'subscribe'>;
  /** Whether the request is still running. */
  isSending(state: State): boolean;
  /** Why the request was refused, or an empty text. */
  refusalOf(state: State): string;
  /** Names the item in the message, because its form is no longer visible. */
  nameOf(state: State): string;
  tell(words: string): void;
}

/** For each form that was unmounted during its request, a function that ends the wait for a refusal. */
const stopsOfWaits = new WeakMap<object, () => void>();

/** Reports why a request was refused if its form is not mounted at that time, or in an app that the person is leaving. */
export function useLateRefusal<State>(parts: LateRefusalParts<State>): void {
  const { form } = parts;
  const latest = useLatest(parts);
  const isLeaving = useAppLeaving();
  useEffect(() => {
    if (isLeaving) return;
    stopsOfWaits.get(form)?.();
    return () => {
      const { isSending, refusalOf, nameOf, tell } = latest.read();
      if (!isSending(form.getState())) return;
      const stop = form.subscribe((state) => {
        if (isSending(state)) return;
        stop();
        const refusal = refusalOf(state);
        if (refusal) tell(lateRefusalOf(nameOf(state), refusal));
      });
      stopsOfWaits.set(form, stop);
    };
  }, [form, latest, isLeaving]);
}
