import { keepPreviousData, queryOptions, useMutation, useQuery } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  createProject,
  joinProject,
  searchProjects,
  type NewProjectOutcome,
} from '@velmora/core/settings/new-project-requests';
import { useHttpClient } from '../http/http-client-context';

/** While a new search is running, the previous results stay visible. */
export const projectSearchQuery = (http: HttpClient, words: string, enabled: boolean) =>
  queryOptions({
    queryKey: ['settings', 'project-search', words],
    queryFn: () => searchProjects(http, words),
    enabled,
    placeholderData: keepPreviousData,
  });

export const buildProject = async (http: HttpClient, name: string): Promise<NewProjectOutcome> => ({
  kind: 'built',
  project: await createProject(http, name),
});

export async function joinToOutcome(http: HttpClient, id: string): Promise<NewProjectOutcome> {
  const { result, project } = await joinProject(http, id);
  return { kind: result, project };
}

/** The two ways to get a new project: creating one, or searching for one and joining it. */
export function useNewProject(query: string, searchEnabled: boolean) {
  const http = useHttpClient();
  return {
    search: useQuery(projectSearchQuery(http, query, searchEnabled)),
    build: useMutation({ mutationFn: (name: string) => buildProject(http, name) }),
    join: useMutation({ mutationFn: (id: string) => joinToOutcome(http, id) }),
  };
}
