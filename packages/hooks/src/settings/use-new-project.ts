import { keepPreviousData, queryOptions, useMutation, useQuery } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  createProject,
  joinProject,
  searchProjects,
  type NewProjectOutcome,
} from '@velmora/core/settings/new-project-requests';
import { useState } from 'react';
import { useHttpClient } from '../http/http-client-context';

/** The last hits stay while new words are searched. */
export const projectSearchQuery = (http: HttpClient, words: string, enabled: boolean) =>
  queryOptions({
    queryKey: ['settings', 'project-search', words],
    queryFn: () => searchProjects(http, words),
    enabled,
    placeholderData: keepPreviousData,
  });

/** Tries that follow a failed one use its key, so that a project whose response was lost is not made again. */
export function createProjectBuild(http: HttpClient) {
  let clientKey = crypto.randomUUID();
  return async (name: string): Promise<NewProjectOutcome> => {
    const project = await createProject(http, name, clientKey);
    clientKey = crypto.randomUUID();
    return { kind: 'built', project };
  };
}

export async function joinToOutcome(http: HttpClient, id: string): Promise<NewProjectOutcome> {
  const { result, project } = await joinProject(http, id);
  return { kind: result, project };
}

/** The two ways into a new project: build one, or search for one and join it. */
export function useNewProject(query: string, searchEnabled: boolean) {
  const http = useHttpClient();
  const [build] = useState(() => createProjectBuild(http));
  return {
    search: useQuery(projectSearchQuery(http, query, searchEnabled)),
    build: useMutation({ mutationFn: build }),
    join: useMutation({ mutationFn: (id: string) => joinToOutcome(http, id) }),
  };
}
