import type {
  Grant,
  GranteeKind,
  PermissionOption,
  PermissionAnswer,
} from '@velmora/core/permission/permission-answer';

export const PERMISSION_OPTIONS: PermissionOption[] = [
  { value: 'edit', label: '編輯', includes: ['view'] },
  { value: 'delete', label: '刪除', includes: ['view'] },
  { value: 'view', label: '檢視' },
];

export const GRANTEE_KINDS: GranteeKind[] = [
  { value: 'user', label: '專案成員' },
  { value: 'members', label: '所有專案成員', under: 'user' },
  { value: 'agent', label: 'AI Agent' },
  { value: 'role', label: '專案角色' },
  { value: 'project_agents', label: '所有專案 AI Agent', under: 'agent' },
  { value: 'private_agents', label: '所有私人 AI Agent', under: 'agent', follows_owner: true },
  { value: 'workflow', label: '工作流' },
];

export const grantOf = (kind: string, id: string, name = id, words = ['view']): Grant => ({
  kind,
  id,
  name,
  words,
});

/** The permissions of something that 林怡君 owns in the project "atrium", as the site sends them to her. */
export function permissionAnswerWith(more: Partial<PermissionAnswer> = {}): PermissionAnswer {
  const place = { value: 'atrium', label: '中庭改造', candidates: '/candidates/atrium' };
  return {
    owner: { id: 'lin', name: '林怡君' },
    place,
    places: [{ value: 'private', label: '私人', private: true, candidates: '/candidates/private' }, place],
    grants: [],
    may_manage: true,
    may_change_owner: true,
    may_change_place: true,
    words: PERMISSION_OPTIONS,
    kinds: GRANTEE_KINDS,
    candidates: place.candidates,
    people: '/people',
    ...more,
  };
}
