import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import {
  PRIVATE_PLACE,
  type SentPermissionFields,
  type SentGrant,
} from '@velmora/core/permission/permission-answer';
import { EDIT_PERMISSION } from '@velmora/core/permission/permission-sets';
import { invalid, refusal } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { grantListsOf } from './grant-lists';
import type { Belonging } from './grantees';
import type { PermissionKind, ThingsInProjects } from './permission-kind';
import type { ProjectThings } from './project-things';
import { NEW_THING, newThingFor, permissionAddressOf, permissionRoutes } from './permission-routes';
import { requirePlace } from './places';
import { NOT_ALLOWED, rightsOf } from './rights';

/**
 * Gives a kind of thing its owner, place and Grant List. The result holds no state, so a feature keeps it at module
 * level, adds its `routes` to its own, and asks it in routes, streams and channels.
 */
export function definePermissions<Name extends string>(kind: PermissionKind<Name>) {
  const lists = grantListsOf(kind);
  const rights = rightsOf(kind, lists);

  function save(site: Site, personId: string, id: string, body: SentPermissionFields): void {
    const thing = rights.require(site, personId, id, 'manage');
    const ownerId = body.owner_id ?? thing.ownerId;
    const place = body.place === (thing.projectId ?? PRIVATE_PLACE) ? undefined : body.place;
    const moves = place !== undefined;
    if ((moves || ownerId !== thing.ownerId) && personId !== thing.ownerId) throw refusal(403, NOT_ALLOWED);
    if (moves && kind.move === 'never') throw invalid({ place: ['這個項目不能換專案。'] });
    if (!site.tables.people.get(ownerId)) throw invalid({ owner_id: ['找不到這個用戶。'] });

    const projectId = moves ? requirePlace(site, personId, place) : thing.projectId;
    const before = lists.get(site, thing.listId ?? id);
    // If the owner changes too, the list is still checked for the former owner, because the person has picked the
    // grantees from the candidates that this owner can choose from.
    const sent =
      body.grants && lists.checked(site, body.grants, { ...thing, projectId }, moves ? [] : before);

    const belonging = { ownerId, projectId };
    kind.write(site, id, belonging, body);

    // Since the write, the thing may follow the Grant List of another thing. The list in this request must not replace
    // that one.
    const listId = kind.find(site, id)?.listId ?? id;
    const current = listId === id ? before : lists.get(site, listId);
    const list = (listId === id && sent) || (moves ? lists.moved(site, current, belonging) : current);
    lists.set(site, listId, withoutOwner(list, belonging));
    if (listId !== id) lists.remove(site, id);
  }

  /** Returns the functions for `site.services.projectThings.offer`. */
  const thingsOfProjects = (
    label: string,
    { idsIn = () => [], giveRest }: ThingsInProjects = kind,
  ): ProjectThings => ({
    kind: kind.name,
    label,
    ownedBy: (site, projectId, personId) =>
      idsIn(site, projectId).filter((id) => kind.find(site, id)?.ownerId === personId),
    handOver(site, id, ownerId) {
      const belonging = { ownerId, projectId: kind.find(site, id)!.projectId };
      kind.write(site, id, belonging, {});
      lists.set(site, id, withoutOwner(lists.get(site, id), belonging));
    },
    afterLeaving(site, projectId, ownerId, heirId) {
      const named = { ownerId, projectId };
      for (const id of idsIn(site, projectId)) {
        const list = lists.get(site, id);
        const left = withoutOwner(list, named);
        if (left.length < list.length) lists.set(site, id, left);
      }
      giveRest?.(site, named, heirId);
    },
  });

  return {
    thingsOfProjects,
    offered: kind.rights,
    routes: permissionRoutes({ kind, lists, rights, save }),
    may: rights.may,
    require: rights.require,
    /** The stored Grant Lists, for a feature that reads or writes them itself. */
    lists,

    /** The `permissions` key of a thing's answer: null for a person who may not read the list. */
    addressFor: (site: Site, personId: string, id: string) =>
      rights.may(site, personId, id, EDIT_PERMISSION) ? site.address + permissionAddressOf(kind, id) : null,
    /** Where the form of a new thing reads its starting list. */
    newAddress: permissionAddressOf(kind, NEW_THING),
    newAddressFor: (otherId: string) => permissionAddressOf(kind, newThingFor(otherId)),

    /** Checks a new thing's `place` and `grants`, lets `add` store the thing, and then stores its list. */
    create<Row extends { id: string }>(
      site: Site,
      personId: string,
      { place = PRIVATE_PLACE, grants }: SentPermissionFields,
      add: (belonging: Belonging) => Row,
    ): Row {
      const belonging = { ownerId: personId, projectId: requirePlace(site, personId, place) };
      const list = grants ? lists.checked(site, grants, belonging, []) : lists.starting(site, belonging);
      const row = add(belonging);
      lists.set(site, row.id, withoutOwner(list, belonging));
      return row;
    },

    /**
     * Stores the permission fields that came with a form's save; a save without them changes nothing. It throws
     * before it writes, so call it after the form's own checks and before the form's own writes.
     */
    saveFields(site: Site, personId: string, id: string, body: SentPermissionFields): void {
      if ((body.grants ?? body.owner_id ?? body.place) !== undefined) save(site, personId, id, body);
    },
  };
}

const withoutOwner = (list: SentGrant[], { ownerId }: Belonging) =>
  list.filter(({ kind, id }) => kind !== MEMBER_KIND || id !== ownerId);
