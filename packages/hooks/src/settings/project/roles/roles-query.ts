import { queryOptions, useQuery } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import { readRoles } from '@velmora/core/settings/project/roles/role-requests';
import { useHttpClient } from '../../../http/http-client-context';

export const rolesKey = (projectId: string) => ['settings', 'project-roles', projectId] as const;

export const rolesQuery = (http: Pick<HttpClient, 'json'>, projectId: string) =>
  queryOptions({ queryKey: rolesKey(projectId), queryFn: () => readRoles(http, projectId) });

export const useRoles = (projectId: string) => useQuery(rolesQuery(useHttpClient(), projectId));
