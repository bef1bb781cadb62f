import { createListeners } from '../../async/listeners';

/** One face of the presence row: a person, or a writer outside the editor. */
export interface PresenceMember {
  id: string;
  name: string;
}

export interface MemberList {
  /** The same array until the list is replaced. */
  members(): readonly PresenceMember[];
  subscribe(listener: () => void): () => void;
}

export const NOBODY_HERE: readonly PresenceMember[] = [];

export const NO_MEMBER_LIST: MemberList = { members: () => NOBODY_HERE, subscribe: () => () => {} };

export function createMemberList(): MemberList & { replace(next: readonly PresenceMember[]): void } {
  const listeners = createListeners();
  let members = NOBODY_HERE;
  return {
    members: () => members,
    subscribe: listeners.on,
    replace(next) {
      members = next;
      listeners.tell();
    },
  };
}
