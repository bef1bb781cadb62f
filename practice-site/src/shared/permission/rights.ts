import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import { holdsPermission } from '@velmora/core/permission/permission-sets';
import { found, refusal } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { isProjectDeleted } from '../projects';
import type { GrantLists } from './grant-lists';
import { reaches, type Asker } from './grantees';
import type { OwnedThing, PermissionKind } from './permission-kind';

/**
 * A right that a Grant List of this kind can give, such as "edit" or "manage"; "view", which each of them includes; or
 * "own", which only the owner has. The owner has every right.
 */
export type Right<Name extends string = never> = Name | 'view' | 'edit' | 'manage' | 'own';

/** What history, sharing and templates need to know of a kind's rights. */
export interface Rights<Name extends string = never> {
  /** An asker given as text is a person's id. */
  may(site: Site, asker: string | Asker, id: string, right: Right<Name>): boolean;
  /** Ends the request with a 404 for a person who may not see the thing, and with a 403 for one without the right. */
  require(site: Site, personId: string, id: string, right: Right<Name>): OwnedThing;
}

export const NOT_ALLOWED = '你沒有權限這麼做。';

export function rightsOf<Name extends string>(kind: PermissionKind<Name>, lists: GrantLists) {
  const may: Rights<Name>['may'] = (site, given, id, right) => {
    const asker: Asker = typeof given === 'string' ? { kind: MEMBER_KIND, id: given } : given;
    const thing = kind.find(site, id);
    if (!thing || isProjectDeleted(site.tables, thing.projectId)) return false;
    if (kind.isReached?.(site, id, asker) === false) return false;
    if (asker.kind === MEMBER_KIND && asker.id === thing.ownerId) return true;
    const held = lists
      .get(site, thing.listId ?? id)
      .flatMap((row) => (reaches(site, row, asker, thing) ? row.words : []));
    return right === 'view' ? held.length > 0 : holdsPermission(right, held, kind.rights);
  };

  const require: Rights<Name>['require'] = (site, personId, id, right) => {
    const thing = found(may(site, personId, id, 'view') && kind.find(site, id));
    if (!may(site, personId, id, right)) throw refusal(403, NOT_ALLOWED);
    return thing;
  };

  return { may, require };
}
