/*
 * Searches for projects, creates them, asks to join them and lists the person's unanswered join
 * requests. Valibot shapes describe each answer, and the exported types are derived from them.
 * Creating a project also passes a look function that searches the person's own project list for
 * the new name, since the id is not known beforehand.
 */
import * as v from 'valibot';
import { call, endpoint, idAsText, rowsOf } from '../http/endpoint';
import { lookInList } from '../http/find-new';
import type { HttpClient } from '../http/http-client';
import { readListRows } from '../list-table/look-in-list-table';
import { PROJECT_LIST_ADDRESS } from './project-list-address';
import { isSameText } from '../text/same-text';

type Http = Pick<HttpClient, 'json'>;

export const namedProjectShape = v.object({ id: idAsText, name: v.string() });

/**
 * Extends the named project by spreading its entries, so both shapes keep the same id and name
 * rules. Without a valid instantJoin the hit counts as needing the owner's consent, the more
 * cautious reading.
 */
const searchHitShape = v.object({
  ...namedProjectShape.entries,
  /** Whether the person can join without waiting for the owner. */
  instantJoin: v.fallback(v.boolean(), false),
});
const joinAnswerShape = v.object({
  result: v.picklist(['joined', 'requested', 'already-member']),
  project: namedProjectShape,
});
const joinRequestShape = v.object({ projectName: v.string() });

export type ProjectSearchHit = v.InferOutput<typeof searchHitShape>;
export type JoinProjectAnswer = v.InferOutput<typeof joinAnswerShape>;
/** The person's own request to join a project, which its owner has not answered yet. */
export type MyJoinRequest = v.InferOutput<typeof joinRequestShape>;

/** The result of creating or joining a project. */
export interface NewProjectOutcome {
  /**
   * Adds "built" to the three join results, so one type covers both ways to get a project. Only
   * "requested" means that the project cannot be opened yet.
   */
  kind: 'built' | JoinProjectAnswer['result'];
  project: v.InferOutput<typeof namedProjectShape>;
}

export interface MyJoinRequests {
  requests: MyJoinRequest[];
  /** The domain of the person's email address. */
  emailDomain: string;
}

export const MY_JOIN_REQUESTS = '/project/api/my-join-requests';
const PROJECTS = '/project/api/projects';

/**
 * The email domain sits beside the rows in the answer and falls back to empty text, so callers
 * must expect a person without a known domain.
 */
export const myJoinRequestsEndpoint = endpoint({
  method: 'GET',
  path: MY_JOIN_REQUESTS,
  answer: v.object({ data: rowsOf(joinRequestShape), emailDomain: v.fallback(v.string(), '') }),
});

export const projectEndpoints = {
  find: endpoint({
    method: 'GET',
    path: `${PROJECTS}/search`,
    query: v.object({ q: v.string() }),
    answer: v.object({ data: rowsOf(searchHitShape) }),
  }),
  add: endpoint({
    method: 'POST',
    path: PROJECTS,
    body: v.object({ name: v.string() }),
    whenLost: 'if-missing',
    answer: namedProjectShape,
  }),
  askToJoin: endpoint({
    method: 'POST',
    path: `${PROJECTS}/join`,
    body: v.object({ project_id: v.string() }),
    whenLost: 'again',
    does: 'act',
    answer: joinAnswerShape,
  }),
};

/**
 * Renames the site's "data" to "requests"; the domain is passed on unchanged.
 */
export async function readMyJoinRequests(http: Http): Promise<MyJoinRequests> {
  const { data, emailDomain } = await call(http, myJoinRequestsEndpoint);
  return { requests: data, emailDomain };
}

/** All projects whose name contains the text. */
export const searchProjects = async (http: Http, words: string): Promise<ProjectSearchHit[]> =>
  (await call(http, projectEndpoints.find, { query: { q: words } })).data;

export async function createProject(http: HttpClient, name: string) {
  const look = lookInList(projectEndpoints.add, {
    // The name is handed to the list read as well, but isSent still compares each row, because a
    // search for "Design" could also bring up "Design 2".
    read: () => readListRows(http, PROJECT_LIST_ADDRESS, name),
    isSent: (row) => isSameText(row.name, name),
    // Rebuilds the answer that the POST would have given. The id is turned into text to match
    // namedProjectShape, and the name is the one that was asked for.
    answerOf: ({ id }) => ({ id: String(id), name }),
  });
  return call(http, projectEndpoints.add, { body: { name }, look });
}

/**
 * Success does not mean membership: the caller must check the result, which may be "requested".
 */
export const joinProject = (http: Http, id: string) =>
  call(http, projectEndpoints.askToJoin, { body: { project_id: id } });
