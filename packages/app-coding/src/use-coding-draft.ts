import { DRAFT_CONVERSATION_ID } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { WorkFolder } from '@velmora/core/ai-agent/environments/work-folder';
import { readCodingAddress } from '@velmora/core/coding/coding-address';
import type { AiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import type { AiChatEntry } from '@velmora/hooks/ai-agent/chat/entry/ai-chat-entry';
import { useEffect, useEffectEvent } from 'react';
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
  entry: AiChatEntry,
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

  // The draft starts again only for another Environment. Renaming one must not reset the person's choices.
  const readyId = entry !== null && draftFolder ? draftFolder.id : null;
  const start = useEffectEvent(() => {
    if (!draftFolder) return;
    const { startDraft, rememberDraftFolder, restoreRememberedPicks } = chat.getState();
    startDraft(draftFolder.id);
    rememberDraftFolder(DRAFT_CONVERSATION_ID, { id: draftFolder.id, name: draftFolder.name });
    restoreRememberedPicks();
  });
  useEffect(() => {
    if (readyId !== null) start();
  }, [readyId]);

  return { draftFolderId, draftFolder };
}
