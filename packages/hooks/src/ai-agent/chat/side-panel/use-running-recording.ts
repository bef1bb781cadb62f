/*
 * Polls this computer for the recording of the open conversation and returns it with a `stop`
 * function. An effect reads at once and then on a timer, and stores each answer together with the
 * conversation it belongs to. Rendering compares that id with the open conversation, so an old
 * answer is not shown for a new one.
 */
import { useEffect, useReducer, useState } from 'react';

import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type { RunningRecording } from '@velmora/core/platform/local-folder-actions';
import { folderRecordingsOf } from '@velmora/core/recording/folder-recordings';
import { systemTimers } from '@velmora/core/time/timers';

import { useOptionalLocalFolderActions, useOptionalThisComputer } from '../../../platform/platform-context';
import { useThisComputerId } from '../../this-computer/use-this-computer-id';
import { useAiChatStores } from '../ai-chat-context';
import { useOpenConversationRow } from '../list/use-open-conversation-row';
import { useEnvironments } from '../visit/visit-store-hooks';

export const RECORDING_READ_SECONDS = 2;

/**
 * The Screen Recording that this computer is making for the open conversation. Read from the computer, so it works
 * offline.
 */
export function useRunningRecording(): (RunningRecording & { stop(): Promise<void> }) | null {
  const { timers = systemTimers } = useAiChatStores().parts;
  const conversationId = useOpenConversationRow((row) => row?.id);
  const environmentId = useOpenConversationRow((row) => row?.work_folder_id);
  const environment = useEnvironments((state) => state.environments.find(({ id }) => id === environmentId));
  const thisComputerId = useThisComputerId(useOptionalThisComputer()) ?? null;
  const actions = useOptionalLocalFolderActions();
  const recordings = environment ? folderRecordingsOf(environment, thisComputerId, actions) : null;

  const [last, setLast] = useState<{ conversationId: string; recording: RunningRecording | null } | null>(
    null,
  );
  const [stops, countStop] = useReducer((count: number) => count + 1, 0);

  // `stops` is a dependency, so that the recording disappears as soon as it was stopped.
  useEffect(() => {
    if (!recordings || !conversationId) return undefined;
    let isReading = true;

    const take = (recording: RunningRecording | null) => {
      const answer = { conversationId, recording };
      // An equal answer keeps the old object, so React does not render again every two seconds for
      // nothing.
      if (isReading) setLast((before) => (holdsSameData(before, answer) ? before : answer));
    };
    // If a read fails, the last state stays until the next read.
    const read = () => void recordings.runningRecording(conversationId).then(take, () => {});

    read();
    const stopTimer = timers.every(RECORDING_READ_SECONDS * 1000, read);
    return () => {
      // The timer cannot call back a read that is already running. This flag makes its answer
      // count for nothing.
      isReading = false;
      stopTimer();
    };
  }, [recordings, conversationId, timers, stops]);

  // After a change from A to B, `last` still holds the answer for A until the first read for B
  // succeeds.
  if (!recordings || !last?.recording || last.conversationId !== conversationId) return null;
  return {
    ...last.recording,
    // Counts after a failure too. Either way the effect starts again and reads the real state at
    // once, without waiting for the timer, and the returned promise does not reject.
    stop: () => recordings.stopRecording(conversationId).then(countStop, countStop),
  };
}
