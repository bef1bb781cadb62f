import type { QueryClient } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  createRole,
  deleteRole,
  type ProjectRole,
  type RoleEdits,
  type RoleListAnswer,
  updateRole,
} from '@velmora/core/settings/project/roles/role-requests';
import { changeCached } from '../../../http/change-cached';
import { rereadIfMissing } from '../reread-if-missing';
import { rolesKey } from './roles-query';

export interface RoleCardSave {
  /** Empty until the role was created. */
  roleId: string;
  /** The same for all attempts to create the role, so that it is created once. */
  clientKey: string;
  patch: Partial<RoleEdits>;
  /** The permissions that were added or removed since the last save. */
  changedCapabilities: string[];
  /** The values of the card, which are needed for creating the role. */
  drafts: RoleEdits;
}

export interface RoleWritesParts {
  http: HttpClient;
  cache: QueryClient;
  projectId: string;
}

/** Saves the role cards of one project. */
export const roleSavesTo =
  ({ http, cache, projectId }: RoleWritesParts) =>
  async ({ roleId, clientKey, patch, changedCapabilities, drafts }: RoleCardSave): Promise<ProjectRole> => {
    const save = roleId
      ? updateRole(http, projectId, roleId, {
          ...patch,
          ...(patch.capabilities && { changed_capabilities: changedCapabilities }),
        })
      : createRole(http, projectId, { ...drafts, ...patch }, clientKey);
    const saved = await rereadIfMissing(cache, projectId, save);
    changeRows({ cache, projectId }, (rows) =>
      rows.some(({ id }) => id === saved.id)
        ? rows.map((row) => (row.id === saved.id ? saved : row))
        : [...rows, saved],
    );
    return saved;
  };

export const roleDeleteOn =
  ({ http, cache, projectId }: RoleWritesParts) =>
  async ({ id }: ProjectRole, deleteStrandedViews: boolean): Promise<void> => {
    await rereadIfMissing(cache, projectId, deleteRole(http, projectId, id, deleteStrandedViews));
    changeRows({ cache, projectId }, (rows) => rows.filter((row) => row.id !== id));
  };

const changeRows = (
  { cache, projectId }: Pick<RoleWritesParts, 'cache' | 'projectId'>,
  change: (rows: ProjectRole[]) => ProjectRole[],
) =>
  changeCached<RoleListAnswer>(cache, rolesKey(projectId), (held) => ({ ...held, data: change(held.data) }));
