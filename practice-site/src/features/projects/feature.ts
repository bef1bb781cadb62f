/*
 * Puts the project feature together from its service, its seed and the route groups of the
 * neighbouring modules. The routes written out here cover the way into a project: searching,
 * creating, asking to join and answering invitations. They check the input, leave membership to
 * addMember and join, and send projects out through named.
 */
import { myInvitationEndpoints } from '@velmora/core/settings/my-invitation-requests';
import { projectEndpoints, myJoinRequestsEndpoint } from '@velmora/core/settings/new-project-requests';
import { defineFeature, type SiteTables } from '../../kit/feature';
import { found, invalid } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import type { PersonRow } from '../../shared/people';
import { createProjectThings, type ProjectThingsOffered } from '../../shared/permission/project-things';
import type { ProjectRow } from '../../shared/projects';
import { invitationRoutes } from './invitations';
import { memberRoutes } from './members';
import { profileRoutes } from './profile';
import { projectListRoute } from './project-list';
import { roleRoutes } from './roles';
import { projectsSeed } from './seed';
import { domainOf, invitationsTo, join, addMember, mayJoinAtOnce } from './joining';

declare module '../../kit/feature' {
  interface SiteServices {
    projectThings: ProjectThingsOffered;
  }
}

export default defineFeature({
  services: { projectThings: createProjectThings },
  seeds: { projects: projectsSeed },
  routes: [
    projectListRoute,
    ...memberRoutes,
    ...invitationRoutes,
    ...roleRoutes,
    ...profileRoutes,

    serve(myJoinRequestsEndpoint, ({ person }, { tables }) => ({
      data: tables.joinRequests
        .where({ personId: person.id })
        .map(({ projectId }) => ({ projectName: tables.projects.get(projectId)!.name })),
      emailDomain: domainOf(person),
    })),

    serve(projectEndpoints.find, ({ person, query }, { tables }) => ({
      data: tables.projects
        .all()
        .filter(({ deletedAt }) => !deletedAt)
        .filter(({ name }) => name.toLowerCase().includes(query.q.toLowerCase()))
        .map((project) => ({ ...named(project), instantJoin: mayJoinAtOnce(person, project) })),
    })),

    serve(projectEndpoints.add, ({ person, body }, { tables }) => {
      // Trimmed before both checks, and stored trimmed: ' Atrium ' becomes 'Atrium'. Exactly 255
      // characters still pass.
      const name = body.name.trim();
      if (name === '') return invalid({ name: ['請填專案名稱。'] });
      if (name.length > 255) return invalid({ name: ['專案名稱最多 255 個字。'] });
      // add gets no id here; the row it returns carries the one that the membership and the role
      // below need.
      const project = tables.projects.add({ name, emailDomain: null });
      addMember(tables, person, project.id);
      // Without this role the new project would have a member but no role marked as the owner's.
      tables.projectRoles.add({
        projectId: project.id,
        name: '擁有者',
        personIds: [person.id],
        isOwnerRole: true,
      });
      return named(project);
    }),

    serve(projectEndpoints.askToJoin, ({ person, body }, site) => {
      const project = site.tables.projects.get(body.project_id);
      // A deleted project can still have its row, so deletedAt is tested as well. It gets the same
      // answer as an unknown id, and the search leaves it out too.
      if (!project || project.deletedAt) return invalid({ project_id: ['找不到這個專案。'] });
      return { result: join(site, person, project), project: named(project) };
    }),

    serve(myInvitationEndpoints.list, ({ person }, { tables }) => ({
      data: invitationsTo(tables, person).map(({ id, projectId, invitedByName }) => ({
        id,
        project: named(tables.projects.get(projectId)!),
        invited_by_name: invitedByName,
      })),
    })),

    serve(myInvitationEndpoints.accept, ({ person, params }, { tables }) => {
      // ownInvitation runs first, so an id that is not among the person's invitations ends the
      // request before a membership is written.
      addMember(tables, person, ownInvitation(tables, person, params.id).projectId);
    }),

    serve(myInvitationEndpoints.decline, ({ person, params }, { tables }) => {
      // Removes the invitation and adds no membership. The same lookup guards the removal.
      tables.projectInvitations.remove(ownInvitation(tables, person, params.id).id);
    }),
  ],
});

/**
 * Cuts a row down to two fields, so that emailDomain and the rest do not go out with it.
 */
const named = ({ id, name }: ProjectRow) => ({ id, name });

/**
 * Searches the person's own invitations and does not fetch the row by id, so somebody else's
 * invitation and an unknown id end in the same refusal.
 */
const ownInvitation = (tables: SiteTables, person: PersonRow, id: string) =>
  found(
    invitationsTo(tables, person).find((invitation) => invitation.id === id),
    '找不到這個邀請。',
  );
