/*
 * Reads the places for new variables, and creates and updates variables. Both writing requests
 * also get a `look` function that reads the variable list, so the list can show whether a change
 * is already in place. An update follows one of two paths: with a version it sends the form's
 * texts and that version, and without one it lays the changes over the newest texts of the row.
 */
import * as v from 'valibot';
import { changesOverNewest } from '../../form/changes-over-newest';
import { call, callAt, endpoint, rowsOf } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { listAddress } from '../../list-table/list-requests';
import { lookInListTable, readRowValues } from '../../list-table/look-in-list-table';
import { holdsValues } from '../../value/holds-values';
import { type VariableEdit, variableTextsOf } from './variable-draft';

export const VARIABLE_LIST_ADDRESS = listAddress('/settings/api/variables');
export const VARIABLES_ADDRESS = '/variable/api/variables';
export const PLACES_ADDRESS = '/variable/api/places';

const placeShape = v.object({ value: v.string(), label: v.string() });

export const variableEndpoints = {
  /** The places to which a new variable can be added. */
  places: endpoint({ method: 'GET', path: PLACES_ADDRESS, answer: v.object({ data: rowsOf(placeShape) }) }),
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

export type VariablePlace = v.InferOutput<typeof placeShape>;
export type NewVariablePayload = v.InferInput<typeof variableEndpoints.create.body>;
export type VariableTexts = Pick<NewVariablePayload, 'name' | 'value'>;

export const readVariablePlaces = (http: HttpClient) => call(http, variableEndpoints.places);

export async function createVariable(http: HttpClient, body: NewVariablePayload): Promise<void> {
  // The new variable has no row address yet, so it is looked up by its name.
  const look = lookInListTable(http, variableEndpoints.create, VARIABLE_LIST_ADDRESS, body.name);
  return call(http, variableEndpoints.create, { body, look });
}

/** Saves what was changed in the form. The request always has both texts. */
export function updateVariable(
  http: HttpClient,
  { address, version, ...before }: VariableEdit,
  changed: VariableTexts,
): Promise<void> {
  // The row is found by its edit action and address. If the list has no such row, the texts from
  // the opened form are used instead.
  const read = async () => {
    const values = await readRowValues(http, VARIABLE_LIST_ADDRESS, { key: 'edit', url: address });
    return values ? variableTextsOf(values) : before;
  };
  const overNewest = changesOverNewest<VariableTexts, VariableTexts>({
    before,
    changed,
    read,
    // The changes come last and therefore win. With a newest name `b`, a newest value `1` and a
    // changed value `5`, the body has the name `b` and the value `5`.
    bodyOf: (changes, newest) => ({ ...newest, ...changes }),
  });
  // A null version must not reach the body, because its shape accepts a string or no version at
  // all.
  return callAt(http, variableEndpoints.update, address, {
    // With the version, the site itself refuses to replace what somebody else has changed.
    body: version === null ? overNewest : { ...changed, version },
    // Reads the row again at the time of the call, so the comparison with `changed` does not use
    // old texts.
    look: async () => holdsValues(await read(), changed),
  });
}
