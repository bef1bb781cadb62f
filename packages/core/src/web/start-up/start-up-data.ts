import * as v from 'valibot';
import { endpoint, idAsText, lenientOptional, rowsOf } from '../../http/endpoint';
import { readSiteUrl } from './site-url';

/** The settings of the live connection. */
const broadcastShape = v.object({
  key: v.fallback(v.string(), ''),
  wsHost: v.fallback(v.string(), ''),
  /** The port for both plain and TLS connections. */
  wsPort: v.number(),
  forceTLS: v.fallback(v.boolean(), true),
  /** The path of the site for authorizing channels. */
  authEndpoint: v.string(),
});

const userShape = v.object({
  id: idAsText,
  name: v.string(),
  isSuperAdmin: v.boolean(),
  avatarUrl: lenientOptional(v.nullable(v.string())),
  /** Whether an administrator is acting as this person. */
  isImpersonating: lenientOptional(v.boolean()),
  levelLabel: lenientOptional(v.nullable(v.string())),
  levelIsPaid: lenientOptional(v.boolean()),
});

const projectShape = v.object({ id: idAsText, name: v.string() });

const siteUrl = v.pipe(
  v.string(),
  v.transform((text) => readSiteUrl(text)),
);

const startUpShape = v.object({
  currentUser: userShape,
  capabilities: v.array(v.string()),
  // Additional fields of a project are kept.
  projects: v.array(v.looseObject(projectShape.entries) as v.GenericSchema<StartUpProject>),
  currentProjectId: v.nullable(idAsText),
  broadcast: broadcastShape,
  belongsToAProject: v.fallback(v.boolean(), true),
  emailVerified: v.boolean(),
  phoneVerificationRequired: v.fallback(v.boolean(), false),
  /** The names of the Feature Flags that are active for the person. */
  features: v.fallback(rowsOf(v.string()), () => []),
  /** The addresses at which the site stores pictures. */
  pictureAddresses: v.fallback(v.array(v.string()), () => []),
  /** The origin of the address at which people open the site in a browser. */
  siteUrl: v.fallback(siteUrl, null),
  /** Whether cloud Environments are available. */
  cloudEnvironments: v.fallback(v.boolean(), false),
});

export type BroadcastConfig = v.InferOutput<typeof broadcastShape>;
export type StartUpUser = v.InferOutput<typeof userShape>;
export type StartUpProject = v.InferOutput<typeof projectShape>;
/** The data about the signed-in person that is needed before the first screen can be shown. */
export type StartUpData = v.InferOutput<typeof startUpShape>;

export const startUpDataEndpoint = endpoint({
  method: 'GET',
  path: '/workspace/api/start-up',
  answer: startUpShape,
});
