/*
 * Every handler calls requireCapability for 'members' before it reads or changes a row.
 * Invitations are kept by email address, so they can be sent to someone who has no account, while
 * join requests point to a person's id. Approving a request goes through addMember, which also
 * clears the request; rejecting one only removes its row. Lookups by id also match the project
 * from the path, so an id that belongs to another project is not found.
 */
import { isEmailText } from '@velmora/core/form/is-email-text';
import { invitationEndpoints } from '@velmora/core/settings/project/joining/invitation-requests';
import { joinRequestEndpoints } from '@velmora/core/settings/project/joining/join-request-requests';
import type { SiteTables } from '../../kit/feature';
import { found, invalid } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import { isProjectMember } from '../../shared/projects';
import { requireCapability } from './capabilities';
import { addMember } from './joining';

/** The requests by which managers invite people to a project, and answer those who ask to join it. */
export const invitationRoutes = [
  serve(invitationEndpoints.list, ({ person, params: { project } }, { tables }) => {
    requireCapability(tables, person.id, project, 'members');
    return {
      data: tables.projectInvitations
        .where({ projectId: project })
        .map(({ id, email, invitedByName, createdAt }) => ({
          id,
          email,
          invited_by_name: invitedByName,
          created_at: createdAt,
        })),
    };
  }),

  serve(invitationEndpoints.invite, ({ person, params: { project }, body }, { tables, time }) => {
    requireCapability(tables, person.id, project, 'members');
    const email = body.email.trim().toLowerCase();
    if (!isEmailText(email)) return invalid({ email: ['請填完整的 Email。'] });
    // People's own addresses may hold capitals, so they are lowercased for the comparison. When
    // nobody has the address, the invitation is written all the same.
    const invited = tables.people.all().find((other) => other.email.toLowerCase() === email);
    if (invited && isProjectMember(tables, invited.id, project))
      return invalid({ email: ['這個人已經是專案成員。'] });
    const row = { projectId: project, email, invitedByName: person.name, createdAt: time() };
    // A second invitation to the same address rewrites the first row with the new inviter and time
    // and keeps its id, so the list does not show the address twice.
    const before = tables.projectInvitations.find({ projectId: project, email });
    if (before) tables.projectInvitations.patch(before.id, row);
    else tables.projectInvitations.add(row);
  }),

  serve(invitationEndpoints.cancel, ({ person, params: { project, id } }, { tables }) => {
    requireCapability(tables, person.id, project, 'members');
    const invitation = tables.projectInvitations.find({ id, projectId: project });
    tables.projectInvitations.remove(found(invitation, '找不到這個邀請。').id);
  }),

  serve(joinRequestEndpoints.list, ({ person, params: { project } }, { tables }) => {
    requireCapability(tables, person.id, project, 'members');
    return {
      data: tables.joinRequests.where({ projectId: project }).map(({ id, personId, createdAt }) => {
        // The `!` relies on each join request naming a person who still has a row; without one,
        // the destructuring would throw.
        const { name, email } = tables.people.get(personId)!;
        return { id, name, email, created_at: createdAt };
      }),
    };
  }),

  serve(joinRequestEndpoints.approve, ({ person, params: { project, id } }, { tables }) => {
    requireCapability(tables, person.id, project, 'members');
    // No removal of the request is needed here, because addMember deletes the person's requests
    // for this project.
    addMember(tables, tables.people.get(requestIn(tables, project, id).personId)!, project);
  }),

  serve(joinRequestEndpoints.reject, ({ person, params: { project, id } }, { tables }) => {
    requireCapability(tables, person.id, project, 'members');
    tables.joinRequests.remove(requestIn(tables, project, id).id);
  }),
];

/**
 * Matching both ids keeps a manager of one project from answering a request made to another. The
 * routes above may use this constant before its declaration, since their callbacks run only when a
 * request comes in.
 */
const requestIn = ({ joinRequests }: SiteTables, projectId: string, id: string) =>
  found(joinRequests.find({ id, projectId }), '找不到這個申請。');
