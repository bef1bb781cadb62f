/*
 * Describes a searchable table of projects and fills it for the person who asks. The keys in each
 * row match the column keys in the plan, and members stays a number to suit its column type.
 */
import { PROJECT_LIST_ADDRESS } from '@velmora/core/settings/project-list-address';
import { projectIdsOf } from '../../shared/projects';
import { serveList } from '../../shared/serve-list';

/** The list of the projects in which the person is a member. */
export const projectListRoute = serveList(PROJECT_LIST_ADDRESS, {
  plan: {
    columns: [
      { key: 'name', label: '名稱', sortable: true },
      { key: 'roles', label: '我的角色' },
      { key: 'members', label: '成員', type: 'number', sortable: true },
    ],
    search: { placeholder: '搜尋專案' },
    empty_text: '還沒有專案。',
    title_key: 'name',
    default_order: 'name',
  },
  // The roles are only the person's own, joined into one text that is empty when they hold none.
  // With the seed of 週末市集, lin's row shows 擁有者 and 3 members. The `!` relies on projectIdsOf
  // giving only ids that have a project row.
  rows: (person, { tables }) =>
    [...projectIdsOf(tables, person.id)].map((projectId) => ({
      id: projectId,
      name: tables.projects.get(projectId)!.name,
      roles: tables.projectRoles
        .where({ projectId })
        .filter(({ personIds }) => personIds.includes(person.id))
        .map(({ name }) => name)
        .join('、'),
      members: tables.projectMembers.where({ projectId }).length,
    })),
});
