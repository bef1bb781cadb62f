import type { QueryClient } from '@tanstack/react-query';
import { makeOnce, type MakeTries } from '@velmora/core/http/find-new';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  createRole,
  deleteRole,
  type ProjectRole,
  readRoles,
  type RoleEdits,
  type RoleListAnswer,
  updateRole,
} from '@velmora/core/settings/project/roles/role-requests';
import { withChanges } from '@velmora/core/settings/project/with-changes';
import { changeCached } from '../../../http/change-cached';
import { rereadIfMissing } from '../reread-if-missing';
import { rolesKey } from './roles-query';

export interface RoleCardSave {
  /** Empty until the role was created. */
  roleId: string;
  patch: Partial<RoleEdits>;
  /** The name that the site had before the edit. Null if nobody knows. */
  nameBefore: string | null;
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

/** Saves one role card. */
export const roleSavesTo = ({ http, cache, projectId }: RoleWritesParts) => {
  const tries: MakeTries<ProjectRole> = {};
  const create = (edits: RoleEdits) =>
    makeOnce(
      tries,
      () => createRole(http, projectId, edits),
      ({ id }) => updateRole(http, projectId, id, edits),
    );
  return async ({
    roleId,
    patch,
    nameBefore,
    changedCapabilities,
    drafts,
  }: RoleCardSave): Promise<ProjectRole> => {
    /** Keeps what others have changed since the card was opened. */
    const overNewest = async () => {
      const newest = (await readRoles(http, projectId)).data.find(({ id }) => id === roleId);
      if (!newest) return patch;
      const { name, capabilities } = patch;
      return {
        // A name that was typed and taken back is no change.
        ...(name !== undefined && { name: name.trim() === nameBefore ? newest.name : name }),
        ...(capabilities && {
          capabilities: withChanges(newest.capabilities, capabilities, changedCapabilities),
        }),
      };
    };
    const save = roleId ? updateRole(http, projectId, roleId, overNewest) : create({ ...drafts, ...patch });
    const saved = await rereadIfMissing(cache, projectId, save);
    changeRows({ cache, projectId }, (rows) =>
      rows.some(({ id }) => id === saved.id)
        ? rows.map((row) => (row.id === saved.id ? saved : row))
        : [...rows, saved],
    );
    return saved;
  };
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
