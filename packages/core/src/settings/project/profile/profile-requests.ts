/*
 * Reads, changes and deletes the profile of one project over HTTP. The read and both changes are
 * parsed with one shape, so a change resolves to a full profile just like a read. Fields other
 * than the name fall back to null or false when they are missing or malformed, whereas a bad name
 * makes the parse fail.
 */
import * as v from 'valibot';
import { call, endpoint } from '../../../http/endpoint';
import type { HttpClient } from '../../../http/http-client';

/**
 * A permission that is missing or not a boolean counts as not granted.
 */
const flag = v.fallback(v.boolean(), false);
const profileShape = v.object({
  name: v.string(),
  /** People who sign up with a verified address of this domain join the project automatically. */
  email_domain: v.fallback(v.nullable(v.string()), null),
  project_code: v.fallback(v.nullable(v.string()), null),
  can_edit: flag,
  can_edit_code: flag,
  can_leave: flag,
  can_delete: flag,
});

export type ProjectProfile = v.InferOutput<typeof profileShape>;

const BASE = '/project/:project/api';

export const profileEndpoints = {
  read: endpoint({ method: 'GET', path: `${BASE}/profile`, answer: profileShape }),
  change: endpoint({
    method: 'PATCH',
    path: `${BASE}/profile`,
    body: v.object({ name: v.string(), email_domain: v.nullable(v.string()) }),
    whenLost: 'again',
    answer: profileShape,
  }),
  changeCode: endpoint({
    method: 'PATCH',
    path: `${BASE}/code`,
    body: v.object({ project_code: v.string() }),
    whenLost: 'again',
    answer: profileShape,
  }),
  remove: endpoint({ method: 'DELETE', path: BASE, whenLost: 'again', answer: 'none' }),
};

type Http = Pick<HttpClient, 'json'>;

export const readProjectProfile = (http: Http, project: string): Promise<ProjectProfile> =>
  call(http, profileEndpoints.read, { params: { project } });

export function updateProjectProfile(
  http: Http,
  project: string,
  change: Partial<v.InferInput<typeof profileEndpoints.change.body>>,
): Promise<ProjectProfile> {
  // The endpoint wants both fields, so a partial change is completed from a fresh read of the
  // profile. The spread comes last so that the caller's values win: { name: 'B' } sends 'B' with
  // the domain just read, while { email_domain: null } clears the domain and keeps the name.
  const body = async () => {
    const { name, email_domain } = await readProjectProfile(http, project);
    return { name, email_domain, ...change };
  };
  return call(http, profileEndpoints.change, { params: { project }, body });
}

export const updateProjectCode = (http: Http, project: string, code: string): Promise<ProjectProfile> =>
  call(http, profileEndpoints.changeCode, { params: { project }, body: { project_code: code } });

export const deleteProject = (http: Pick<HttpClient, 'send'>, project: string): Promise<void> =>
  call(http, profileEndpoints.remove, { params: { project } });
