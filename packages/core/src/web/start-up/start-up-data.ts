import * as v from 'valibot';
import { endpoint, orAbsent, rowsOf, warnOfWrongAnswer } from '../../http/endpoint';
import { readSiteUrl } from './site-url';

/** The settings of the live connection. */
const Broadcast = v.object({
  key: v.fallback(v.string(), ''),
  wsHost: v.fallback(v.string(), ''),
  /** Used for plain and TLS connections alike. */
  wsPort: v.number(),
  forceTLS: v.fallback(v.boolean(), true),
  /** The path of the site where channels are authorized. */
  authEndpoint: v.string(),
});

const User = v.object({
  id: v.string(),
  name: v.string(),
  isSuperAdmin: v.boolean(),
  avatarUrl: orAbsent(v.nullable(v.string())),
  /** True while an administrator borrows this person's login. */
  isImpersonating: orAbsent(v.boolean()),
  levelLabel: orAbsent(v.nullable(v.string())),
  levelIsPaid: orAbsent(v.boolean()),
});

const Project = v.object({ id: v.string(), name: v.string() });

const SiteUrl = v.pipe(
  v.string(),
  v.transform((text) => readSiteUrl(text)),
);

const StartUp = v.object({
  currentUser: User,
  capabilities: v.array(v.string()),
  // A project's further fields are kept as they came.
  projects: v.array(v.looseObject(Project.entries) as v.GenericSchema<StartUpProject>),
  currentProjectId: v.nullable(v.string()),
  broadcast: Broadcast,
  belongsToAProject: v.fallback(v.boolean(), true),
  emailVerified: v.boolean(),
  phoneVerificationRequired: v.fallback(v.boolean(), false),
  /** The names of the Feature Flags that are on for the person. */
  features: v.fallback(rowsOf(v.string()), () => []),
  /** The addresses under which the site serves its pictures. */
  pictureAddresses: v.fallback(v.array(v.string()), () => []),
  /** The origin of the address at which people open the site. */
  siteUrl: v.fallback(SiteUrl, null),
  /** Whether cloud environments are offered. */
  cloudEnvironments: v.fallback(v.boolean(), false),
});

export type BroadcastConfig = v.InferOutput<typeof Broadcast>;
export type StartUpUser = v.InferOutput<typeof User>;
export type StartUpProject = v.InferOutput<typeof Project>;
/** What the site tells about the person signed in before any screen is drawn. */
export type StartUpData = v.InferOutput<typeof StartUp>;

export const getStartUpData = endpoint({ method: 'GET', path: '/workspace/api/start-up', answer: StartUp });

/** Parses the start-up endpoint's response. Without its shape the workspace cannot be drawn, so it throws. */
export function readStartUpData(json: unknown): StartUpData {
  const parsed = v.safeParse(StartUp, json);
  if (parsed.success) return parsed.output;
  warnOfWrongAnswer(getStartUpData, parsed.issues[0]);
  throw new Error('The start-up data does not have its shape.');
}
