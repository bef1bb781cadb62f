import { DRAFT_CONVERSATION_ID } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { WorkFolder } from '@velmora/core/ai-agent/environments/work-folder';
import { readCodingAddress } from '@velmora/core/coding/coding-address';
import type { AiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { isDraftFor } from '@velmora/hooks/ai-agent/chat/store/conversation-slice';
import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { useLocation } from 'react-router';
import { useStore } from 'zustand';
import { CODING_CHAT_APP } from './coding-chat-app';

export interface AddressedDraft {
  /** Null unless the address is that of a draft. */
  draftFolderId: string | null;
  /** Null until that Environment is known. */
  draftFolder: WorkFolder | null;
}

/** Starts the draft in the address. `made` contains Environments that may not be synced yet. */
export function useCodingDraft(
  { chat, workFolder }: AiChatStores,
  made: readonly WorkFolder[],
): AddressedDraft {
  const address = readCodingAddress(useLocation().pathname);
  const draftFolderId =
    address.kind === 'page' && address.page.view === 'draft' ? address.page.workFolderId : null;
  const isAddressed = ({ id }: WorkFolder) => id === draftFolderId;
  const synced = useStore(workFolder, (state) => state.folders.find(isAddressed));
  const draftFolder = synced ?? made.find(isAddressed) ?? null;

  const go = CODING_CHAT_APP.addressing.useGo();
  const areFoldersKnown = useStore(workFolder, (state) => state.isKnown);
  const unknownId = areFoldersKnown && !draftFolder ? draftFolderId : null;
  useEffect(() => {
    if (unknownId !== null) go(null, { replace: true });
  }, [unknownId, go]);

  // Renaming the Environment must not start its draft again, which would reset the person's choices.
  const folderId = draftFolder?.id ?? null;
  const start = useEffectEvent(() => {
    if (!draftFolder) return;
    const { isDraft, startDraft, rememberDraftFolder, restoreRememberedPicks } = chat.getState();
    // The press that has led here may have opened one.
    if (!isDraft || !isDraftFor(chat.getState(), draftFolder.id)) startDraft(draftFolder.id);
    rememberDraftFolder(DRAFT_CONVERSATION_ID, { id: draftFolder.id, name: draftFolder.name });
    restoreRememberedPicks();
  });
  // Each Environment's draft has its own send box. Another one must not be painted before it, because what the person
  // types into that would then disappear.
  useLayoutEffect(() => {
    if (folderId !== null) start();
  }, [folderId]);

  // The shared chat may have started a draft without an Environment: after the local database was opened, or because
  // the address changed and came back before a render. Text in the send box of that draft could never be reached again.
  const keep = useEffectEvent(() => {
    if (folderId !== null && !isDraftFor(chat.getState(), folderId)) start();
  });
  useLayoutEffect(() => keep());

  return { draftFolderId, draftFolder };
}
