import {
  acceptInvitation,
  declineInvitation,
  listMyInvitations,
} from '@velmora/core/settings/my-invitation-requests';
import {
  addProject,
  askToJoinProject,
  findProjects,
  listMyJoinRequests,
} from '@velmora/core/settings/new-project-requests';
import { defineFeature, type SiteTables } from '../../kit/feature';
import { found, invalid } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import type { ProjectRow } from '../../shared/projects';
import { domainOf, join, letIn, mayJoinAtOnce } from './joining';

export default defineFeature({
  routes: [
    serve(listMyJoinRequests, ({ person }, { tables }) => ({
      data: tables.joinRequests
        .where({ personId: person.id })
        .map(({ projectId }) => ({ projectName: tables.projects.get(projectId)!.name })),
      emailDomain: domainOf(person),
    })),

    serve(findProjects, ({ person, query }, { tables }) => ({
      data: tables.projects
        .all()
        .filter(({ name }) => name.toLowerCase().includes(query.q.toLowerCase()))
        .map((project) => ({ ...named(project), instantJoin: mayJoinAtOnce(person, project) })),
    })),

    serve(addProject, ({ person, body }, { tables }) => {
      const name = body.name.trim();
      if (name === '') return invalid({ name: ['請填專案名稱。'] });
      if (name.length > 255) return invalid({ name: ['專案名稱最多 255 個字。'] });
      const project = tables.projects.add({ name, emailDomain: null });
      letIn(tables, person, project.id);
      return named(project);
    }),

    serve(askToJoinProject, ({ person, body }, { tables }) => {
      const project = tables.projects.get(body.project_id);
      if (!project) return invalid({ project_id: ['找不到這個專案。'] });
      return { result: join(tables, person, project), project: named(project) };
    }),

    serve(listMyInvitations, ({ person }, { tables }) => ({
      data: tables.projectInvitations
        .where({ personId: person.id })
        .map(({ id, projectId, invitedByName }) => ({
          id,
          project: named(tables.projects.get(projectId)!),
          invited_by_name: invitedByName,
        })),
    })),

    serve(acceptInvitation, ({ person, params }, { tables }) => {
      letIn(tables, person, ownInvitation(tables, person.id, params.id).projectId);
    }),

    serve(declineInvitation, ({ person, params }, { tables }) => {
      tables.projectInvitations.remove(ownInvitation(tables, person.id, params.id).id);
    }),
  ],
});

const named = ({ id, name }: ProjectRow) => ({ id, name });

const ownInvitation = (tables: SiteTables, personId: string, id: string) =>
  found(tables.projectInvitations.find({ id, personId }), '找不到這個邀請。');
