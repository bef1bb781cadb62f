import { useQuery } from '@tanstack/react-query';
import { POINTS_PICK } from '@velmora/core/credentials/points-pick';
import { call } from '@velmora/core/http/endpoint';
import {
  usableCredentialsEndpoint,
  type UsableCredential,
} from '@velmora/core/media-editor/usable-credentials';
import { KEYS_FAILED } from '@velmora/core/media-editor/payment-key-choices';
import { mapRead, readOf, rowsOf, type Read } from '@velmora/core/async/read';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../http/http-client-context';
import type { PaymentKeyPickStore } from './payment-key-picks';

export interface PaymentKey {
  /** Whether the model can be paid with an API key. */
  needsKey: boolean;
  /** The API keys that fit the model. */
  choices: Read<readonly UsableCredential[]>;
  /** Null if the card pays with points. */
  keyId: string | null;
  /** Whether the list of keys must be read before anything can be generated. */
  isWaiting: boolean;
  /** Takes the value of the select. `POINTS_PICK` stands for points. */
  pick(value: string | null): void;
}

export function usePaymentKey(
  picks: PaymentKeyPickStore,
  cardId: string,
  model: { id: string; credentialKind: string | null },
): PaymentKey {
  const http = useHttpClient();
  const needsKey = model.credentialKind !== null;
  // The list contains the keys for all models, so it is only read once.
  const [hasNeeded, setHasNeeded] = useState(needsKey);
  if (needsKey && !hasNeeded) setHasNeeded(true);

  const keys = useQuery({
    queryKey: ['media-editor', 'usable-credentials'],
    queryFn: async () => (await call(http, usableCredentialsEndpoint)).data,
    // The other cards share this query. With `skipToken`, a card without a key would replace its function.
    enabled: hasNeeded,
  });

  useEffect(() => picks.getState().followModel(cardId, model.id), [picks, cardId, model.id]);
  const picked = useStore(picks, (state) => state.picks[cardId]);

  const choices = mapRead(
    readOf(keys, () => KEYS_FAILED),
    (known) => known.filter(({ kind }) => kind === model.credentialKind),
  );
  const pickedId = picked?.modelId === model.id ? picked.keyId : null;
  return {
    needsKey,
    choices,
    keyId: rowsOf(choices).some(({ id }) => id === pickedId) ? pickedId : null,
    isWaiting: needsKey && choices.state === 'reading',
    pick: (value) => picks.getState().pick(cardId, model.id, value === POINTS_PICK ? null : value),
  };
}
