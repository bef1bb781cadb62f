import * as v from 'valibot';
import { type AnswerOf, call, callAt, endpoint, rowsOf } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { listAddress } from '../../list-table/list-requests';
import { lookInListTable } from '../../list-table/look-in-list-table';

export const VARIABLE_LIST_ADDRESS = listAddress('/settings/api/variables');
export const VARIABLES_ADDRESS = '/variable/api/variables';
export const PLACES_ADDRESS = '/variable/api/places';

const place = v.object({ value: v.string(), label: v.string() });

export const variableEndpoints = {
  /** The places to which a new variable can be added. */
  places: endpoint({ method: 'GET', path: PLACES_ADDRESS, answer: v.object({ data: rowsOf(place) }) }),
  create: endpoint({
    method: 'POST',
    path: VARIABLES_ADDRESS,
    body: v.object({ place: v.string(), name: v.string(), value: v.string() }),
    whenLost: 'if-missing',
    answer: 'none',
  }),
  /** The address comes from the row of the list. */
  update: endpoint({
    method: 'PATCH',
    path: `${VARIABLES_ADDRESS}/:id`,
    body: v.object({ name: v.string(), value: v.string(), version: v.optional(v.string()) }),
    whenLost: 'again',
    answer: 'none',
  }),
};

export type VariablePlace = v.InferOutput<typeof place>;
export type VariablePlaces = AnswerOf<typeof variableEndpoints.places>;
export type NewVariablePayload = v.InferInput<typeof variableEndpoints.create.body>;
export type VariableChangePayload = v.InferInput<typeof variableEndpoints.update.body>;

export const readVariablePlaces = (http: HttpClient) => call(http, variableEndpoints.places);

export async function createVariable(http: HttpClient, body: NewVariablePayload): Promise<void> {
  const look = lookInListTable(http, variableEndpoints.create, VARIABLE_LIST_ADDRESS, body.name);
  return call(http, variableEndpoints.create, { body, look });
}

export const updateVariable = (http: HttpClient, address: string, body: VariableChangePayload) =>
  callAt(http, variableEndpoints.update, address, { body });
