import type { EnvironmentActions } from '@velmora/core/coding/environment-actions';
import type { LocalFolderAnswer, LocalFolderReason } from '@velmora/core/platform/local-folder-answer';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { useEffect, useState } from 'react';
import { useEnvironmentActions } from './environment-actions-context';
import { useReadAgainUntilThere } from './use-read-again-until-there';
import { useSteadyFolder } from './use-steady-folder';

/** A kind of request for a folder. Declare it outside the component, because a new object starts a new read. */
export interface FolderQuestion<Value> {
  ask(actions: EnvironmentActions, folder: LocalFolderPlace, path: string): Promise<LocalFolderAnswer<Value>>;
  /** The refusal that is used if the request rejects. */
  failsAs: LocalFolderReason;
  /** Whether to repeat the request while a sandbox is starting. Defaults to true. */
  waitsForStart?: boolean;
}

export interface FolderReadOptions {
  path?: string;
  /** If false, nothing is read, and the last response is kept until the view opens again. */
  open?: boolean;
  /** The folder is read again whenever this changes. */
  readAgain?: number | string;
}

export interface FolderRead<Value> {
  /** False while the view is closed or this client cannot access the folder. */
  isActive: boolean;
  /** The last response for this folder and path. It is kept while the next one is being read. */
  answer: LocalFolderAnswer<Value> | null;
  /** Whether the response was read after the last change of `readAgain`. */
  isFresh: boolean;
}

interface Kept<Value> {
  key: string;
  readAgain: number | string;
  answer: LocalFolderAnswer<Value>;
}

/** Reads a folder. Only the newest response is used. */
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
  const retryCount = useReadAgainUntilThere(answer, question.waitsForStart);

  useEffect(() => {
    if (!actions || !folder || !open) return undefined;
    let isCurrent = true;
    void question
      .ask(actions, folder, path)
      .catch(() => ({ ok: false as const, reason: question.failsAs }))
      .then((answered) => {
        // A new object, so that the same refusal twice in a row counts as a new response.
        if (isCurrent) keep({ key, readAgain, answer: { ...answered } });
      });
    return () => {
      isCurrent = false;
    };
  }, [question, actions, folder, path, key, open, readAgain, retryCount]);

  return { isActive, answer, isFresh: kept?.readAgain === readAgain };
}
