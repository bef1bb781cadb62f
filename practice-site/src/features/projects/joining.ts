/*
 * Decides whether a person enters a project at once or has to ask, and writes the membership. The
 * result of join depends on the person's email domain, and a person who may not enter directly
 * leaves a join request for a manager to answer. Both join and the approval of such a request end
 * in addMember, which keeps memberships, requests and invitations in step.
 */
import type { JoinProjectAnswer } from '@velmora/core/settings/new-project-requests';
import type { SiteTables } from '../../kit/feature';
import type { Site } from '../../kit/site';
import type { PersonRow } from '../../shared/people';
import { isProjectMember, type ProjectRow } from '../../shared/projects';

export const domainOf = ({ email }: PersonRow) => email.slice(email.indexOf('@') + 1);

/**
 * A project whose emailDomain is null lets nobody in this way, since domainOf returns a string.
 */
export const mayJoinAtOnce = (person: PersonRow, { emailDomain }: ProjectRow) =>
  emailDomain === domainOf(person);

export function join(
  { tables, time }: Site,
  person: PersonRow,
  project: ProjectRow,
): JoinProjectAnswer['result'] {
  if (isProjectMember(tables, person.id, project.id)) return 'already-member';
  if (mayJoinAtOnce(person, project)) {
    addMember(tables, person, project.id);
    return 'joined';
  }
  const request = { projectId: project.id, personId: person.id };
  // The lookup leaves out createdAt, so asking again finds the first request and keeps its time.
  if (!tables.joinRequests.find(request)) tables.joinRequests.add({ ...request, createdAt: time() });
  return 'requested';
}

/**
 * Searches the invitations of all projects by address, whatever the case of its letters; callers
 * narrow the result to one project themselves.
 */
export const invitationsTo = ({ projectInvitations }: SiteTables, { email }: PersonRow) =>
  projectInvitations.all().filter((invitation) => invitation.email.toLowerCase() === email.toLowerCase());

/** Makes the person a member, and removes their requests and invitations for that project. */
export function addMember(tables: SiteTables, person: PersonRow, projectId: string): void {
  const membership = { projectId, personId: person.id };
  if (!tables.projectMembers.find(membership)) tables.projectMembers.add(membership);
  // A current project that is already set stays; only a person without one is moved to the new
  // project.
  tables.people.patch(person.id, { currentProjectId: person.currentProjectId ?? projectId });
  tables.joinRequests.removeWhere(membership);
  for (const { id } of invitationsTo(tables, person))
    if (tables.projectInvitations.get(id)?.projectId === projectId) tables.projectInvitations.remove(id);
}
