import { PRIVATE_PLACE } from '@velmora/core/permission/permission-answer';
import { PRIVATE_PLACE_LABEL, type PlaceProject } from '@velmora/core/sharing/place-groups';
import { invalid } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { isProjectMember, projectIdsOf } from '../projects';
import type { Belonging } from './grantees';

/** Returns the value for the key `projects` in the response with a list. */
export const projectsOf = ({ tables }: Site, personId: string): PlaceProject[] =>
  [...projectIdsOf(tables, personId)].map((id) => ({ id, name: tables.projects.get(id)!.name }));

/** Where a person may keep a thing, by project id: 私人 first. */
export const projectChoicesOf = ({ tables }: Site, personId: string) => [
  null,
  ...projectIdsOf(tables, personId),
];

export const placeOf = ({ tables }: Site, projectId: string | null) => ({
  value: projectId ?? PRIVATE_PLACE,
  label: projectId === null ? PRIVATE_PLACE_LABEL : (tables.projects.get(projectId)?.name ?? ''),
});

/** The project that a sent `place` names. Throws a 422 for one that is not the person's. */
export function requirePlace({ tables }: Site, personId: string, place: string): string | null {
  if (place === PRIVATE_PLACE) return null;
  if (!isProjectMember(tables, personId, place)) throw invalid({ place: ['你不是這個專案的成員。'] });
  return place;
}

/** The keys by which a sidebar groups a row. */
export function placeFieldsOf({ tables }: Site, personId: string, { ownerId, projectId }: Belonging) {
  const project = projectId === null ? undefined : tables.projects.get(projectId);
  return {
    project: project ? { id: project.id, name: project.name } : null,
    reader_is_member: !!project && isProjectMember(tables, personId, project.id),
    is_mine: ownerId === personId,
  };
}
