import * as v from 'valibot';
import { endpoint, idAsText, rowsOf } from '../http/endpoint';
import {
  grantShape,
  permissionOptionShape,
  permissionFieldsShape,
  personShape,
} from '../permission/permission-answer';
import { credentialKindShape } from './credential-kinds';

/** The list of all credentials that the person may see. */
export const CREDENTIAL_LIST_ADDRESS = '/settings/api/credentials';

const CREDENTIALS = '/credential/api/credentials';

const placeEntries = {
  value: idAsText,
  label: v.string(),
  /** The address to which a credential for this place is sent. */
  url: v.string(),
  private: v.fallback(v.boolean(), false),
};

/** In `places`, 私人 comes first. */
const saveToShape = v.object({
  places: v.array(v.object({ ...placeEntries, candidates: v.string() })),
  /** The place that is picked at first. */
  start: idAsText,
  owner: personShape,
  /** The permissions with which a credential in that place starts. */
  grants: v.array(grantShape),
  words: v.array(permissionOptionShape),
  people: v.string(),
});

const connectToShape = v.object({
  places: rowsOf(v.object(placeEntries)),
  start: idAsText,
  /** The page on which the person chooses the repositories that the site's GitHub App may use. */
  install_url: v.nullish(v.string(), null),
});

/** The places in which a new typed credential can be saved. */
export type CredentialSaveTo = v.InferOutput<typeof saveToShape>;
/** The places in which a page or an account can be connected. */
export type CredentialConnectTo = v.InferOutput<typeof connectToShape>;

export const credentialEndpoints = {
  places: endpoint({
    method: 'GET',
    path: '/credential/api/places',
    answer: v.object({
      saveTo: saveToShape,
      connectTo: connectToShape,
      /** By the name of the service. Services that the site does not offer are missing. */
      accountConnectTo: v.record(v.string(), connectToShape),
    }),
  }),
  kinds: endpoint({
    method: 'GET',
    path: '/credential/api/kinds',
    answer: v.object({ data: rowsOf(credentialKindShape) }),
  }),
  /** Only the site builds this path. The client posts to the `url` of the picked place. */
  create: endpoint({
    method: 'POST',
    path: '/credential/api/places/:place/credentials',
    body: v.object({
      name: v.string(),
      type: v.string(),
      data: v.record(v.string(), v.string()),
      grants: permissionFieldsShape.entries.grants,
    }),
    whenLost: 'if-missing',
    answer: 'none',
  }),
  /** The client sends this to the `url` in the credential's row. Without `data`, the stored values stay. */
  save: endpoint({
    method: 'PATCH',
    path: `${CREDENTIALS}/:id`,
    body: v.object({
      name: v.optional(v.string()),
      data: v.optional(v.record(v.string(), v.string())),
      /** The Brand of a connected page: the code for the style of its posts. */
      post_prompt: v.nullish(v.string()),
      ...permissionFieldsShape.entries,
    }),
    whenLost: 'again',
    answer: 'none',
  }),
};
