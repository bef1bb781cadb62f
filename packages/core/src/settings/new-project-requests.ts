import type { HttpClient } from '../http/http-client';

type Http = Pick<HttpClient, 'json'>;

interface NamedProject {
  id: string;
  name: string;
}

export interface ProjectSearchHit extends NamedProject {
  /** A join lets the person in at once, without the owner. */
  instantJoin: boolean;
}

export interface JoinProjectAnswer {
  result: 'joined' | 'requested' | 'already-member';
  project: NamedProject;
}

/** What a build or a join did. */
export interface NewProjectOutcome {
  kind: 'built' | JoinProjectAnswer['result'];
  project: NamedProject;
}

/** A request of the person that waits for the project's owner. */
export interface MyJoinRequest {
  projectName: string;
}

export interface MyJoinRequests {
  requests: MyJoinRequest[];
  /** That of the person's own email. */
  emailDomain: string;
}

export const MY_JOIN_REQUESTS = '/project/api/my-join-requests';
const PROJECTS = '/project/api/projects';

export async function readMyJoinRequests(http: Http): Promise<MyJoinRequests> {
  const { data, emailDomain } = await http.json<{ data: MyJoinRequest[]; emailDomain: string }>(
    MY_JOIN_REQUESTS,
  );
  return { requests: data, emailDomain };
}

/** Every project whose name holds the words. */
export async function searchProjects(http: Http, words: string): Promise<ProjectSearchHit[]> {
  const query = new URLSearchParams({ q: words });
  const { data } = await http.json<{ data: ProjectSearchHit[] }>(`${PROJECTS}/search?${query}`);
  return data;
}

export const createProject = (http: Http, name: string) =>
  http.json<NamedProject>(PROJECTS, { method: 'POST', json: { name } });

export const joinProject = (http: Http, id: string) =>
  http.json<JoinProjectAnswer>(`${PROJECTS}/join`, { method: 'POST', json: { project_id: id } });
