import type { PermissionOption, SentGrant } from '@velmora/core/permission/permission-answer';
import type { Site } from '../../kit/site';
import type { Asker, Belonging, GranteeFamily } from './grantees';

export const VIEW = { value: 'view', label: '檢視' } as const satisfies PermissionOption;
export const EDIT = { value: 'edit', label: '編輯', includes: ['view'] } as const satisfies PermissionOption;
export const DELETE = {
  value: 'delete',
  label: '刪除',
  includes: ['view'],
} as const satisfies PermissionOption;
export const MANAGE = {
  value: 'manage',
  label: '權限控管',
  includes: ['edit'],
} as const satisfies PermissionOption;

export interface OwnedThing extends Belonging {
  /** The thing whose list this one follows, if it has none of its own. */
  listId?: string;
}

/** The functions with which the things of a kind are handed over when a member leaves a project. */
export interface ThingsInProjects {
  /** The ids of the things in a project. */
  idsIn?(site: Site, projectId: string): string[];
  /**
   * Makes the member `heirId` the owner of the things that the leaving member did not have to hand over, such as those
   * in the trash.
   */
  giveRest?(site: Site, from: Belonging & { projectId: string }, heirId: string): void;
}

/** Describes the permissions of one kind of thing. Each feature defines one for its things. */
export interface PermissionKind<Name extends string = string> extends ThingsInProjects {
  /** Unique on the site. */
  name: string;
  /** The path of the things; that of one thing is `${path}/:id`. */
  path: string;
  /**
   * The rights that can be granted, in the order offered. Each of them includes the right to see the thing. 權限控管 is the
   * right to change the list.
   */
  rights: readonly (PermissionOption & { value: Name })[];
  /** Who can be granted anything. Everybody if not given. */
  grantees?: readonly GranteeFamily[];
  /**
   * What a move to another place does to the list. "replace": it becomes the starting list. "keep": it keeps what
   * the place accepts, and gives the place's Executor Groups 編輯. "clear": it is emptied. "never": no move.
   */
  move: 'replace' | 'keep' | 'clear' | 'never';
  /** The rights that a new thing's list gives to 所有專案成員, and to the Executor Groups. */
  starting?: { members?: NoInfer<Name>[]; executors?: NoInfer<Name>[] };
  find(site: Site, id: string): OwnedThing | undefined;
  /** For things inside another thing: false for an asker who has no right there. Then the list gives them nothing. */
  isReached?(site: Site, id: string, asker: Asker): boolean;
  /**
   * For things that may follow the Grant List of a thing of another kind: returns that list, translated into the rights
   * of this kind.
   */
  listOfOtherKind?(site: Site, listId: string): SentGrant[] | undefined;
  /**
   * For things that are always made in the place of another thing: returns that place for a new thing, whose id is
   * `newThingFor(otherId)`. Throws a refusal for a person who may not make one there.
   */
  placeOfNew?(site: Site, personId: string, otherId: string): string | null;
  /**
   * Stores owner and place, at every save of the 權限 once it has passed the checks, and before the list is stored.
   * `body` holds the kind's own keys too. It may still throw a refusal.
   */
  write(site: Site, id: string, belonging: Belonging, body: Record<string, unknown>): void;
  /** Keys that the kind adds to the permission answer. */
  moreAnswer?(site: Site, id: string, personId: string): Record<string, unknown>;
}
