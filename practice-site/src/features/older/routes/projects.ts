/*
 * Lets a person search for projects, create one, ask to join one, and accept or decline
 * invitations. Creating, accepting and joining at once all go through letIn, which adds the
 * membership and clears whatever was waiting for it. join decides whether somebody gets in
 * directly or leaves a request.
 */
import { randomUUID } from 'node:crypto';
import type { Site } from '../../../kit/site';
import { invalid, refusal, type Route, type SiteRequest } from '../route';
import type { PersonRow } from '../../../shared/people';
import type { ProjectRow } from '../../../shared/projects';

const named = ({ id, name }: ProjectRow) => ({ id, name });
const domainOf = ({ email }: PersonRow) => email.slice(email.indexOf('@') + 1);
/**
 * A project whose emailDomain is null lets nobody in at once, since domainOf returns a string. The
 * comparison is exact, so upper and lower case differ.
 */
const mayJoinAtOnce = (person: PersonRow, { emailDomain }: ProjectRow) => emailDomain === domainOf(person);

/**
 * Puts a membership under a fresh id on every call, which is why join looks for an existing one
 * first.
 */
function letIn(person: PersonRow, projectId: string, { tables }: Site): void {
  tables.projectMembers.put({ id: randomUUID(), projectId, personId: person.id });
  // Keeps the current project of a person who has one; the new project fills in only for null or
  // undefined.
  tables.people.patch(person.id, { currentProjectId: person.currentProjectId ?? projectId });
  const waiting = { projectId, personId: person.id };
  // Matched by project and person together, so what waits for other projects or other people
  // stays.
  for (const { id } of tables.joinRequests.where(waiting)) tables.joinRequests.remove(id);
  for (const { id } of tables.projectInvitations.where(waiting)) tables.projectInvitations.remove(id);
}

/**
 * Returns 'already-member', 'joined' or 'requested', which the join route passes on as its result.
 */
function join(person: PersonRow, project: ProjectRow, site: Site): string {
  const { projectMembers, joinRequests } = site.tables;
  const row = { projectId: project.id, personId: person.id };
  if (projectMembers.where(row).length > 0) return 'already-member';
  if (mayJoinAtOnce(person, project)) {
    letIn(person, project.id, site);
    return 'joined';
  }
  // Asking again answers 'requested' too, but leaves a single waiting row.
  if (joinRequests.where(row).length === 0) joinRequests.put({ id: randomUUID(), ...row });
  return 'requested';
}

/** Answers only the person's own. */
function invitationOf({ person, parts }: SiteRequest, { tables }: Site) {
  // A missing invitation and somebody else's both become null, so the two routes that use this
  // answer both with the same 404.
  const invitation = tables.projectInvitations.get(parts.id!);
  return invitation?.personId === person.id ? invitation : null;
}

const NO_INVITATION = refusal(404, '找不到這個邀請。');

export const projectRoutes: Route[] = [
  {
    method: 'GET',
    path: '/project/api/my-join-requests',
    answer: ({ person }, { tables }) => ({
      body: {
        data: tables.joinRequests
          .where({ personId: person.id })
          .map(({ projectId }) => ({ projectName: tables.projects.get(projectId)?.name })),
        emailDomain: domainOf(person),
      },
    }),
  },
  {
    method: 'GET',
    path: '/project/api/projects/search',
    // A missing or empty q matches every project, because every string includes the empty one.
    answer: ({ person, query }, { tables }) => ({
      body: {
        data: tables.projects
          .all()
          .filter(({ name }) => name.toLowerCase().includes((query.get('q') ?? '').toLowerCase()))
          .map((project) => ({ ...named(project), instantJoin: mayJoinAtOnce(person, project) })),
      },
    }),
  },
  {
    method: 'POST',
    path: '/project/api/projects',
    answer({ person, body }, site) {
      // A name that is not text counts as empty. Trimming comes before both checks, so spaces
      // alone are refused, while 255 characters with spaces around them pass.
      const name = typeof body.name === 'string' ? body.name.trim() : '';
      if (name === '') return invalid({ name: ['請填專案名稱。'] });
      if (name.length > 255) return invalid({ name: ['專案名稱最多 255 個字。'] });
      const project = site.tables.projects.put({ id: randomUUID(), name, emailDomain: null });
      letIn(person, project.id, site);
      return { body: named(project) };
    },
  },
  {
    method: 'POST',
    path: '/project/api/projects/join',
    answer({ person, body }, site) {
      const project = site.tables.projects.get(String(body.project_id));
      if (!project) return invalid({ project_id: ['找不到這個專案。'] });
      return { body: { result: join(person, project, site), project: named(project) } };
    },
  },
  {
    method: 'GET',
    path: '/project/api/my-invitations',
    answer: ({ person }, { tables }) => ({
      body: {
        data: tables.projectInvitations
          .where({ personId: person.id })
          .map(({ id, projectId, invitedByName }) => ({
            id,
            project: named(tables.projects.get(projectId)!),
            invited_by_name: invitedByName,
          })),
      },
    }),
  },
  {
    method: 'POST',
    path: '/project/api/my-invitations/:id/accept',
    answer(request, site) {
      const invitation = invitationOf(request, site);
      if (!invitation) return NO_INVITATION;
      // letIn also removes this invitation, as it matches the same project and person, so no
      // removal is needed here.
      letIn(request.person, invitation.projectId, site);
      return { status: 204 };
    },
  },
  {
    method: 'DELETE',
    path: '/project/api/my-invitations/:id',
    answer(request, site) {
      const invitation = invitationOf(request, site);
      if (!invitation) return NO_INVITATION;
      site.tables.projectInvitations.remove(invitation.id);
      return { status: 204 };
    },
  },
];
