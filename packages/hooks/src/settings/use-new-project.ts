import { keepPreviousData, useMutation, useQuery } from '@tanstack/react-query';
import {
  createProject,
  joinProject,
  searchProjects,
  type NewProjectOutcome,
} from '@velmora/core/settings/new-project-requests';
import { useHttpClient } from '../http/http-client-context';

/** The two ways into a new project: build one, or search for one and join it. */
export function useNewProject(query: string, searchEnabled: boolean) {
  const http = useHttpClient();
  return {
    /** The last hits stay while new words are searched. */
    search: useQuery({
      queryKey: ['settings', 'project-search', query],
      queryFn: () => searchProjects(http, query),
      enabled: searchEnabled,
      placeholderData: keepPreviousData,
    }),
    build: useMutation({
      mutationFn: async (name: string): Promise<NewProjectOutcome> => ({
        kind: 'built',
        project: await createProject(http, name),
      }),
    }),
    join: useMutation({
      mutationFn: async (id: string): Promise<NewProjectOutcome> => {
        const { result, project } = await joinProject(http, id);
        return { kind: result, project };
      },
    }),
  };
}
