import { skipToken, useQuery } from '@tanstack/react-query';
import { POINTS_PICK } from '@velmora/core/credentials/points-pick';
import { call } from '@velmora/core/http/endpoint';
import { listUsableCredentials, type UsableCredential } from '@velmora/core/media-editor/make-time-key';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../http/http-client-context';
import type { MakeTimeKeyPickStore } from './make-time-key-picks';

export interface MakeTimeKey {
  /** The model can be paid with a key. */
  needsKey: boolean;
  /** The keys of the model's kind. */
  choices: readonly UsableCredential[];
  /** Null when the make pays in points. */
  key: UsableCredential | null;
  loading: boolean;
  failed: boolean;
  /** Takes the value of the select. `POINTS_PICK` is no key. */
  pick(value: string | null): void;
  reload(): void;
}

export function useMakeTimeKey(
  picks: MakeTimeKeyPickStore,
  cardId: string,
  model: { id: string; credentialKind: string | null },
): MakeTimeKey {
  const http = useHttpClient();
  const needsKey = model.credentialKind !== null;
  // The list holds the keys of every kind, so another model needs no other read.
  const [hasNeeded, setHasNeeded] = useState(needsKey);
  if (needsKey && !hasNeeded) setHasNeeded(true);

  const { data, isFetching, isError, refetch } = useQuery({
    queryKey: ['media-editor', 'usable-credentials'],
    queryFn: hasNeeded ? async () => (await call(http, listUsableCredentials)).data : skipToken,
  });

  useEffect(() => picks.getState().followModel(cardId, model.id), [picks, cardId, model.id]);
  const held = useStore(picks, (state) => state.picks[cardId]);

  const choices = (data ?? []).filter(({ kind }) => kind === model.credentialKind);
  return {
    needsKey,
    choices,
    key: (held?.modelId === model.id && choices.find(({ id }) => id === held.keyId)) || null,
    loading: isFetching,
    failed: isError && !isFetching,
    pick: (value) => picks.getState().pick(cardId, model.id, value === POINTS_PICK ? null : value),
    reload: () => void refetch(),
  };
}
