import { hasRunningSubtask } from '@velmora/core/ai-agent/task/subtask-groups';
import { GIT_FAILED_ANSWER } from '@velmora/core/coding/cloud-environment-answer';
import type { EnvironmentActions } from '@velmora/core/coding/environment-actions';
import { GIT_STEP_WORDS } from '@velmora/core/coding/git-step-words';
import { folderRefusalWords, REASON_WORDS } from '@velmora/core/coding/local-folder-words';
import type { LocalFolderAnswer, LocalFolderReason } from '@velmora/core/platform/local-folder-answer';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import { systemTimers } from '@velmora/core/time/timers';
import { createStore, type StoreApi, useStore } from 'zustand';
import { useAiChat, useAiChatStores } from '../ai-agent/chat/ai-chat-context';
import { useTaskPanel } from '../ai-agent/chat/visit/visit-store-hooks';
import { useEnvironmentActions } from './environment-actions-context';
import { useFolderRefresh } from './folder-refresh';

export type GitStep = 'switch' | 'make' | 'commit' | 'push';

export type ShowNotice = (notice: { title: string; tone: 'warning' | 'info' }) => void;

export interface StepWork<Value> {
  work(actions: EnvironmentActions): Promise<LocalFolderAnswer<Value>>;
  doneWords?(value: Value): string;
  /** Called for these refusals. If it returns false, because the person has gone on, a notice is shown instead. */
  handled?: Partial<Record<LocalFolderReason, () => boolean>>;
}

export interface StepTaker {
  /** The running git action. */
  doing: GitStep | null;
  /** Which buttons are enabled: those that change the folder, and the one that opens a pull request. */
  offered: { changing: boolean; pullRequest: boolean };
  /** Why no git action is possible now, or null. */
  blockedBy: string | null;
  /** Resolves to whether the action succeeded. */
  take<Value>(step: GitStep, work: StepWork<Value>): Promise<boolean>;
}

/**
 * The running git action. It is stored outside the panel, so that it is still known when the panel is closed and opened
 * again.
 */
export type StepUnderWay = StoreApi<GitStep | null>;

export const createStepUnderWay = (): StepUnderWay => createStore<GitStep | null>(() => null);

/** The sandbox of a push may have died, while the site still says that it runs. */
const LONGEST_HOLD_MS = 15 * 60_000;

/**
 * Runs one git action at a time, and none while a Subtask works in the folder. An action that does not end is followed
 * on, but no longer keeps the person from the others.
 */
export function useGitStepTaking(underWay: StepUnderWay, showNotice: ShowNotice): StepTaker {
  const actions = useEnvironmentActions();
  const { bump } = useFolderRefresh();
  const { chat } = useAiChatStores();
  const online = useAiChat((state) => state.online);
  const isSubtaskRunning = useTaskPanel((state) => hasRunningSubtask(state.subtasksByGoal));
  const doing = useStore(underWay);

  async function take<Value>(step: GitStep, work: StepWork<Value>): Promise<boolean> {
    // A second click may come before the buttons are disabled.
    if (!actions || underWay.getState() !== null || !chat.getState().online) return false;
    underWay.setState(step);
    let holdsOthers = true;
    const letOthersRun = () => {
      if (holdsOthers) underWay.setState(null);
      holdsOthers = false;
    };
    const stopWaiting = systemTimers.after(LONGEST_HOLD_MS, letOthersRun);
    try {
      return await runStep(actions, work, showNotice);
    } finally {
      stopWaiting();
      letOthersRun();
      bump();
    }
  }

  const free = online && doing === null;
  return {
    doing,
    offered: { changing: free && !isSubtaskRunning, pullRequest: free },
    blockedBy: readOnlyReasonOf(online),
    take,
  };
}

async function runStep<Value>(
  actions: EnvironmentActions,
  { work, doneWords, handled }: StepWork<Value>,
  showNotice: ShowNotice,
): Promise<boolean> {
  const warn = (title: string) => showNotice({ title, tone: 'warning' });

  // The page only knows the Subtasks of the open conversation, but others may work in the same folder.
  const working = await actions.isWorking();
  if (!working.ok || working.value) {
    warn(working.ok ? REASON_WORDS.folder_working : (working.refusal ?? GIT_STEP_WORDS.workingUnknown));
    return false;
  }

  const answer = await work(actions).catch(() => GIT_FAILED_ANSWER);
  if (answer.ok) {
    if (doneWords) showNotice({ title: doneWords(answer.value), tone: 'info' });
    return true;
  }

  if (!handled?.[answer.reason]?.()) warn(folderRefusalWords(answer));
  return false;
}
