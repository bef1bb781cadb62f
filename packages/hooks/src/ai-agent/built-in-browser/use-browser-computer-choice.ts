/*
 * Works out where the open conversation's browser runs, relative to this computer, and lets the
 * person move it here. The chosen computer normally comes from the synced conversation row, but a
 * choice that was just saved covers the row until the row's value changes. `placeOf` then compares
 * the chosen id with this computer's own id, and the environments store supplies the name.
 */
import { useState } from 'react';

import { BROWSER_COMPUTER_WORDS } from '@velmora/core/ai-agent/built-in-browser/browser-words';
import { saveTaskBrowserComputer } from '@velmora/core/ai-agent/requests/task-requests';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import type { ThisComputer } from '@velmora/core/platform/platform-interfaces';

import { useAiChat, useAiChatStores } from '../chat/ai-chat-context';
import { useOpenConversationRow } from '../chat/list/use-open-conversation-row';
import { useEnvironments } from '../chat/visit/visit-store-hooks';
import { useThisComputerId } from '../this-computer/use-this-computer-id';

export interface BrowserComputerChoice {
  /** Where the browser of the open conversation runs. "here" means on this computer. */
  place: 'loading' | 'none' | 'here' | 'elsewhere';
  /**
   * Null if no computer is chosen, and also if the chosen one is not among the synced computers.
   */
  name: string | null;
  saving: boolean;
  /** Why the choice cannot be changed now. Null if it can. */
  blockedBy: string | null;
  refusal: string | null;
  chooseThisComputer(): Promise<void>;
}

export function useBrowserComputerChoice(thisComputer: ThisComputer | null): BrowserComputerChoice {
  const { chat, parts } = useAiChatStores();
  const online = useAiChat((state) => state.online);
  const conversationId = useOpenConversationRow((row) => row?.id);
  const rowComputerId = useOpenConversationRow((row) => row?.browser_computer_id ?? null);
  const thisComputerId = useThisComputerId(thisComputer);

  const [saved, setSaved] = useState<{ conversationId: string; computerId: string } | null>(null);
  const [seenRow, setSeenRow] = useState(rowComputerId);
  const [saving, setSaving] = useState(false);
  const [refusal, setRefusal] = useState<string | null>(null);

  // The saved choice is shown until the synced row changes.
  if (seenRow !== rowComputerId) {
    // Setting state while rendering makes React render again at once, before it paints. `seenRow`
    // has to be updated too, or the condition would stay true and the renders would not end.
    setSeenRow(rowComputerId);
    setSaved(null);
  }
  // Two conversations can have the same computer in their rows, and then switching between them
  // does not clear `saved`. The comparison of ids keeps a choice saved for one from showing in the
  // other.
  const chosenId = saved && saved.conversationId === conversationId ? saved.computerId : rowComputerId;
  const name = useEnvironments((state) => state.computers.find(({ id }) => id === chosenId)?.name ?? null);

  async function chooseThisComputer(): Promise<void> {
    // `online` is read from the store at the moment of the call, because the value from the last
    // render may be out of date.
    if (!conversationId || !thisComputerId || saving || !chat.getState().online) return;

    setSaving(true);
    setRefusal(null);
    const outcome = await saveTaskBrowserComputer(parts.http, conversationId, thisComputerId);
    setSaving(false);

    if (outcome.ok) setSaved({ conversationId, computerId: thisComputerId });
    else setRefusal(outcome.refusal ?? BROWSER_COMPUTER_WORDS.notSaved);
  }

  return {
    place: placeOf(chosenId, thisComputerId),
    name,
    saving,
    blockedBy: readOnlyReasonOf(online),
    refusal,
    chooseThisComputer,
  };
}

function placeOf(
  chosenId: string | null,
  thisComputerId: string | null | undefined,
): BrowserComputerChoice['place'] {
  // Must come first: while this computer's id is still undefined, a chosen "A" would otherwise be
  // reported as "elsewhere". A null id passes this check, so "A" then does give "elsewhere".
  if (thisComputerId === undefined) return 'loading';
  if (chosenId === null) return 'none';
  return chosenId === thisComputerId ? 'here' : 'elsewhere';
}
