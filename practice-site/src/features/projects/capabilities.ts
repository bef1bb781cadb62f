/*
 * Lists the capabilities that the project roles deal in, and guards requests about a project.
 * requireCapability builds on projectOf, and both hand back the project's row, so a caller needs
 * no second lookup.
 */
import type { CapabilityItem } from '@velmora/core/settings/project/roles/role-requests';
import type { SiteTables } from '../../kit/feature';
import { found, refusal } from '../../kit/refusal';
import { NOT_ALLOWED } from '../../shared/permission/rights';
import {
  holdsCapability,
  isProjectMember,
  type ProjectCapability,
  type ProjectRow,
} from '../../shared/projects';

const PEOPLE = { group: 'people', group_label: '成員與資料' };
const AUTOMATION = { group: 'automation', group_label: 'AI 與自動化' };

/**
 * The type ties each value to a ProjectCapability, so an unknown one does not compile.
 */
export const CAPABILITIES: (CapabilityItem & { value: ProjectCapability })[] = [
  { value: 'members', label: '管理成員', help: '邀請和移除成員，並調整他們的角色。', ...PEOPLE },
  { value: 'profile', label: '編輯專案資料', help: '修改專案的名稱和自動加入的網域。', ...PEOPLE },
  { value: 'ai_agent', label: '設定 AI Agent', help: '修改專案指示。', ...AUTOMATION },
  { value: 'automation', label: '管理自動化設定', help: '調整工作流的用量上限。', ...AUTOMATION },
];

/**
 * Returns the project, or ends the request with a 404 for anybody but a member, so that nobody else learns whether it
 * exists.
 */
export function projectOf(tables: SiteTables, personId: string, projectId: string): ProjectRow {
  const project = tables.projects.get(projectId);
  // The chain gives the project only to a member and only while deletedAt is unset; otherwise it
  // gives a falsy value, which found turns into the refusal.
  return found(
    isProjectMember(tables, personId, projectId) && !project?.deletedAt && project,
    '找不到這個專案。',
  );
}

export function requireCapability(
  tables: SiteTables,
  personId: string,
  projectId: string,
  capability: ProjectCapability,
): ProjectRow {
  // Comes before the capability check, so a non-member gets the 404 and not a 403 that would
  // reveal the project.
  const project = projectOf(tables, personId, projectId);
  if (!holdsCapability(tables, personId, projectId, capability)) throw refusal(403, NOT_ALLOWED);
  return project;
}
