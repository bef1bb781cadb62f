/*
 * Builds the four routes behind the 權限 of one kind of thing: reading them, saving them, listing
 * who can be granted something, and finding a person by email. Apart from the save, each handler
 * first turns the id in the address into a thing: a saved one has to pass `rights.require`, while
 * an id for a new thing gives a provisional one that the asker owns. The read answer carries
 * addresses built from the same id, so the requests that follow it resolve to the same thing.
 */
import { PRIVATE_PLACE, type SentPermissionFields } from '@velmora/core/permission/permission-answer';
import { permissionEndpointsUnder } from '@velmora/core/permission/permission-requests';
import { EDIT_PERMISSION } from '@velmora/core/permission/permission-sets';
import { found, refusal } from '../../kit/refusal';
import { serve, type Route } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { isProjectMember } from '../projects';
import type { GrantLists } from './grant-lists';
import { GRANTEE_KINDS } from './grantees';
import type { OwnedThing, PermissionKind } from './permission-kind';
import { placeOf, projectChoicesOf } from './places';
import { NOT_ALLOWED, type Right, type Rights } from './rights';

/** Stands for the id of a thing that is not saved yet. */
export const NEW_THING = 'new';

/**
 * The rest of such an id is the other thing's id: `new-for-7` is cut back to `7` before
 * `placeOfNew` gets it. A saved thing must never have an id that starts like this, because
 * `isNewThing` goes by the text alone.
 */
const NEW_FOR = 'new-for-';
export const newThingFor = (otherId: string): string => NEW_FOR + otherId;

export const permissionAddressOf = ({ path }: PermissionKind, id: string) =>
  `${path}/${encodeURIComponent(id)}/permissions`;

const isNewThing = (id: string) => id === NEW_THING || id.startsWith(NEW_FOR);

interface Parts {
  kind: PermissionKind;
  lists: GrantLists;
  rights: Rights<string>;
  save(site: Site, personId: string, id: string, body: SentPermissionFields): void;
}

export function permissionRoutes({ kind, lists, rights, save }: Parts): Route[] {
  const endpoints = permissionEndpointsUnder(`${kind.path as '/things'}/:id`);
  // A new thing has no list to check, so `right` is ignored for it; for `new-for-` ids,
  // `placeOfNew` does the refusing instead.
  const thingOf = (site: Site, personId: string, id: string, right: Right<string>): OwnedThing =>
    isNewThing(id)
      ? {
          ownerId: personId,
          projectId:
            id === NEW_THING ? null : found(kind.placeOfNew)(site, personId, id.slice(NEW_FOR.length)),
        }
      : rights.require(site, personId, id, right);

  return [
    serve(endpoints.read, ({ person, params: { id } }, site) => {
      const thing = thingOf(site, person.id, id, EDIT_PERMISSION);
      const isNew = isNewThing(id);
      const isOwner = thing.ownerId === person.id;
      // A plain new thing may start anywhere, even if its kind never moves, but one made for
      // another thing stays in that thing's place.
      const mayMove = isOwner && (id === NEW_THING || kind.move !== 'never');
      const address = site.address + permissionAddressOf(kind, id);
      const saved = isNew ? lists.starting(site, thing) : lists.get(site, thing.listId ?? id);
      const owner = site.tables.people.get(thing.ownerId);

      // The current place shows the list as stored. For every other place this works out what the
      // list would become there, without storing it.
      const listIn = (projectId: string | null) => {
        if (projectId === thing.projectId) return saved;
        return isNew
          ? lists.starting(site, { ...thing, projectId })
          : lists.moved(site, saved, { ...thing, projectId });
      };
      const placeIn = (projectId: string | null) => ({
        ...placeOf(site, projectId),
        private: projectId === null,
        candidates: `${address}/candidates/${projectId ?? PRIVATE_PLACE}`,
        grants: lists.described(site, listIn(projectId), projectId),
      });
      const place = placeIn(thing.projectId);

      // The kind's own keys come first, so a shared key with the same name overrides them.
      return {
        ...(!isNew && kind.moreAnswer?.(site, id, person.id)),
        owner: owner ? { id: owner.id, name: owner.name } : null,
        place,
        places: mayMove
          ? [...new Set([...projectChoicesOf(site, person.id), thing.projectId])].map(placeIn)
          : [place],
        grants: place.grants,
        may_manage: isNew || rights.may(site, person.id, id, 'manage'),
        may_change_owner: isOwner && !isNew,
        may_change_place: mayMove,
        words: [...kind.rights],
        kinds: GRANTEE_KINDS.filter(({ value }) => lists.admits(value)),
        candidates: place.candidates,
        people: `${address}/people`,
      };
    }),

    serve(endpoints.save, ({ person, params, body }, site) => {
      // Calls `rights.require` directly, so an id for a new thing gets no exemption here.
      rights.require(site, person.id, params.id, 'manage');
      save(site, person.id, params.id, body);
    }),

    serve(endpoints.candidates, ({ person, params }, site) => {
      const thing = thingOf(site, person.id, params.id, 'manage');
      const projectId = params.place === PRIVATE_PLACE ? null : params.place;
      // The thing's present place needs no membership, so a manager from outside the project can
      // still list its candidates.
      if (
        projectId !== null &&
        projectId !== thing.projectId &&
        !isProjectMember(site.tables, person.id, projectId)
      ) {
        return refusal(403, NOT_ALLOWED);
      }
      const candidates = lists.candidates(site, { ...thing, projectId });
      const isOffered = (value: string) => candidates.some((candidate) => candidate.kind === value);
      // A kind is also kept if only a kind under it has candidates.
      const kinds = GRANTEE_KINDS.filter(({ value }) =>
        GRANTEE_KINDS.some((each) => (each.value === value || each.under === value) && isOffered(each.value)),
      );
      return { kinds, candidates };
    }),

    serve(endpoints.person, ({ person, params, query }, site) => {
      // Called only for its refusal; the thing itself is not used.
      thingOf(site, person.id, params.id, 'manage');
      const match = site.tables.people
        .all()
        .find(({ email }) => email.toLowerCase() === query.email.toLowerCase());
      return match ? { id: match.id, name: match.name } : Response.json(null);
    }),
  ];
}
