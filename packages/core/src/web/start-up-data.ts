import { isRecord } from '../is-record';
import { readFeatures } from './features';
import { readSiteUrl } from './site-url';

/** The settings of the live connection. */
export interface BroadcastConfig {
  key: string;
  wsHost: string;
  /** Used for plain and TLS connections alike. */
  wsPort: number;
  forceTLS: boolean;
  /** The path of the site where channels are authorized. */
  authEndpoint: string;
}

export interface StartUpUser {
  id: string;
  name: string;
  isSuperAdmin: boolean;
  avatarUrl?: string | null;
  /** True while an administrator borrows this person's login. */
  isImpersonating?: boolean;
  levelLabel?: string | null;
  levelIsPaid?: boolean;
}

export interface StartUpProject {
  id: string;
  name: string;
}

/** What the site tells about the person signed in before any screen is drawn. */
export interface StartUpData {
  currentUser: StartUpUser;
  capabilities: string[];
  projects: StartUpProject[];
  currentProjectId: string | null;
  broadcast: BroadcastConfig;
  belongsToAProject: boolean;
  emailVerified: boolean;
  phoneVerificationRequired: boolean;
  /** The names of the Feature Flags that are on for the person. */
  features: string[];
  /** The addresses under which the site serves its pictures. */
  pictureAddresses: string[];
  /** The origin of the address at which people open the site. */
  siteUrl: string | null;
  /** Whether cloud environments are offered. */
  cloudEnvironments: boolean;
}

/** Reads the start-up endpoint's answer. Without its shape the workspace cannot be drawn, so it throws. */
export function readStartUpData(json: unknown): StartUpData {
  if (!hasItsShape(json)) throw new Error('The start-up data does not have its shape.');
  const { currentUser, capabilities, projects, currentProjectId, broadcast, emailVerified } = json;
  const { belongsToAProject, pictureAddresses } = json;
  return {
    currentUser,
    capabilities,
    projects,
    currentProjectId,
    broadcast,
    belongsToAProject: typeof belongsToAProject === 'boolean' ? belongsToAProject : true,
    emailVerified,
    phoneVerificationRequired: json.phoneVerificationRequired === true,
    features: readFeatures(json.features),
    pictureAddresses: isListOf(pictureAddresses, isText) ? pictureAddresses : [],
    siteUrl: readSiteUrl(json.siteUrl),
    cloudEnvironments: json.cloudEnvironments === true,
  };
}

type Checked =
  | 'currentUser'
  | 'capabilities'
  | 'projects'
  | 'currentProjectId'
  | 'broadcast'
  | 'emailVerified';
type StartUpAnswer = Pick<StartUpData, Checked> &
  Partial<Record<Exclude<keyof StartUpData, Checked>, unknown>>;

function hasItsShape(json: unknown): json is StartUpAnswer {
  if (!isRecord(json)) return false;
  const { currentUser, capabilities, projects, currentProjectId, broadcast, emailVerified } = json;
  return (
    isNamed(currentUser) &&
    typeof currentUser.isSuperAdmin === 'boolean' &&
    isListOf(capabilities, isText) &&
    isListOf(projects, isNamed) &&
    (currentProjectId === null || isText(currentProjectId)) &&
    isRecord(broadcast) &&
    typeof broadcast.wsPort === 'number' &&
    isText(broadcast.authEndpoint) &&
    typeof emailVerified === 'boolean'
  );
}

const isText = (value: unknown): value is string => typeof value === 'string';

const isNamed = (value: unknown): value is Record<string, unknown> & StartUpProject =>
  isRecord(value) && isText(value.id) && isText(value.name);

const isListOf = <Item>(value: unknown, isItem: (item: unknown) => item is Item): value is Item[] =>
  Array.isArray(value) && value.every(isItem);
