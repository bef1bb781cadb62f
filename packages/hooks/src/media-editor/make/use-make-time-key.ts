import { skipToken, useQuery } from '@tanstack/react-query';
import { POINTS_PICK } from '@velmora/core/credentials/points-pick';
import { call } from '@velmora/core/http/endpoint';
import { listUsableCredentials, type UsableCredential } from '@velmora/core/media-editor/make-time-key';
import { KEYS_FAILED } from '@velmora/core/media-editor/make-time-key-choices';
import { mapRead, readOf, type Read } from '@velmora/core/async/read';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../http/http-client-context';
import type { MakeTimeKeyPickStore } from './make-time-key-picks';

export interface MakeTimeKey {
  /** The model can be paid with a key. */
  needsKey: boolean;
  /** The keys of the model's kind. */
  choices: Read<readonly UsableCredential[]>;
  /** Null when the make pays in points. */
  keyId: string | null;
  /** A make has to wait for the list of keys. */
  isWaiting: boolean;
  /** Takes the value of the select. `POINTS_PICK` is no key. */
  pick(value: string | null): void;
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

  const keys = useQuery({
    queryKey: ['media-editor', 'usable-credentials'],
    queryFn: hasNeeded ? async () => (await call(http, listUsableCredentials)).data : skipToken,
  });

  useEffect(() => picks.getState().followModel(cardId, model.id), [picks, cardId, model.id]);
  const held = useStore(picks, (state) => state.picks[cardId]);

  const choices = mapRead(
    readOf(keys, () => KEYS_FAILED),
    (known) => known.filter(({ kind }) => kind === model.credentialKind),
  );
  const heldId = held?.modelId === model.id ? held.keyId : null;
  // A list that could not be read takes no key away: the make would be paid in points.
  const isGone = choices.state === 'there' && choices.value.every(({ id }) => id !== heldId);
  return {
    needsKey,
    choices,
    keyId: isGone ? null : heldId,
    isWaiting: needsKey && choices.state === 'reading',
    pick: (value) => picks.getState().pick(cardId, model.id, value === POINTS_PICK ? null : value),
  };
}
