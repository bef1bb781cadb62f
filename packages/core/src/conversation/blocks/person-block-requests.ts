/*
 * Defines the requests that block a person, list the blocked people and lift a block, all under
 * one path. Each function sends one of them through the given client and catches no error, so a
 * failed call reaches the caller.
 */
import * as v from 'valibot';
import { call, endpoint, idAsText, rowsOf } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { MESSAGE_API_PATH } from '../message-api-path';

const BLOCKS_PATH = `${MESSAGE_API_PATH}/blocks` as const;

/**
 * A missing or null picture becomes null, so readers of `BlockedPerson` have one empty case to
 * handle and never undefined.
 */
const blockedPersonShape = v.object({
  user_id: idAsText,
  name: v.string(),
  avatarUrl: v.nullish(v.string(), null),
});
export type BlockedPerson = v.InferOutput<typeof blockedPersonShape>;

export const blockEndpoints = {
  block: endpoint({
    method: 'POST',
    path: BLOCKS_PATH,
    body: v.object({ user_id: v.string() }),
    whenLost: 'again',
    does: 'act',
    answer: v.unknown(),
  }),
  list: endpoint({
    method: 'GET',
    path: BLOCKS_PATH,
    answer: v.object({ data: rowsOf(blockedPersonShape) }),
  }),
  unblock: endpoint({ method: 'DELETE', path: `${BLOCKS_PATH}/:userId`, whenLost: 'again', answer: 'none' }),
};

/** The response is not used: the block reaches all devices of the person by the sync. */
export async function blockPerson(http: HttpClient, userId: string): Promise<void> {
  // The endpoint's answer shape is `v.unknown()`, so no particular response body is required.
  await call(http, blockEndpoints.block, { body: { user_id: userId } });
}

/** The most recently blocked person comes first. */
export async function readBlockedPeople(http: HttpClient): Promise<BlockedPerson[]> {
  return (await call(http, blockEndpoints.list)).data;
}

export const unblockPerson = (http: HttpClient, userId: string): Promise<void> =>
  call(http, blockEndpoints.unblock, { params: { userId } });
