/*
 * Serves Variables to people and to workflows: the routes list, create, change and delete them,
 * and variablesOf hands a workflow those of its place as a record from name to value. A place is a
 * project, or a person's private space when projectId is null, and that field decides which rule
 * applies for reading, changing and unique names. Names have to be unique within a place, because
 * variablesOf would keep just the last of two. Create and update pass a check of rights, then
 * checked, before they touch the table.
 */
import { trimLikeTheServer } from '@velmora/core/custom-table/trim-like-the-server';
import { FILTER_KINDS } from '@velmora/core/list-table/list-answer';
import { PRIVATE_PLACE } from '@velmora/core/permission/permission-answer';
import {
  VARIABLE_LIST_ADDRESS,
  variableEndpoints,
  VARIABLES_ADDRESS,
} from '@velmora/core/settings/variables/variable-requests';
import { nameIsAllowed, valueIsTooLong } from '@velmora/core/settings/variables/variable-rules';
import {
  VARIABLE_NAME_FORMAT,
  VARIABLE_VALUE_TOO_LONG,
} from '@velmora/core/settings/variables/variable-words';
import { defineFeature } from '../../kit/feature';
import { found, invalid, refusal } from '../../kit/refusal';
import { route, serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import type { Belonging } from '../../shared/permission/grantees';
import { placeOf, projectChoicesOf, requirePlace } from '../../shared/permission/places';
import { NOT_ALLOWED } from '../../shared/permission/rights';
import { holdsCapability, isProjectMember } from '../../shared/projects';
import {
  confirmedCall,
  DELETE_ACTION,
  EDIT_ACTION,
  type ListRowReply,
  serveList,
} from '../../shared/serve-list';
import { SEEDED_PROJECTS } from '../people/seeded-projects';

/**
 * Types site.tables.variables for code that uses the site; it adds nothing at run time.
 */
declare module '../../kit/feature' {
  interface SiteRows {
    variables: VariableRow;
  }
}

/** A plain value that workflows read as `$vars.name`. It is no secret. */
export interface VariableRow extends Belonging {
  id: string;
  name: string;
  value: string;
  /** Counts the changes. */
  version?: number;
}

/** The variables of the workflow's project, or of its owner for a private workflow. */
export const variablesOf = ({ tables }: Site, { projectId, ownerId }: Belonging): Record<string, string> =>
  Object.fromEntries(
    tables.variables
      .where(projectId === null ? { projectId, ownerId } : { projectId })
      .map(({ name, value }) => [name, value]),
  );

/** The list shows the beginning of a long value. */
const SHOWN_LENGTH = 100;

/** The members of a project read its Variables; those who look after its automation change them. */
const variableRoutes = [
  serveList(VARIABLE_LIST_ADDRESS, {
    // A function, since the places to filter by depend on who asks.
    plan: (person, site) => ({
      columns: [
        { key: 'name', label: '名稱', sortable: true },
        { key: 'value', label: '值' },
        { key: 'place', label: '位置', sortable: true },
      ],
      filters: [
        {
          key: 'place_id',
          label: '位置',
          type: FILTER_KINDS.pick,
          options: projectChoicesOf(site, person.id).map((projectId) => placeOf(site, projectId)),
        },
      ],
      search: { placeholder: '搜尋變數' },
      empty_text: '還沒有變數。',
      row_actions: [EDIT_ACTION, DELETE_ACTION],
      title_key: 'name',
      default_order: 'name',
    }),
    rows: (person, site) =>
      site.tables.variables
        .all()
        .filter((row) => mayRead(site, person.id, row))
        .map((row) => listRowOf(site, person.id, row)),
  }),

  serve(variableEndpoints.places, ({ person }, site) => ({
    data: projectChoicesOf(site, person.id)
      .filter((projectId) => mayChange(site, person.id, { projectId, ownerId: person.id }))
      .map((projectId) => placeOf(site, projectId)),
  })),

  serve(variableEndpoints.create, ({ person, body }, site) => {
    const { tables } = site;
    // The ownerId is stored for a project's variable as well, though mayRead, mayChange and
    // checked look at it just when projectId is null.
    const belonging = { ownerId: person.id, projectId: requirePlace(site, person.id, body.place) };
    if (!mayChange(site, person.id, belonging)) return refusal(403, NOT_ALLOWED);
    // No version is stored for a new variable, and versionOf reads that as 0.
    tables.variables.add({ ...belonging, ...checked(site, belonging, body) });
  }),

  serve(variableEndpoints.update, ({ person, params, body }, site) => {
    const row = changeable(site, person.id, params.id);
    // Comes before the version check, so a stale edit with a bad name gets the 422 and not the
    // 409. The place is taken from the stored row, so an edit cannot move a variable.
    const texts = checked(site, row, body, row.id);
    // An edit sent without a version skips this comparison and replaces whatever is stored.
    if (body.version !== undefined && body.version !== versionOf(row))
      return refusal(409, '這個變數在你打開之後被改過了。請重新打開再修改。');
    // The first change makes the version 1, so a second form that was opened at '0' is then
    // refused.
    site.tables.variables.put({ ...row, ...texts, version: (row.version ?? 0) + 1 });
  }),

  route('DELETE', `${VARIABLES_ADDRESS}/:id`, ({ person, params }, site) => {
    site.tables.variables.remove(changeable(site, person.id, params.id).id);
  }),
];

const versionOf = ({ version = 0 }: VariableRow) => String(version);

const mayRead = ({ tables }: Site, personId: string, { projectId, ownerId }: Belonging) =>
  projectId === null ? ownerId === personId : isProjectMember(tables, personId, projectId);

const mayChange = ({ tables }: Site, personId: string, { projectId, ownerId }: Belonging) =>
  projectId === null ? ownerId === personId : holdsCapability(tables, personId, projectId, 'automation');

/**
 * Fetches a variable for a write, or ends the request. An unknown id and a variable the person may
 * not read fail alike in found, so the answer does not tell them apart; someone who may read it
 * but not change it gets a 403.
 */
function changeable(site: Site, personId: string, id: string): VariableRow {
  const row = site.tables.variables.get(id);
  const readable = found(row && mayRead(site, personId, row) && row);
  if (!mayChange(site, personId, readable)) throw refusal(403, NOT_ALLOWED);
  return readable;
}

/**
 * Gathers the faults of name and value and throws them as one refusal, so a form can show them
 * together. Returns the trimmed name to store; the value stays exactly as given, spaces included.
 */
function checked(
  { tables }: Site,
  { projectId, ownerId }: Belonging,
  given: { name: string; value: string },
  ownId?: string,
) {
  const name = trimLikeTheServer(given.name);
  const { value } = given;
  // Looks for the trimmed name in the same place. Leaving out ownId lets a variable be saved under
  // its present name; on create ownId is undefined, so no row is left out.
  const namesake = tables.variables
    .where(projectId === null ? { projectId, ownerId, name } : { projectId, name })
    .find(({ id }) => id !== ownId);
  // Spreading false or undefined adds nothing, so the object stays empty for good input. If both
  // rules for the name fail, the later message replaces the first.
  const errors = {
    ...(!nameIsAllowed(name) && { name: [VARIABLE_NAME_FORMAT] }),
    ...(namesake && { name: ['這個位置已經有同名的變數。'] }),
    ...(valueIsTooLong(value) && { value: [VARIABLE_VALUE_TOO_LONG] }),
  };
  if (Object.keys(errors).length > 0) throw invalid(errors);
  return { name, value };
}

/**
 * The cell is cut, but the edit call carries the whole value, or saving the form would store the
 * shortened text. A value of 100 characters is shown whole, one of 101 as its first 100 and an
 * ellipsis. Without the right to change, the row gets no calls.
 */
function listRowOf(site: Site, personId: string, row: VariableRow): ListRowReply {
  const url = `${site.address}${VARIABLES_ADDRESS}/${encodeURIComponent(row.id)}`;
  const { name, value, projectId } = row;
  const place = placeOf(site, projectId).label;
  return {
    id: row.id,
    name,
    value: value.length > SHOWN_LENGTH ? `${value.slice(0, SHOWN_LENGTH)}…` : value,
    place,
    place_id: projectId ?? PRIVATE_PLACE,
    _calls: mayChange(site, personId, row)
      ? [
          { key: 'edit', url, values: { name, value, place, version: versionOf(row) } },
          confirmedCall(DELETE_ACTION, url, `要刪除變數「${name}」嗎？`, '讀取它的工作流會得到空白。'),
        ]
      : [],
  };
}

const SEEDED = [
  { id: 'shop-name', projectId: SEEDED_PROJECTS.harbour, name: 'shopName', value: '港邊書店' },
  { id: 'large-order', projectId: SEEDED_PROJECTS.harbour, name: 'largeOrder', value: '1000' },
  { id: 'my-greeting', projectId: null, name: 'greeting', value: '您好' },
];

export default defineFeature({
  routes: variableRoutes,
  seeds: {
    variables: {
      // The rows share one owner, which matters just for the private greeting: other people cannot
      // read it.
      plant: ({ tables }) => SEEDED.forEach((row) => tables.variables.put({ ...row, ownerId: 'lin' })),
    },
  },
});
