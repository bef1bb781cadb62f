import * as v from 'valibot';
import { clientKeyEntry } from '../http/client-key';
import { endpoint, idAsText, rowsOf } from '../http/endpoint';
import {
  grantShape,
  grantWordShape,
  permissionFieldsShape,
  personShape,
} from '../permission/permission-answer';
import { credentialKindShape } from './credential-kinds';

/** The list of every credential that the person reaches. */
export const CREDENTIAL_LIST_ADDRESS = '/settings/api/credentials';

const CREDENTIALS = '/credential/api/credentials';

const placeEntries = {
  value: idAsText,
  label: v.string(),
  /** What is saved or connected in this place goes to this address. */
  url: v.string(),
  private: v.fallback(v.boolean(), false),
};

/** 私人 comes first. */
const saveToShape = v.object({
  places: v.array(v.object({ ...placeEntries, candidates: v.string() })),
  /** The place on which the form starts. */
  start: idAsText,
  owner: personShape,
  /** The starting Grant List of that place. */
  grants: v.array(grantShape),
  words: v.array(grantWordShape),
  people: v.string(),
});

const connectToShape = v.object({
  places: rowsOf(v.object(placeEntries)),
  start: idAsText,
  /** Where the person picks the repositories that the site's GitHub App may reach. */
  install_url: v.nullish(v.string(), null),
});

/** Where a new typed credential may be saved. */
export type CredentialSaveTo = v.InferOutput<typeof saveToShape>;
/** Where a page or an account may be connected. */
export type CredentialConnectTo = v.InferOutput<typeof connectToShape>;

export const credentialEndpoints = {
  places: endpoint({
    method: 'GET',
    path: '/credential/api/places',
    answer: v.object({
      saveTo: saveToShape,
      connectTo: connectToShape,
      /** By the word of the service. One that the site does not offer is missing. */
      accountConnectTo: v.record(v.string(), connectToShape),
    }),
  }),
  kinds: endpoint({
    method: 'GET',
    path: '/credential/api/kinds',
    answer: v.object({ data: rowsOf(credentialKindShape) }),
  }),
  /** Only the site builds this path: the client posts to the `url` of the picked place. */
  create: endpoint({
    method: 'POST',
    path: '/credential/api/places/:place/credentials',
    body: v.object({
      name: v.string(),
      type: v.string(),
      data: v.record(v.string(), v.string()),
      grants: permissionFieldsShape.entries.grants,
      /** The same for every try of one form, so that a credential whose response was lost is not made again. */
      ...clientKeyEntry,
    }),
    whenLost: 'again',
    answer: 'none',
  }),
  /** The client sends this to the `url` of the row. Without `data`, what is stored stays. */
  save: endpoint({
    method: 'PATCH',
    path: `${CREDENTIALS}/:id`,
    body: v.object({
      name: v.optional(v.string()),
      data: v.optional(v.record(v.string(), v.string())),
      /** The Brand of a connected page. */
      post_prompt: v.nullish(v.string()),
      ...permissionFieldsShape.entries,
    }),
    whenLost: 'again',
    answer: 'none',
  }),
};
