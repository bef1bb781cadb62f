import type { BackgroundCommand } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderAnswer, LocalFolderRefusal } from '@velmora/core/platform/local-folder-answer';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import { systemTimers } from '@velmora/core/time/timers';
import { useEffect, useReducer, useState } from 'react';
import { useAiChat } from '../../ai-agent/chat/ai-chat-context';
import { useEnvironmentActions } from '../environment-actions-context';

export interface BackgroundCommandsRead {
  /** "none" means that this client has no actions for the Environment. */
  state: 'none' | 'loading' | 'read' | 'refused';
  commands: BackgroundCommand[];
  refusal: LocalFolderRefusal | null;
  /** Whether the list was read after the last change of `namedIds`. Only then has a missing command really ended. */
  current: boolean;
  stopBlockedBy: string | null;
  /** Returns null offline, where nothing is sent. */
  stop(id: string): Promise<LocalFolderAnswer<unknown> | null>;
}

interface KeptAnswer {
  conversationId: string;
  namedIds: string;
  answer: LocalFolderAnswer<BackgroundCommand[]>;
}

const NO_RESPONSE = { ok: false, reason: 'no_response' } as const;

/**
 * The running Background Commands. They are read every `everySeconds` (once if null), and immediately when `namedIds`
 * changes. This text comes from `namedIdsOf` and contains the ids of the Command Records and their commands.
 */
export function useBackgroundCommands(
  conversationId: string,
  everySeconds: number | null,
  namedIds = '',
  enabled = true,
): BackgroundCommandsRead {
  const actions = useEnvironmentActions();
  const online = useAiChat((state) => state.online);
  const [kept, setKept] = useState<KeptAnswer | null>(null);
  const [stops, countStop] = useReducer((count: number) => count + 1, 0);

  useEffect(() => {
    if (!actions || !enabled) return undefined;
    let isWanted = true;
    let clearTimer: (() => void) | undefined;
    // The next read waits for this one, so that a slow response never replaces a newer one.
    const read = async () => {
      const answer = await actions.listBackgroundCommands(conversationId).catch(() => null);
      if (!isWanted) return;
      if (answer) setKept({ conversationId, namedIds, answer });
      if (everySeconds !== null) clearTimer = systemTimers.after(everySeconds * 1000, () => void read());
    };
    void read();
    return () => {
      isWanted = false;
      clearTimer?.();
    };
  }, [actions, conversationId, everySeconds, namedIds, enabled, stops]);

  const answer = actions && kept?.conversationId === conversationId ? kept.answer : null;
  const unread = actions ? 'loading' : 'none';
  const answered = answer?.ok ? 'read' : 'refused';
  return {
    state: answer ? answered : unread,
    commands: answer?.ok ? answer.value : [],
    refusal: answer?.ok === false ? answer : null,
    current: answer?.ok === true && kept?.namedIds === namedIds,
    stopBlockedBy: readOnlyReasonOf(online),
    async stop(id) {
      if (!online) return null;
      const stopped = await actions?.stopBackgroundCommand(conversationId, id).catch(() => null);
      countStop();
      return stopped ?? NO_RESPONSE;
    },
  };
}
