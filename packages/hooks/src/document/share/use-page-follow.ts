import {
  mayChangePageFollow,
  pageFollows,
  pageFollowedList,
  type PageFollowedList,
} from '@velmora/core/document/page-follow';
import type { PermissionDraft } from '@velmora/core/permission/permission-draft';
import { useStore } from 'zustand';
import type { PageFollowStore } from './page-follow-store';

export interface PageFollowState {
  hasParent: boolean;
  follows: boolean;
  mayChange: boolean;
  /** The list that is shown instead of that in the draft. */
  followedList: PageFollowedList | null;
  setFollows(next: boolean): void;
}

/** Whether a page uses the Grant List of its parent or has its own. */
export function usePageFollow(
  store: PageFollowStore,
  draft: PermissionDraft,
  hasParent: boolean,
): PageFollowState {
  const { chosen, fields, choose } = useStore(store);
  const follows = pageFollows(hasParent, chosen, fields);
  const mayChange = mayChangePageFollow(hasParent, draft);
  return {
    hasParent,
    follows,
    mayChange,
    followedList: pageFollowedList(draft, fields, follows),
    setFollows: (next) => choose(next, mayChange),
  };
}
