import * as v from 'valibot';
import { callAt, endpoint, rowsOf, type AnswerOf } from '../http/endpoint';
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

/** Only a site builds these paths. The client asks at the addresses that a thing's own answer hands over. */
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

/** `callAt` takes only the method and the shapes from these. */
const ANY = permissionEndpointsUnder('…');

export type CandidatesAnswer = AnswerOf<typeof ANY.candidates>;

export interface GranteeReads {
  readCandidates(address: string): Promise<CandidatesAnswer>;
  /** The one registered person with that whole email, or null. */
  findPerson(address: string, email: string): Promise<NamedPerson | null>;
}

export interface PermissionReads extends GranteeReads {
  readPermissions(): Promise<PermissionAnswer>;
}

/** The reads of a form that shows one row after another. */
export interface FormPermissionReads extends GranteeReads {
  readPermissions(address: string): Promise<PermissionAnswer>;
}

export const readPermissions = (http: HttpClient, address: string) => callAt(http, ANY.read, address);

export const readCandidates = (http: HttpClient, address: string) => callAt(http, ANY.candidates, address);

export const readPerson = (http: HttpClient, address: string, email: string) =>
  callAt(http, ANY.person, address, { query: { email } });

/** Saves at the address that was read. A kind of thing may add keys of its own to the body. */
export const savePermissions = <Body extends PermissionFields>(
  http: HttpClient,
  address: string,
  body: Body,
) => callAt(http, ANY.save, address, { body: { ...body } as PermissionFields & Record<string, unknown> });

export const formPermissionReadsOver = (http: HttpClient): FormPermissionReads => ({
  readPermissions: (address) => readPermissions(http, address),
  readCandidates: (address) => readCandidates(http, address),
  findPerson: (address, email) => readPerson(http, address, email),
});

export const permissionReadsAt = (http: HttpClient, address: string): PermissionReads =>
  readsAtAddressOf(formPermissionReadsOver(http), () => address);

/** The reads of a kind of thing that adds fields of its own to the answer. Each read hands them to `setFields`. */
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

/** The reads of a list row, whose 編輯 call may carry its permission address. */
export const permissionReadsOf = (
  http: HttpClient,
  editCall: { values?: Record<string, unknown> | null },
): PermissionReads => readsAtAddressOf(formPermissionReadsOver(http), () => editCall.values?.permissions);

/** Asks for the address at each read. Without one the read fails before any request. */
export const readsAtAddressOf = (reads: FormPermissionReads, addressNow: () => unknown): PermissionReads => ({
  ...reads,
  async readPermissions() {
    const address = addressNow();
    if (!isFilledText(address)) throw new Error('This row carries no permission address.');
    return reads.readPermissions(address);
  },
});
