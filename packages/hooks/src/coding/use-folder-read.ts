import type { EnvironmentActions } from '@velmora/core/coding/environment-actions';
import type { LocalFolderAnswer, LocalFolderReason } from '@velmora/core/platform/local-folder-answer';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { useEffect, useState } from 'react';
import { useEnvironmentActions } from './environment-actions-context';
import { useReadAgainWhileStarting } from './use-read-again-while-starting';
import { useSteadyFolder } from './use-steady-folder';

/** One kind of question to a folder. Declare it outside the component: another object starts another read. */
export interface FolderQuestion<Value> {
  ask(actions: EnvironmentActions, folder: LocalFolderPlace, path: string): Promise<LocalFolderAnswer<Value>>;
  /** What a call that rejects counts as. */
  failsAs: LocalFolderReason;
  /** Whether to ask again while a sandbox starts. True unless given. */
  waitsForStart?: boolean;
}

export interface FolderReadOptions {
  path?: string;
  /** A closed view reads nothing, and keeps its last answer for when it opens again. */
  open?: boolean;
  /** Reads again whenever this changes. */
  readAgain?: number | string;
}

export interface FolderRead<Value> {
  /** False while the view is closed, or this client cannot reach the folder. */
  isActive: boolean;
  /** The last answer for this folder and path. It stays while the next is awaited. */
  answer: LocalFolderAnswer<Value> | null;
  /** Whether that answer was read for the present `readAgain`. */
  isFresh: boolean;
}

interface Kept<Value> {
  key: string;
  readAgain: number | string;
  answer: LocalFolderAnswer<Value>;
}

/** How every view reads its folder. Only the newest run's answer is taken. */
export function useFolderRead<Value>(
  question: FolderQuestion<Value>,
  place: LocalFolderPlace | null,
  { path = '', open = true, readAgain = 0 }: FolderReadOptions = {},
): FolderRead<Value> {
  const actions = useEnvironmentActions();
  const { folder, key: folderKey } = useSteadyFolder(place);
  const key = `${folderKey}\0${path}`;
  const isActive = actions !== null && folder !== null && open;

  const [last, keep] = useState<Kept<Value> | null>(null);
  const kept = isActive && last?.key === key ? last : null;
  const answer = kept?.answer ?? null;
  const wakeCount = useReadAgainWhileStarting(question.waitsForStart === false ? null : answer);

  useEffect(() => {
    if (!actions || !folder || !open) return undefined;
    let isCurrent = true;
    void question
      .ask(actions, folder, path)
      .catch(() => ({ ok: false as const, reason: question.failsAs }))
      .then((answered) => {
        // A copy, so that the same refusal twice in a row counts as a new answer.
        if (isCurrent) keep({ key, readAgain, answer: { ...answered } });
      });
    return () => {
      isCurrent = false;
    };
  }, [question, actions, folder, path, key, open, readAgain, wakeCount]);

  return { isActive, answer, isFresh: kept?.readAgain === readAgain };
}
