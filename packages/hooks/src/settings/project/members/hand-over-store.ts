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
  /** The open transfer of a member's items. Null if none is open. */
  handingOver: HandOver | null;
  /** Whether the member is being removed. */
  sending: boolean;
  /** Why the last attempt was refused, or an empty text. */
  sendError: string;
  /** The views that the receiver could not open. The person is asked whether to delete them. */
  stranded: { receiverId: string; views: StrandedViews } | null;
}

export interface HandOverCommands {
  /**
   * Reads what the member owns, and opens the transfer if there is anything. Returns false if a simple question is
   * enough.
   */
  askFirst(memberId: string, mode: RemovalMode): Promise<boolean>;
  /** If the site has refused to remove the member because of what they own, opens the transfer and returns true. */
  openFromRefusal(error: unknown, memberId: string, mode: RemovalMode): boolean;
  /** Returns null if the member was not removed. */
  handOver(receiverId: string): Promise<MemberRemovalAnswer | null>;
  confirmDeletion(): Promise<MemberRemovalAnswer | null>;
  cancelDeletion(): void;
  close(): void;
}

const CLOSED: HandOverState = { handingOver: null, sending: false, sendError: '', stranded: null };

export interface HandOverParts {
  requests: MemberRequests;
  projectId: string;
  /** Called if a removal was refused after its transfer was closed. */
  onRefusedLate(error: unknown, memberId: string): void;
}

export function createHandOverStore({ requests, projectId, onRefusedLate }: HandOverParts) {
  return createStore<HandOverState & HandOverCommands>((set, get) => {
    /** Does nothing if a transfer is already open, because the person may be about to confirm it. */
    function open(handingOver: HandOver | null): boolean {
      if (!handingOver || get().handingOver) return false;
      set({ ...CLOSED, handingOver });
      return true;
    }

    async function send(receiverId: string, deletesViews: boolean): Promise<MemberRemovalAnswer | null> {
      const { handingOver, sending } = get();
      if (!handingOver || sending) return null;
      // When the response comes, the transfer of another member may be open.
      const show = (outcome: Partial<HandOverState>) => {
        if (get().handingOver === handingOver) set({ sending: false, ...outcome });
      };

      set({ sending: true, sendError: '', stranded: null });
      try {
        const answer = await requests.removeMember(projectId, handingOver.memberId, receiverId, deletesViews);
        show(CLOSED);
        return answer;
      } catch (error) {
        if (get().handingOver !== handingOver) onRefusedLate(error, handingOver.memberId);
        const views = deletesViews ? null : strandedViewsOf(error);
        show(views ? { stranded: { receiverId, views } } : { sendError: handOverFailureText(error) });
        return null;
      }
    }

    return {
      ...CLOSED,
      async askFirst(memberId, mode) {
        const press = atPress();
        // If this read fails, the site still refuses to remove a member who owns anything.
        const ownedWork = await requests.readOwnedWork(projectId, memberId).catch(() => []);
        // If the person has opened something else meanwhile, no question is shown.
        return !press.isStillWaiting() || open(handOverFor(memberId, mode, ownedWork));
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
