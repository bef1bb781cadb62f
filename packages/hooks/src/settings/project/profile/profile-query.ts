import { type QueryClient, queryOptions, useQuery, useQueryClient } from '@tanstack/react-query';
import { changedFields } from '@velmora/core/form/changed-fields';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { ProjectProfileForm } from '@velmora/core/settings/project/profile/profile-form';
import {
  type ProjectProfile,
  readProjectProfile,
  updateProjectCode,
  updateProjectProfile,
} from '@velmora/core/settings/project/profile/profile-requests';
import { useState } from 'react';
import { replaceCached } from '../../../http/change-cached';
import { useHttpClient } from '../../../http/http-client-context';
import { rereadIfMissing } from '../reread-if-missing';

export const projectProfileKey = (projectId: string) => ['settings', 'project-profile', projectId] as const;

export const projectProfileQuery = (http: Pick<HttpClient, 'json'>, projectId: string) =>
  queryOptions({
    queryKey: projectProfileKey(projectId),
    queryFn: () => readProjectProfile(http, projectId),
  });

export const useProjectProfile = (projectId: string) =>
  useQuery(projectProfileQuery(useHttpClient(), projectId));

export interface ProjectProfileSavesParts {
  http: Pick<HttpClient, 'json'>;
  cache: QueryClient;
  projectId: string;
}

/**
 * Each save resolves to the profile in the response. It is also put into the cache, which the heading of the project
 * uses.
 */
export function createProjectProfileSaves({ http, cache, projectId }: ProjectProfileSavesParts) {
  async function keep(save: Promise<ProjectProfile>): Promise<ProjectProfile> {
    const profile = await rereadIfMissing(cache, projectId, save);
    await replaceCached(cache, projectProfileQuery(http, projectId).queryKey, profile);
    return profile;
  }

  return {
    async saveProfile({ name, emailDomain, opened }: ProjectProfileForm): Promise<ProjectProfile> {
      // Only changed values are sent. Otherwise a domain that another window has removed would let people in again, and
      // a new name would be reverted.
      const change = changedFields({ name: name.trim(), email_domain: emailDomain.trim() || null }, opened);
      return keep(updateProjectProfile(http, projectId, change));
    },
    saveCode: (code: string) => keep(updateProjectCode(http, projectId, code.trim())),
    /** In place of the save of an unchanged code, because another window may have saved a new one. */
    readCode: () => keep(readProjectProfile(http, projectId)),
  };
}

export function useProjectProfileSaves(projectId: string) {
  const http = useHttpClient();
  const cache = useQueryClient();
  return useState(() => createProjectProfileSaves({ http, cache, projectId }))[0];
}
