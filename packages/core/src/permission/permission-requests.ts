import * as v from 'valibot';
import { callAt, endpoint, rowsOf, type AnswerOf, type Fresh } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import { isFilledText } from '../text/is-filled-text';
import {
  candidateShape,
  granteeKindShape,
  permissionAnswerShape,
  permissionFieldsShape,
  personShape,
  type NamedPerson,
  type PermissionAnswer,
  type PermissionFields,
} from './permission-answer';

/** The client uses these paths only for documents. For other items it uses the addresses in their data. */
export const permissionEndpointsUnder = <Base extends string>(base: Base) => ({
  read: endpoint({ method: 'GET', path: `${base}/permissions` as const, answer: permissionAnswerShape }),
  save: endpoint({
    method: 'PUT',
    path: `${base}/permissions` as const,
    body: v.looseObject(permissionFieldsShape.entries),
    whenLost: 'again',
    answer: 'none',
  }),
  candidates: endpoint({
    method: 'GET',
    path: `${base}/permissions/candidates/:place` as const,
    answer: v.object({ kinds: v.array(granteeKindShape), candidates: rowsOf(candidateShape) }),
  }),
  person: endpoint({
    method: 'GET',
    path: `${base}/permissions/people` as const,
    query: v.object({ email: v.string() }),
    answer: v.nullish(personShape, null),
  }),
});

/** `callAt` uses only the methods and the shapes of these endpoints. */
const permissionEndpoints = permissionEndpointsUnder('…');

export type CandidatesAnswer = AnswerOf<typeof permissionEndpoints.candidates>;

export interface GranteeReads {
  readCandidates(address: string): Promise<CandidatesAnswer>;
  /** Finds a registered person by their complete email address. Null if there is none. */
  findPerson(address: string, email: string): Promise<NamedPerson | null>;
}

export interface PermissionReads extends GranteeReads {
  readPermissions(): Promise<PermissionAnswer>;
}

/** For a form that shows different rows one after the other. */
export interface FormPermissionReads extends GranteeReads {
  readPermissions(address: string): Promise<PermissionAnswer>;
}

export const readPermissions = (http: HttpClient, address: string) =>
  callAt(http, permissionEndpoints.read, address);

export const readCandidates = (http: HttpClient, address: string) =>
  callAt(http, permissionEndpoints.candidates, address);

export const readPerson = (http: HttpClient, address: string, email: string) =>
  callAt(http, permissionEndpoints.person, address, { query: { email } });

/** Saves to the address from which the permissions were read. Some items have additional fields. */
export const savePermissions = (
  http: HttpClient,
  address: string,
  body: Fresh<PermissionFields & { follows?: boolean }>,
) => callAt(http, permissionEndpoints.save, address, { body: body as Fresh<Record<string, unknown>> });

export const formPermissionReadsOver = (http: HttpClient): FormPermissionReads => ({
  readPermissions: (address) => readPermissions(http, address),
  readCandidates: (address) => readCandidates(http, address),
  findPerson: (address, email) => readPerson(http, address, email),
});

export const permissionReadsAt = (http: HttpClient, address: string): PermissionReads =>
  readsAtAddressOf(formPermissionReadsOver(http), () => address);

/** For items with additional fields in the response. `setFields` is called with them after each read. */
export function permissionReadsWith<Fields>(
  http: HttpClient,
  address: string,
  fieldsShape: v.GenericSchema<unknown, Fields>,
  setFields: (fields: Fields) => void,
): PermissionReads {
  const reads = permissionReadsAt(http, address);
  return {
    ...reads,
    async readPermissions() {
      const answer = await reads.readPermissions();
      setFields(v.parse(fieldsShape, answer));
      return answer;
    },
  };
}

/** The reads for a row of a list. The address is in the values of its action 編輯. */
export const permissionReadsOf = (
  http: HttpClient,
  editCall: { values?: Record<string, unknown> | null },
): PermissionReads => readsAtAddressOf(formPermissionReadsOver(http), () => editCall.values?.permissions);

/** Calls `addressNow` for each read. The read fails without a request if there is no address. */
export const readsAtAddressOf = (reads: FormPermissionReads, addressNow: () => unknown): PermissionReads => ({
  ...reads,
  async readPermissions() {
    const address = addressNow();
    if (!isFilledText(address)) throw new Error('This row carries no permission address.');
    return reads.readPermissions(address);
  },
});
