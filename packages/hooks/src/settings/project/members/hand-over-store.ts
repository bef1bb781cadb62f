import { strandedViewsOf, type StrandedViews } from '@velmora/core/permission/stranded-views';
import {
  type HandOver,
  handOverFailureText,
  handOverFor,
  ownedWorkOfRefusal,
} from '@velmora/core/settings/project/members/hand-over';
import type { RemovalMode } from '@velmora/core/settings/project/members/member-list';
import type { MemberRemovalAnswer } from '@velmora/core/settings/project/members/member-requests';
import { atPress } from '@velmora/core/web/press/at-press';
import { createStore } from 'zustand/vanilla';
import type { MemberRequests } from './member-requests-over';

export interface HandOverState {
  /** Null while no hand-over is open. */
  handingOver: HandOver | null;
  /** Whether the removal of the open hand-over is under way. */
  sending: boolean;
  /** The line of its last refusal, or empty. */
  sendError: string;
  /** The views that its receiver would not reach, while the person is asked whether to delete them. */
  stranded: { receiverId: string; views: StrandedViews } | null;
}

export interface HandOverCommands {
  /**
   * Reads what the member owns, and opens a hand-over if there is anything. Returns false if the member can go after a
   * plain question.
   */
  askFirst(memberId: string, mode: RemovalMode): Promise<boolean>;
  /** Opens a hand-over and returns true if the removal was refused for what the member owns. */
  openFromRefusal(error: unknown, memberId: string, mode: RemovalMode): boolean;
  /** Returns null unless the member has been removed. */
  handOver(receiverId: string): Promise<MemberRemovalAnswer | null>;
  confirmDeletion(): Promise<MemberRemovalAnswer | null>;
  cancelDeletion(): void;
  close(): void;
}

const CLOSED: HandOverState = { handingOver: null, sending: false, sendError: '', stranded: null };

export interface HandOverParts {
  requests: MemberRequests;
  projectId: string;
  /** Hears why a removal was refused whose hand-over had been closed by then. */
  onRefusedLate?(words: string): void;
}

export function createHandOverStore({ requests, projectId, onRefusedLate }: HandOverParts) {
  return createStore<HandOverState & HandOverCommands>((set, get) => {
    /** Never in place of an open one: the person may be about to confirm that. */
    function open(handingOver: HandOver | null): boolean {
      if (!handingOver || get().handingOver) return false;
      set({ ...CLOSED, handingOver });
      return true;
    }

    async function send(receiverId: string, deletesViews: boolean): Promise<MemberRemovalAnswer | null> {
      const { handingOver, sending } = get();
      if (!handingOver || sending) return null;
      // By the time of the response, the person may have opened the hand-over of somebody else.
      const show = (outcome: Partial<HandOverState>) => {
        if (get().handingOver === handingOver) set({ sending: false, ...outcome });
      };

      set({ sending: true, sendError: '', stranded: null });
      try {
        const answer = await requests.removeMember(projectId, handingOver.memberId, receiverId, deletesViews);
        show(CLOSED);
        return answer;
      } catch (error) {
        if (get().handingOver !== handingOver) onRefusedLate?.(handOverFailureText(error));
        const views = deletesViews ? null : strandedViewsOf(error);
        show(views ? { stranded: { receiverId, views } } : { sendError: handOverFailureText(error) });
        return null;
      }
    }

    return {
      ...CLOSED,
      async askFirst(memberId, mode) {
        const press = atPress();
        // If the read fails, the site still refuses the removal of a member who owns anything.
        const ownedWork = await requests.readOwnedWork(projectId, memberId).catch(() => []);
        // Nothing is asked about this member once the person has gone on.
        return !press.isStill() || open(handOverFor(memberId, mode, ownedWork));
      },
      openFromRefusal(error, memberId, mode) {
        const ownedWork = ownedWorkOfRefusal(error);
        return open(ownedWork && { memberId, mode, ownedWork });
      },
      handOver: (receiverId) => send(receiverId, false),
      async confirmDeletion() {
        const { stranded } = get();
        return stranded && send(stranded.receiverId, true);
      },
      cancelDeletion: () => set({ stranded: null }),
      close: () => set(CLOSED),
    };
  });
}
