/*
 * Reads and changes a project's profile, its code and its AI agent settings, and deletes the
 * project. Each kind of change asks for a different right: 'profile' for name and domain, the
 * owner role for the code, 'ai_agent' for the instructions, and for deletion an owner who is the
 * only member left. The changes that keep the project answer with the patched row, passed through
 * the same functions as the reads, so the caller gets fresh values along with flags for what it
 * may do.
 */
import { aiAgentSettingsEndpoints } from '@velmora/core/settings/project/ai-agent/ai-agent-settings';
import {
  profileEndpoints,
  type ProjectProfile,
} from '@velmora/core/settings/project/profile/profile-requests';
import { CODE_RULE } from '@velmora/core/settings/settings-words';
import type { SiteTables } from '../../kit/feature';
import { invalid, refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import { NOT_ALLOWED } from '../../shared/permission/rights';
import { holdsCapability, holdsOwnerRole, projectIdsOf, type ProjectRow } from '../../shared/projects';
import { projectOf, requireCapability } from './capabilities';
import { isLastOwner } from './members';

const INSTRUCTIONS_MAX_LENGTH = 4000;

export const profileRoutes = [
  serve(profileEndpoints.read, ({ person, params: { project } }, { tables }) =>
    profileOf(tables, person.id, projectOf(tables, person.id, project)),
  ),

  serve(profileEndpoints.change, ({ person, params: { project }, body }, { tables }) => {
    requireCapability(tables, person.id, project, 'profile');
    // A name that was not sent stays undefined and is left alone, while one made only of spaces
    // becomes '' and is refused.
    const name = body.name?.trim();
    const domain = body.email_domain?.trim().toLowerCase();
    if (name === '') return invalid({ name: ['請填專案名稱。'] });
    if (name && name.length > 255) return invalid({ name: ['專案名稱最多 255 個字。'] });
    if (domain && !/^[^\s@.]+(\.[^\s@.]+)+$/.test(domain))
      return invalid({ email_domain: ['請填完整的網域，例如 example.com。'] });
    // Spreading false or undefined adds no key, so fields that were not sent do not reach the
    // patch. An empty domain is stored as null, which ends joining by email domain.
    const change = {
      ...(name && { name }),
      ...(body.email_domain !== undefined && { emailDomain: domain || null }),
    };
    return profileOf(tables, person.id, tables.projects.patch(project, change)!);
  }),

  serve(profileEndpoints.changeCode, ({ person, params: { project }, body }, { tables }) => {
    projectOf(tables, person.id, project);
    if (!holdsOwnerRole(tables, person.id, project)) return refusal(403, NOT_ALLOWED);
    const { project_code: code } = body;
    // The code is neither trimmed nor lowercased, so "market" passes and "Market" is refused.
    if (!/^[a-z0-9-]{5,15}$/.test(code)) return invalid({ project_code: [CODE_RULE] });
    // Project codes and personal codes must not collide with each other. The comparison of ids
    // lets a project send its own present code again.
    const holder = tables.projects.find({ code });
    if ((holder && holder.id !== project) || tables.personalSettings.find({ personalCode: code }))
      return invalid({ project_code: ['這個代號已經有人使用。'] });
    return profileOf(tables, person.id, tables.projects.patch(project, { code })!);
  }),

  serve(profileEndpoints.remove, ({ person, params: { project } }, { tables, time }) => {
    if (!profileOf(tables, person.id, projectOf(tables, person.id, project)).can_delete)
      return refusal(403, '只有擁有者能刪除沒有其他成員的專案。');
    // The row itself stays and is only marked with the time; memberships, requests and invitations
    // are really removed.
    tables.projects.patch(project, { deletedAt: time() });
    tables.projectMembers.removeWhere({ projectId: project });
    tables.joinRequests.removeWhere({ projectId: project });
    tables.projectInvitations.removeWhere({ projectId: project });
    // can_delete made sure that the asker was the only member, so nobody else's current project
    // has to move. This runs after the memberships are gone, so that the deleted project is not
    // chosen again.
    if (person.currentProjectId === project)
      tables.people.patch(person.id, {
        currentProjectId: [...projectIdsOf(tables, person.id)][0] ?? null,
      });
  }),

  serve(aiAgentSettingsEndpoints.read, ({ person, params: { project } }, { tables }) =>
    aiAgentSettingsOf(tables, person.id, projectOf(tables, person.id, project)),
  ),

  serve(aiAgentSettingsEndpoints.save, ({ person, params: { project }, body }, { tables }) => {
    requireCapability(tables, person.id, project, 'ai_agent');
    const { project_instructions: instructions, project_instructions_enabled: usesInstructions } = body;
    // Exactly 4000 passes. Empty text skips this check and is stored, which clears the
    // instructions.
    if (instructions && instructions.length > INSTRUCTIONS_MAX_LENGTH)
      return invalid({ project_instructions: [`專案指示最多 ${INSTRUCTIONS_MAX_LENGTH} 個字。`] });
    // Compared with undefined because false and '' are real values here and must be saved.
    const changed = tables.projects.patch(project, {
      ...(instructions !== undefined && { instructions }),
      ...(usesInstructions !== undefined && { usesInstructions }),
    })!;
    return aiAgentSettingsOf(tables, person.id, changed);
  }),
];

/**
 * The flags belong to the person who asks, so two members can get different answers for the same
 * project. A row without a code answers null.
 */
function profileOf(tables: SiteTables, personId: string, project: ProjectRow): ProjectProfile {
  const { id, name, emailDomain, code = null } = project;
  const isOwner = holdsOwnerRole(tables, personId, id);
  return {
    name,
    email_domain: emailDomain,
    project_code: code,
    can_edit: holdsCapability(tables, personId, id, 'profile'),
    can_edit_code: isOwner,
    can_leave: !isLastOwner(tables, id, personId),
    can_delete: isOwner && tables.projectMembers.where({ projectId: id }).length === 1,
  };
}

/**
 * A project that never saved these settings reads as empty instructions that are switched on. The
 * limit goes along, so the caller can apply the same number as the check in save.
 */
const aiAgentSettingsOf = (
  tables: SiteTables,
  personId: string,
  { id, instructions = '', usesInstructions = true }: ProjectRow,
) => ({
  project_instructions: instructions,
  project_instructions_enabled: usesInstructions,
  can_edit: holdsCapability(tables, personId, id, 'ai_agent'),
  max_length: INSTRUCTIONS_MAX_LENGTH,
});
