import { DRAFT_CONVERSATION_ID } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { Environment } from '@velmora/core/ai-agent/environments/environment';
import { readCodingAddress } from '@velmora/core/coding/coding-address';
import type { AiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { isDraftFor } from '@velmora/hooks/ai-agent/chat/store/conversation-slice';
import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { useLocation } from 'react-router';
import { useStore } from 'zustand';
import { CODING_CHAT_APP } from './coding-chat-app';

export interface AddressedDraft {
  /** Null unless the address is that of a draft. */
  draftEnvironmentId: string | null;
  /** Null until that Environment is known. */
  draftEnvironment: Environment | null;
}

/** Starts the draft in the address. `made` contains Environments that may not be synced yet. */
export function useCodingDraft(
  { chat, environmentList }: AiChatStores,
  made: readonly Environment[],
): AddressedDraft {
  const address = readCodingAddress(useLocation().pathname);
  const draftEnvironmentId =
    address.kind === 'page' && address.page.view === 'draft' ? address.page.environmentId : null;
  const isAddressed = ({ id }: Environment) => id === draftEnvironmentId;
  const synced = useStore(environmentList, (state) => state.environments.find(isAddressed));
  const draftEnvironment = synced ?? made.find(isAddressed) ?? null;

  const go = CODING_CHAT_APP.addressing.useGo();
  const areEnvironmentsKnown = useStore(environmentList, (state) => state.isKnown);
  const unknownId = areEnvironmentsKnown && !draftEnvironment ? draftEnvironmentId : null;
  useEffect(() => {
    if (unknownId !== null) go(null, { replace: true });
  }, [unknownId, go]);

  // Renaming the Environment must not start its draft again, which would reset the person's choices.
  const environmentId = draftEnvironment?.id ?? null;
  const start = useEffectEvent(() => {
    if (!draftEnvironment) return;
    const { isDraft, startDraft, rememberDraftEnvironment, restoreRememberedPicks } = chat.getState();
    // The press that has led here may have opened one.
    if (!isDraft || !isDraftFor(chat.getState(), draftEnvironment.id)) startDraft(draftEnvironment.id);
    rememberDraftEnvironment(DRAFT_CONVERSATION_ID, { id: draftEnvironment.id, name: draftEnvironment.name });
    restoreRememberedPicks();
  });
  // Each Environment's draft has its own send box. Another one must not be painted before it, because what the person
  // types into that would then disappear.
  useLayoutEffect(() => {
    if (environmentId !== null) start();
  }, [environmentId]);

  // The shared chat may have started a draft without an Environment: after the local database was opened, or because
  // the address changed and came back before a render. Text in the send box of that draft could never be reached again.
  const keep = useEffectEvent(() => {
    if (environmentId !== null && !isDraftFor(chat.getState(), environmentId)) start();
  });
  useLayoutEffect(() => keep());

  return { draftEnvironmentId, draftEnvironment };
}
