import { createListeners } from '../../async/listeners';

/** A person, agent or workflow whose picture is shown at the top of the page. */
export interface PresenceMember {
  id: string;
  name: string;
}

export interface MemberList {
  /** Returns the same array until the list changes. */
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
