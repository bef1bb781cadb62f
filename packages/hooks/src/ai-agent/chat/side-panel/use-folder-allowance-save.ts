import { useState } from 'react';

import type { FolderAllowance } from '@velmora/core/ai-agent/approval/tool-approval';
import {
  isAwaitingSync,
  ALLOWANCE_KEYS,
  type SavedAllowancesNote,
  shownFolderAllowances,
} from '@velmora/core/ai-agent/environments/folder-allowances';
import { saveWorkFolderAllowances } from '@velmora/core/ai-agent/environments/work-folder-requests';
import type { FolderAllowances, WorkFolderView } from '@velmora/core/ai-agent/environments/work-folder-view';
import { WORK_FOLDER_WORDS } from '@velmora/core/ai-agent/environments/work-folder-words';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';

import { useAiChat, useAiChatStores } from '../ai-chat-context';

export interface FolderAllowanceSave {
  shown: FolderAllowances;
  saving: boolean;
  blockedBy: string | null;
  refusal: string | null;
  /** Resolves to the message to show, or to null if the allowance was saved or nothing was sent. */
  set(kind: FolderAllowance, on: boolean): Promise<string | null>;
}

export function useFolderAllowanceSave(folder: WorkFolderView | null): FolderAllowanceSave {
  const { chat, environment } = useAiChatStores();
  const online = useAiChat((state) => state.online);
  const [saving, setSaving] = useState(false);
  const [refusal, setRefusal] = useState<string | null>(null);
  const [note, setNote] = useState<SavedAllowancesNote | null>(null);

  // `note` is what was saved here. It is shown until the row changes by sync. If it were kept longer and another device
  // turned the allowance on again, the switch would show "off" while the agent acts without asking.
  if (note && !isAwaitingSync(note, folder)) setNote(null);
  const shown = shownFolderAllowances(folder, note);

  async function set(kind: FolderAllowance, on: boolean): Promise<string | null> {
    if (!folder || saving || !chat.getState().online) return null;

    setSaving(true);
    setRefusal(null);
    // Set before the request, so that a row that syncs during the request clears it too.
    setNote({ from: folder, value: shown });
    const outcome = await saveWorkFolderAllowances(environment.http, folder.id, {
      [ALLOWANCE_KEYS[kind]]: on,
    });
    setSaving(false);

    if (!outcome.ok) {
      const words = outcome.refusal ?? WORK_FOLDER_WORDS.notSaved;
      setNote(null);
      setRefusal(words);
      return words;
    }

    const { allow_writes, allow_commands, allow_recordings } = outcome.value;
    const value = {
      allowWrites: allow_writes,
      allowCommands: allow_commands,
      allowRecordings: allow_recordings,
    };
    setNote((kept) => kept && { ...kept, value });
    return null;
  }

  return { shown, saving, blockedBy: readOnlyReasonOf(online), refusal, set };
}
