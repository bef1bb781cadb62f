/*
 * Holds the state of leaving a project. `openLeave` first lets the transfer store check what the
 * person owns and shows the simple question only if that store did not take over. `leave` then
 * sends the removal, and a refusal can still lead to the transfer.
 */
import { errorMessage } from '@velmora/core/http/failure-lines';
import {
  LEAVE_PROJECT_FAILED,
  OWN_ACCOUNT_UNKNOWN,
} from '@velmora/core/settings/project/profile/profile-words';
import { createStore } from 'zustand/vanilla';
import type { HandOverCommands } from '../members/hand-over-store';
import type { MemberRequests } from '../members/member-requests-over';

export interface LeaveState {
  busy: boolean;
  /** Whether the simple question is open. */
  confirming: boolean;
  error: string;
  /** If the person owns anything in the project, opens the transfer of it. Otherwise shows a simple question. */
  openLeave(userId: string | null): Promise<void>;
  /** Returns whether the person has left. */
  leave(userId: string | null): Promise<boolean>;
  cancel(): void;
}

export interface LeaveParts {
  requests: Pick<MemberRequests, 'removeMember'>;
  projectId: string;
  handOver: { getState(): Pick<HandOverCommands, 'askFirst' | 'openFromRefusal'> };
}

export function createLeaveStore({ requests, projectId, handOver }: LeaveParts) {
  return createStore<LeaveState>((set, get) => ({
    busy: false,
    confirming: false,
    error: '',
    async openLeave(userId) {
      if (get().busy) return;
      set({ error: '' });
      if (userId) {
        set({ busy: true });
        // `true` means that the transfer store has dealt with the request, so the simple question
        // must not open as well.
        const isHandled = await handOver.getState().askFirst(userId, 'leave');
        set({ busy: false });
        if (isHandled) return;
      }
      set({ confirming: true });
    },
    async leave(userId) {
      if (get().busy) return false;
      if (!userId) {
        set({ error: OWN_ACCOUNT_UNKNOWN });
        return false;
      }
      set({ busy: true, error: '' });
      try {
        // No receiver is passed, so the site can refuse if the person owns something.
        await requests.removeMember(projectId, userId);
        set({ confirming: false });
        return true;
      } catch (error) {
        // If the refusal opens the transfer, the question closes in its favour. Any other failure
        // keeps the question open and shows the message in it.
        set(
          handOver.getState().openFromRefusal(error, userId, 'leave')
            ? { confirming: false }
            : { error: errorMessage(error, LEAVE_PROJECT_FAILED) },
        );
        return false;
      } finally {
        set({ busy: false });
      }
    },
    cancel: () => set({ confirming: false }),
  }));
}
