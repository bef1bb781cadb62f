/*
 * Gives components the chooser that changes the Environment pick, and the target that such a pick
 * applies to, worked out from the open conversation, the draft flag and the conversation list.
 */
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { useAiChat, useAiChatStores } from '../ai-chat-context';
import {
  createEnvironmentChooser,
  type EnvironmentChooser,
  environmentPickTargetOf,
  type EnvironmentPickTarget,
} from './environment-pick';

export function useEnvironmentPick(): EnvironmentChooser {
  const stores = useAiChatStores();
  return useMemo(() => createEnvironmentChooser(stores), [stores]);
}

export function useEnvironmentPickTarget(): EnvironmentPickTarget {
  const activeConversation = useAiChat((state) => state.activeConversation);
  const isDraft = useAiChat((state) => state.isDraft);
  // Compares the fields of the target, so a change in the list that leaves them equal causes no
  // new render, even if the target is a new object.
  return useStore(
    useAiChatStores().list,
    useShallow(({ conversations }) =>
      environmentPickTargetOf({ activeConversation, isDraft }, conversations),
    ),
  );
}
